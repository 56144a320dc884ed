/*
 * Turns the balls around each mouse by one cell some time after a shot has joined the grid.
 * updateBefore() raises startFlag_ for one frame, updateComponent() lets the mice pick their
 * balls, and updateAfter() takes these out of the grid and puts unseen fakes into the cells they
 * are heading for. From then on turn() moves the balls along a circle until completeRotation() or
 * breakMouseRotation() releases the slots and settles the balls in the grid. The slots tie mouse,
 * ball and fake together, and release() is the one place that undoes a pair.
 */
#include "game/mechanics/balls/mouse.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "game/mechanics/balls/key_bubble.h"
#include "game/mechanics/balls/pieces.h"
#include "game/mechanics/brush.h"
#include "game/mechanics/graphics_links.h"
#include "game/sounds/sounds.h"
#include "platform/tween/ease.h"

namespace game {

using platform::Point;
using platform::Ref;
using platform::Value;
using platform::Weak;
using tarvex::Composition2D;
using tarvex::EngineEvents;
using tarvex::Entity;
using tarvex::GridCell;
using tarvex::GridComponent;
using tarvex::GridItemComponent;
using tarvex::PhysicsComponent;
using tarvex::TransformComponent;

namespace {

// Compared as text, so a direction written in another way, such as "1", counts as the opposite
// one.
constexpr std::string_view clockwise = "1.0";
constexpr std::string_view hidden = "MouseMatchBlocker";
constexpr double wheelSpin = 20;  // radians a second
constexpr int spinReserve = 100;  // ms

/// Whether a mouse can neither carry this ball nor put another one into its cell.
bool isFixed(const Entity* ball) {
    return ball->has<MouseBallComponent>() || ball->has<KeyBubbleComponent>() ||
           ball->has<FakeNeighborComponent>() || ball->has<tarvex::RoofBobbleComponent>() ||
           ball->has<tarvex::GroupItemComponent>() || !ball->has<PhysicsComponent>();
}

// The six neighbours form a ring. Adding 5 is one step back without going negative: 0 leads back
// to 5, and 5 leads on to 0.
int nextOf(int position, bool onward) { return (position + (onward ? 1 : 5)) % 6; }

}  // namespace

// Looks the ball up through the mouse's slot, so the answer is null once the mouse is gone or the
// slot has been released.
Entity* FakeNeighborComponent::original() const {
    const auto* its = mouse ? mouse->get<MouseBallComponent>() : nullptr;
    return its ? its->neighborAt(neighborID) : nullptr;
}

// Passes the destruction of a fake on to the ball it stands for. release() clears the fake's mouse
// before destroying it, so an ordinary release ends at the first check and spares the ball.
void MouseFakesProcess::removeEntityNotification(Entity*, FakeNeighborComponent* fake) {
    if (game()->isResetProcessing() || !fake->mouse) return;
    // Must come before unregisterControlled(), which empties the slot that original() reads.
    const Weak<Entity> ball(fake->original());
    game()->getProcess<MouseBallProcess>()->unregisterControlled(fake->mouse.get(), fake->neighborID);
    if (ball) ball->destroy();
}

void MouseBallProcess::start() {
    startFlag_ = false;
    joinTime_ = -1;
    spinEnd_ = 0;
    starting_.clear();
    game()->addListener(EngineEvents::BUBBLE_JOIN_TO_GRID,
                        {this, [this] {
                             // While more than one bullet is counted, a join does not start the
                             // wait. A later join that does count starts it afresh.
                             if (game()->bulletsProcess()->bulletsCount() <= 1) joinTime_ = now();
                         }});
    game()->addListener(EngineEvents::GRID_ITEM_DISCONNECTED,
                        {this, [this](Entity* bubble) {
                             if (auto* mouse = bubble->get<MouseBallComponent>())
                                 breakMouseRotation(bubble, mouse);
                         }});
}

bool MouseBallProcess::checkBubble(Entity* bubble) {
    return checkType(bubble, BubbleType::MOUSE, {GraphicsLinks::MOUSE});
}

MouseBallComponent* MouseBallProcess::onEntityConnected(Entity* bubble) {
    if (auto* known = bubble->get<MouseBallComponent>()) return known;
    auto* mouse = bubble->add<MouseBallComponent>();
    mouse->clockwise_ = bubble->get<tarvex::BubbleVarsComponent>()->attributes.text(
                            BubbleAttribute::MOUSE_DIRECTION) == clockwise;
    if (auto* item = bubble->get<GridItemComponent>()) item->springScalable = false;
    if (mouse->clockwise_) bubble->get<TransformComponent>()->setScaleX(-1);
    wear(bubble, GraphicsLinks::MOUSE,
         whenWorn<MouseBallComponent>([](Entity*, auto* its, Composition2D* look) {
             its->view_ = look;
             for (const char* name : {"rat", "wheel"}) look->child<Composition2D>(name).setFps(24);
         }));
    handle(mouse, bubble);
    return mouse;
}

void MouseBallProcess::run(const MouseBallComponent* mouse, bool on) const {
    if (!mouse->view_) return;
    for (const char* name : {"rat", "wheel"}) mouse->view_->child<Composition2D>(name).setPlaying(on);
}

// ---- The clock of all mice ----

void MouseBallProcess::updateBefore() {
    const Value& config = game()->config()["mouse"];
    const int wait = config.integer("rotateTimeout");
    // -1 means that no shot is waiting. Resetting it gives one start for one wait.
    if (joinTime_ != -1 && now() > joinTime_ + wait) {
        startFlag_ = true;
        joinTime_ = -1;
        // With a wait of 300 and a turn of 350 ms the spin lasts until 400 ms from now, as wait
        // and reserve outweigh the turn; with a turn of 500 ms it lasts 500. No mouse is asked
        // whether it really turns.
        spinEnd_ = now() + std::max(wait + spinReserve, config.integer("timeRotation"));
    }
    if (spinEnd_ != 0 && spinEnd_ < now()) {
        spinEnd_ = 0;
        game()->dispatch(MechanicsEvents::MOUSES_ROTATION_COMPLETE);
    }
}

void MouseBallProcess::updateComponent(Entity* bubble, MouseBallComponent* mouse) {
    if (mouse->rotation_) {
        // A mouse still in its turn ignores the flag and finishes first.
        turn(bubble, mouse);
    } else if (startFlag_ && bubble->has<GridItemComponent>()) {
        startTurn(bubble, mouse);
    }
}

// First every ball that a mouse is to carry leaves its cell; only then are cells kept for them.
void MouseBallProcess::updateAfter() {
    // Lowered only after the mice have been updated, so that all of them see it in the same frame.
    startFlag_ = false;
    std::vector<Weak<Entity>> mice = std::exchange(starting_, {});
    std::ranges::reverse(mice);  // a cell that two of them want goes to the one that started last
    for (const Weak<Entity>& bubble : mice) {
        if (!bubble) continue;
        for (const Slot& slot : bubble->get<MouseBallComponent>()->slots_) {
            const auto* item = slot.ball ? slot.ball->get<GridItemComponent>() : nullptr;
            if (!item) continue;
            game()->gridProcess()->removeBubbleFromGrid(item->grid(), slot.ball.get(), false);
            slot.ball->get<TransformComponent>()->setScale(1, 1);
        }
    }
    for (const Weak<Entity>& bubble : mice) {
        auto* mouse = bubble ? bubble->get<MouseBallComponent>() : nullptr;
        const auto* item = bubble ? bubble->get<GridItemComponent>() : nullptr;
        // A mouse that cannot get all its cells gives up the whole turn. Its time_ is still 0, so
        // the balls settle by the place where they stand, which they have not left yet.
        if (mouse && item && !placeFakes(mouse, item->grid())) breakMouseRotation(bubble.get(), mouse);
    }
}

// ---- A turn ----

void MouseBallProcess::startTurn(Entity* bubble, MouseBallComponent* mouse) {
    const auto* item = bubble->get<GridItemComponent>();
    for (int position = 0; position < 6; ++position) {
        const int next = nextOf(position, mouse->clockwise_);
        const GridItemComponent* ball = item->getNeighbor(position);
        const GridItemComponent* target = item->getNeighbor(next);
        if (!ball || !hasBody(ball->owner()) || isFixed(ball->owner()) ||
            ball->owner()->has<MouseControlComponent>())
            continue;
        // An empty target is fine, and so is a movable ball: it may be leaving its cell in this
        // same frame. If it stays, placeFakes() finds the cell taken.
        if (target && isFixed(target->owner())) continue;
        carry(bubble, mouse, position, next);
    }
    // Set by carry(), so a mouse that found nothing to carry does not start.
    if (!mouse->rotation_) return;
    mouse->startTime_ = now();
    mouse->time_ = 0;
    starting_.emplace_back(bubble);
    run(mouse, true);
    playAlone(Sounds::SOUND_BOOSTER_RAT_AROUND);
}

void MouseBallProcess::carry(Entity* bubble, MouseBallComponent* mouse, int position, int next) {
    const auto* item = bubble->get<GridItemComponent>();
    const GridItemComponent* moved = item->getNeighbor(position);
    Entity* ball = moved->owner();
    ball->add<MouseControlComponent>();
    // The ball is a mere sensor while it travels; release() sets this back.
    ball->get<PhysicsComponent>()->sensorState(true);

    Entity* entity = game()->spawn();
    game()->getProcess<tarvex::BubblesProcess>()->mutate(entity);
    entity->add<tarvex::BubbleVarsComponent>(moved->color());
    auto* fake = entity->add<FakeNeighborComponent>();
    fake->mouse = bubble;
    // The slot is named after the cell the ball comes from, while the fake's cell is the one it
    // goes to: clockwise from position 5, the ID is 5 and the cell is that of neighbour 0.
    fake->neighborID = position;
    fake->matchable = moved->matchable();
    fake->cell = item->getNeighborCellPosition(next);
    game()->getProcess<MouseFakesProcess>()->handle(fake, entity);

    mouse->slots_[static_cast<std::size_t>(position)] = {ball, entity};
    mouse->rotation_ = true;
}

// Stops at the first cell that is outside the grid or taken. Fakes placed before that stay in the
// grid until the caller breaks the turn off and releases them.
bool MouseBallProcess::placeFakes(const MouseBallComponent* mouse, GridComponent* grid) {
    for (const Slot& slot : mouse->slots_) {
        if (!slot.fake) continue;
        const Ref<FakeNeighborComponent> fake(slot.fake->get<FakeNeighborComponent>());
        const GridCell cell = fake->cell;
        if (!grid->isValidPosition(cell.line, cell.order) || grid->existItem(cell.line, cell.order))
            return false;
        const auto item =
            game()->gridProcess()->addBubbleToGrid(slot.fake.get(), grid, cell.line, cell.order);
        // A ball that could not match must not begin to do so through its fake.
        if (!fake->matchable) item->blockMatch(hidden);
    }
    return true;
}

void MouseBallProcess::turn(Entity* bubble, MouseBallComponent* mouse) {
    // At least 1, as a configured 0 would otherwise be divided by.
    const double length = std::max(1, game()->config()["mouse"].integer("timeRotation"));
    mouse->time_ = std::min(1.0, (now() - mouse->startTime_) / length);
    // The exact comparison holds because std::min returns 1.0 itself once the time is up.
    if (mouse->time_ == 1) return completeRotation(bubble, mouse);
    const auto* grid = bubble->get<tarvex::GridLinkageComponent>()->grid();
    // A whole turn is 60 degrees. Halfway in time the ball has gone 30 degrees, but after a
    // quarter of the time just 3.75, since the easing starts slowly.
    const double way = platform::ease::cubicInOut(mouse->time_) * std::numbers::pi / 3;
    const double distance = 2 * (grid->bubbleRadius() + grid->bubblesGap());
    const Point middle = bubble->get<TransformComponent>()->getPoint();
    for (std::size_t i = 0; i < mouse->slots_.size(); ++i) {
        Slot& slot = mouse->slots_[i];
        // A ball that was destroyed, lost its body or began to fall is dropped from the turn,
        // while the others go on.
        if (!isCarried(slot.ball.get())) {
            release(slot);
            continue;
        }
        // Position 2 lies at angle 0, position 0 at -120 degrees and position 5 at 180. The grid's
        // angle is added, so the circle keeps up with a turning grid.
        const double from = (static_cast<double>(i) - 2) * std::numbers::pi / 3;
        const double angle = from + (mouse->clockwise_ ? way : -way) + grid->angle();
        slot.ball->get<TransformComponent>()->setPoint(middle +
                                                       Point{std::cos(angle), std::sin(angle)} * distance);
    }
}

bool MouseBallProcess::isCarried(const Entity* ball) {
    return ball && hasBody(ball) && !ball->has<tarvex::BubbleInTheFall>();
}

/// Takes the ball out of the slot, frees the cell that was kept for it, and returns the ball.
Weak<Entity> MouseBallProcess::release(Slot& slot) const {
    // The slot is emptied first, so whatever the steps below set off finds nothing left to
    // release.
    const Slot former = std::exchange(slot, {});
    if (former.fake) {
        // Without this, destroying the fake would destroy the ball as well.
        former.fake->get<FakeNeighborComponent>()->mouse = nullptr;
        // A cell that is only handed over to its ball has not been freed.
        const auto* cell = former.fake->get<GridItemComponent>();
        if (cell && !former.fake->destruction() && isCarried(former.ball.get()))
            game()->gridProcess()->removeBubbleFromGrid(cell->grid(), former.fake.get(), false);
        former.fake->destroy();
    }
    if (former.ball) {
        former.ball->remove<MouseControlComponent>();
        // A shot passes through an empty coil of a snake also when nobody carries it.
        if (auto* physics = former.ball->get<PhysicsComponent>())
            physics->sensorState(typeOf(former.ball.get()) == BubbleType::EMPTY_BOA);
    }
    return former.ball;
}

// Called when a fake is destroyed from outside. It frees that slot alone; the rest of the turn
// goes on.
void MouseBallProcess::unregisterControlled(Entity* bubble, int controlledId) {
    auto* mouse = bubble->get<MouseBallComponent>();
    if (mouse) release(mouse->slots_[static_cast<std::size_t>(controlledId)]);
}

void MouseBallProcess::completeRotation(Entity* bubble, MouseBallComponent* mouse) {
    run(mouse, false);
    // Lowered before the balls settle, so that a breakMouseRotation() set off meanwhile returns at
    // once.
    mouse->rotation_ = false;
    const Weak<Entity> owner(bubble);
    const Ref<MouseBallComponent> held(mouse);
    const Ref<GridComponent> grid(bubble->get<tarvex::GridLinkageComponent>()->grid());
    for (int position = 0; position < 6; ++position) {
        // Released and settled one by one: the cell a ball needs is the one its own fake has just
        // left.
        const Weak<Entity> ball = release(held->slots_[static_cast<std::size_t>(position)]);
        // Asked anew for each ball, since settling the one before may have cost the mouse its cell
        // or its life. Without the mouse, the ball takes the cell at its present place.
        const auto* item = owner ? owner->get<GridItemComponent>() : nullptr;
        if (!ball) continue;
        const Point place = ball->get<TransformComponent>()->getPoint();
        settle(ball.get(), grid.get(),
               item ? item->getNeighborCellPosition(nextOf(position, held->clockwise_))
                    : game()->gridProcess()->getCell(grid.get(), place.x, place.y));
    }
    // Waits until the balls are back, as those hanging from a ball still under way would seem to
    // have no hold.
    checkAnchors(grid.get());
}

void MouseBallProcess::settle(Entity* ball, GridComponent* grid, GridCell cell) {
    if (ball->has<GridItemComponent>() || !hasBody(ball)) return;
    if (grid->isValidPosition(cell.line, cell.order) && !grid->existItem(cell.line, cell.order)) {
        game()->gridProcess()->addBubbleToGrid(ball, grid, cell.line, cell.order);
    } else {
        game()->dispatch(EngineEvents::GRID_ITEM_DISCONNECTED, ball);  // it falls
    }
}

// The mouse stops in the midst of a turn. Before its middle the balls go back to their cells, after it they
// go on to the next ones.
void MouseBallProcess::breakMouseRotation(Entity* bubble, MouseBallComponent* mouse) {
    if (!std::exchange(mouse->rotation_, false)) return;
    run(mouse, false);
    const Ref<MouseBallComponent> held(mouse);
    const Ref<GridComponent> grid(bubble->get<tarvex::GridLinkageComponent>()->grid());
    struct Settling {
        Weak<Entity> ball;
        GridCell cell;
    };
    // Two passes are needed here. A ball going back finds another ball's fake in its old cell:
    // clockwise, the fake of position 5 keeps the cell of position 0. So all slots are released
    // before any ball settles.
    std::vector<Settling> balls;
    for (Slot& slot : held->slots_) {
        if (!slot.ball) {
            release(slot);
            continue;
        }
        const Point place = slot.ball->get<TransformComponent>()->getPoint();
        // Read before release(), which destroys the fake. If the fake is already gone, the ball's
        // place decides even in the second half.
        const GridCell cell = held->time_ > 0.5 && slot.fake
                                  ? slot.fake->get<FakeNeighborComponent>()->cell
                                  : game()->gridProcess()->getCell(grid.get(), place.x, place.y);
        balls.push_back({release(slot), cell});
    }
    for (const Settling& next : balls) {
        if (next.ball) settle(next.ball.get(), grid.get(), next.cell);
    }
    checkAnchors(grid.get());
}

void MouseBallProcess::onHandlingOver(Entity* bubble, MouseBallComponent* mouse) {
    if (game()->isResetProcessing() || bubble->has<PandaBoosterComponent>()) return;
    // Kept now, as settling the balls may remove the component, which is held only inside
    // breakMouseRotation().
    const bool onward = mouse->clockwise_;
    breakMouseRotation(bubble, mouse);
    if (bubble->has<PandaBoosterComponent>()) return;
    const Point place = bubble->get<TransformComponent>()->getPoint();
    auto* wheel = game()->getProcess<PiecesProcess>()->fling(
        game()->config()["mouse"]["pieces"], place,
        tarvex::PhysicsShape::circle(game()->gridProcess()->bubbleRadius()), GraphicsLinks::MOUSE_WHEEL);
    // The flung wheel goes on spinning the way the mouse was turning.
    wheel->body()->setAngularVelocity(onward ? wheelSpin : -wheelSpin);
    wear(tarvex::PhysicsProcess::entityOf(*wheel->body()), GraphicsLinks::MOUSE_WHEEL);
    burst(bubble, GraphicsLinks::BOOSTERS_EXPLOSION);
}

}  // namespace game
