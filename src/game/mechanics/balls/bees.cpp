/*
 * Runs queen balls and the bees they send out to destroy other balls. A queen is woken by a shot
 * that lands beside her or by an attempt to destroy her; she leaves her cell, spawns bees and
 * waits until the last of them has flown off. Then she settles in a free cell, or leaves for good
 * when no activation or no cell is left. Each queen moves through her states by a clock that
 * enter() restarts, and each bee first attacks, then leaves. The two are tied by the queen's list
 * of weak references to her bees.
 */
#include "game/mechanics/balls/bees.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "game/mechanics/balls/key_bubble.h"
#include "game/mechanics/graphics_links.h"
#include "game/mechanics/painter.h"
#include "game/sounds/sounds.h"
#include "platform/core/errors.h"
#include "platform/tween/ease.h"
#include "tarvex/framework/audio/audio.h"

namespace game {

using platform::Point;
using platform::Random;
using platform::Ref;
using platform::Value;
using platform::Weak;
using tarvex::Audio;
using tarvex::Composition2D;
using tarvex::EngineEvents;
using tarvex::Entity;
using tarvex::GridComponent;
using tarvex::GridItemComponent;
using tarvex::PhysicsComponent;
using tarvex::TransformComponent;

namespace {

// Applies to each of the three groups separately, so many queens together do not pile up the same
// sound.
constexpr int soundsAtOnce = 2;
constexpr std::string_view voices = "sounds_group.beeVoices", humming = "sounds_group.beeQueens",
                           swarms = "sounds_group.beeSwarms";

constexpr double wobble = 50;
constexpr int wobbleStep = 250;  // ms

double radians(double degrees) { return degrees * std::numbers::pi / 180; }
Point pointOf(const Value& pair) { return {pair.at(0).asNumber(), pair.at(1).asNumber()}; }
/// How far she has got after this part of the time: she sets off slowly.
double departure(double part) { return 1 - std::cos(part * std::numbers::pi / 2); }

}  // namespace

// ---- The queen ----

void BeeQueenProcess::start() {
    // Without an audio mediator there are no groups on which to set a limit.
    if (platform::Facade::instance().view.has<tarvex::AudioMediator>()) {
        for (const std::string_view group : {voices, humming, swarms})
            Audio::group(group).limit = soundsAtOnce;
    }
    game()->addListener(
        EngineEvents::BUBBLE_JOIN_TO_GRID,
        {this, [this](const Entity* shot) {
             for (const auto& queen : beside<BeeQueenComponent>(shot->get<GridItemComponent>()))
                 activateQueen(queen.get());
         }});
    // Awakening is left out because awake() itself takes her off the grid. If she loses her cell
    // in another way, without being destroyed, she flies away.
    game()->addListener(EngineEvents::GRID_ITEM_DISCONNECTED,
                        {this, [this](Entity* bubble) {
                             auto* queen = bubble->get<BeeQueenComponent>();
                             if (queen && queen->state_ != State::awakening && !bubble->destruction())
                                 startLeaving(bubble, queen);
                         }});
    game()->addListener(MechanicsEvents::DROP_ALL_BUBBLES, {this, [this] { callEvery(); }});
}

bool BeeQueenProcess::checkBubble(Entity* bubble) {
    return checkType(bubble, BubbleType::BEE, {GraphicsLinks::BEE_QUEEN});
}

BeeQueenComponent* BeeQueenProcess::onEntityConnected(Entity* bubble) {
    // A ball may be offered again while it is still a queen. Returning the known component keeps
    // her state and the activations she has left.
    if (auto* known = bubble->get<BeeQueenComponent>()) return known;
    auto* queen = bubble->add<BeeQueenComponent>();
    // At least 1, since activateQueen() refuses a queen without activations.
    queen->activationsLeft = std::max(1, config().integer("activationsCount", 1));
    wear(bubble, GraphicsLinks::BEE_QUEEN,
         whenWorn<BeeQueenComponent>([this](Entity*, auto* its, Composition2D* look) {
             // The composition may come after her state has changed, so the label is chosen from
             // the state of that moment. Until then view_ is null and enter() leaves the picture
             // alone.
             its->view_ = look;
             look->setInnerFPS(std::max(1, config().integer("fps", 30)));
             showLabel(look, its->state_ == State::hibernate ? "calm" : "fly");
         }));
    handle(queen, bubble);
    return queen;
}

// Every change of state goes through here, because partOf() measures from started_. Entering the
// same state again is a way to restart its clock, which flyBack() uses for a new target.
void BeeQueenProcess::enter(BeeQueenComponent* queen, State state) const {
    queen->state_ = state;
    queen->started_ = now();
    const bool flies = state == State::working || state == State::deactivation || state == State::leaving;
    showLabel(queen->view_.get(), flies ? "fly" : "calm");
    auto* wings = flies && queen->view_ ? queen->view_->getExemplarByName<Composition2D>("fly") : nullptr;
    if (wings && !wings->playing()) wings->play();
}

// The elapsed share of a state's time: 250 ms into a state of 500 ms gives 0.5. It is not capped,
// so callers must test for the end themselves. The lower bound of 1 avoids dividing by zero.
double BeeQueenProcess::partOf(const BeeQueenComponent* queen, const Value& time) const {
    return (now() - queen->started_) / std::max(1.0, time.asNumber());
}

void BeeQueenProcess::activateQueen(Entity* bubble) {
    auto* queen = bubble->get<BeeQueenComponent>();
    if (!queen) {
        throw platform::ThrowError(
            "Для активации \"королевы пчел\" передаваемая сущность должна владеть компонентом "
            "BeeQueenComponent.");
    }
    // A second call while she is awakening costs nothing. With an activationsCount of 2, the first
    // activation leaves 1 and she comes back afterwards; the second leaves 0 and she flies away
    // after the work.
    if (queen->state_ == State::awakening || queen->activationsLeft <= 0) return;
    // Nothing touches her while she is out.
    if (auto* physics = bubble->get<PhysicsComponent>()) {
        physics->body()->setType(tarvex::PhysicsBody::Type::kinematic);
        game()->physicWorld()->stopHandling(physics);
    }
    --queen->activationsLeft;
    enter(queen, State::awakening);
    Audio::play(Sounds::SOUND_BOOSTER_BEE_TRUE, false, voices);
}

int BeeQueenProcess::workingBeesCount() {
    int count = 0;
    forEach([&count](Entity*, const BeeQueenComponent* queen) { count += queen->works(); });
    return count;
}

// Turns an attempt to destroy her into an activation. The destruction is broken off even if
// activateQueen() then does nothing, so whoever really wants her gone must set `destructible`
// first, as call() and leave() do.
void BeeQueenProcess::preRemoveEntityNotification(Entity* bubble, BeeQueenComponent* queen) {
    if (queen->destructible) return;
    bubble->breakDestroy();
    activateQueen(bubble);
}

void BeeQueenProcess::call(Entity* bubble, BeeQueenComponent* queen) {
    queen->destructible = true;
    bubble->destroy();
}

void BeeQueenProcess::updateComponent(Entity* bubble, BeeQueenComponent* queen) {
    // Above the field while she is out. In her cell she has the layer of its line.
    if (queen->holds() && bubble->remove<ViewLayerComponent>() && bubble->has<tarvex::ViewComponent>())
        painter()->addChild(bubble, nullptr, GraphicsLayer::ONE_TIME_ANIMATIONS.name);
    switch (queen->state_) {
        case State::hibernate:
            return;
        case State::awakening:
            awake(bubble, queen);
            break;
        case State::working:
            work(bubble, queen);
            break;
        case State::deactivation:
            flyBack(bubble, queen);
            break;
        case State::fallingAsleep:
            fallAsleep(bubble, queen);
            break;
        case State::leaving:
            return leave(bubble, queen);
    }
    // Sleeping and leaving queens have returned above. The frame in which work() ends still comes
    // here, which lets hum() stop the swarm's sound.
    if (bubble->living()) hum(queen);
}

void BeeQueenProcess::awake(Entity* bubble, BeeQueenComponent* queen) {
    const Ref<GridComponent> grid(bubble->get<tarvex::GridLinkageComponent>()->grid());
    // Runs in each frame of the awakening, but only the first finds something to remove. The
    // strong reference to the grid is taken before that.
    bubble->remove<GridItemComponent>();
    auto* transform = bubble->get<TransformComponent>();
    const double part = partOf(queen, config()["awakening"]["time"]);
    if (part <= 1) {
        // The twist grows with time: 360 degrees in the settings would give 90 after a quarter of
        // it.
        transform->setAngle(radians(config()["awakening"].number("twist")) * part);
        transform->setScaleX(
            transform->x() < game()->getProcess<tarvex::WallsProcess>()->roomWidth() / 2 ? 1 : -1);
        return;
    }
    transform->setAngle(0);
    // The bees are spawned in the same call that enters `working`; otherwise work() would find an
    // empty list and end the job at once. A servantsCount of 0 does just that in the next frame.
    enter(queen, State::working);
    for (int i = 0; i < config().integer("servantsCount"); ++i) {
        queen->servants.emplace_back(game()->getProcess<BeeProcess>()->spawnBee(grid->owner(), bubble));
    }
}

void BeeQueenProcess::work(Entity* bubble, BeeQueenComponent* queen) {
    // A bee lives until her own flight out is over, so the queen waits for that and not merely for
    // the last victim.
    std::erase_if(queen->servants, [](const Weak<Entity>& bee) { return !bee; });
    if (!queen->servants.empty()) return;
    if (queen->activationsLeft <= 0) return startLeaving(bubble, queen);
    // Without a target, flyBack() picks a cell in the next frame.
    queen->target_.reset();
    queen->startPoint_ = bubble->get<TransformComponent>()->getPoint();
    enter(queen, State::deactivation);
}

void BeeQueenProcess::flyBack(Entity* bubble, BeeQueenComponent* queen) {
    const auto* grid = bubble->get<tarvex::GridLinkageComponent>()->grid();
    auto* transform = bubble->get<TransformComponent>();
    // The field may change during the flight. If the cell has been filled or has lost its last
    // neighbour, she picks another and starts again from where she is, with a fresh clock. If no
    // cell is free, she leaves.
    if (!queen->target_ || grid->existItem(queen->target_->line, queen->target_->order) ||
        !grid->isNeighborsExists(queen->target_->line, queen->target_->order)) {
        platform::Rect sight = grid->getVisibleSpace();
        sight.height += 1;
        queen->startPoint_ = transform->getPoint();
        queen->target_ = grid->getRandomFreeCeil(sight);
        if (!queen->target_) return startLeaving(bubble, queen);
        return enter(queen, State::deactivation);
    }
    const double part = partOf(queen, config()["deactivation"]);
    if (part >= 1) {
        transform->setScaleX(1);
        Audio::play(Sounds::SOUND_BOOSTER_BEE_FALSE, false, voices);
        return enter(queen, State::fallingAsleep);
    }
    // Worked out anew in each frame, since the offset of the grid's view may change while she
    // flies.
    const Point target =
        game()->gridProcess()->getPosition(grid, queen->target_->line, queen->target_->order) +
        Point{0, grid->viewOffsetY()};
    transform->setPoint(queen->startPoint_ + (target - queen->startPoint_) * platform::ease::quadInOut(part));
    transform->setScaleX(target.x > queen->startPoint_.x ? 1 : -1);
}

void BeeQueenProcess::fallAsleep(Entity* bubble, BeeQueenComponent* queen) {
    const Ref<GridComponent> grid(bubble->get<tarvex::GridLinkageComponent>()->grid());
    auto* transform = bubble->get<TransformComponent>();
    if (queen->idleSound_) std::exchange(queen->idleSound_, nullptr)->destroy();
    // A copy, because target_ is reset below before the cell is used for the last time. Only
    // flyBack() leads here, and it has made sure that there is a target.
    const tarvex::GridCell cell = *queen->target_;
    const Point place =
        game()->gridProcess()->getPosition(grid.get(), cell.line, cell.order) + Point{0, grid->viewOffsetY()};
    const double part = partOf(queen, config()["fallingAsleep"]["time"]);
    if (part < 1) {
        transform->setPoint(place);
        transform->setScale(1, 1);
        transform->setAngle(radians(config()["fallingAsleep"].number("twist")) * part);
        return;
    }
    // Something may have landed in the cell while she was settling. She then straightens up and
    // looks for another cell instead of sharing this one.
    if (grid->existItem(cell.line, cell.order)) {
        transform->setAngle(0);
        queen->target_.reset();
        return enter(queen, State::deactivation);
    }
    // Undoes the stopHandling() of activateQueen(), so that physics deals with her again once she
    // is back in the grid.
    if (auto* physics = bubble->get<PhysicsComponent>()) game()->physicWorld()->handle(physics, bubble);
    queen->target_.reset();
    // The state is set before she joins the grid, so whoever hears of her joining finds her
    // asleep.
    enter(queen, State::hibernate);
    game()->gridProcess()->addBubbleToGrid(bubble, grid.get(), cell.line, cell.order);
    checkAnchors(grid.get());
    game()->dispatch(MechanicsEvents::BEE_WORK_COMPLETE, bubble);
}

void BeeQueenProcess::startLeaving(Entity* bubble, BeeQueenComponent* queen) const {
    if (auto* physics = bubble->get<PhysicsComponent>()) game()->physicWorld()->stopHandling(physics);
    bubble->get<TransformComponent>()->setAngle(0);
    queen->startPoint_ = bubble->get<TransformComponent>()->getPoint();
    queen->exitPoint_ = pointOf(config()["leaving"][Random::below(2) == 0 ? "finishA" : "finishB"]);
    // Must be read before enter() replaces the state. A queen that was not at work leaves without
    // reporting the end of any.
    const bool worked = queen->works();
    enter(queen, State::leaving);
    if (worked) game()->dispatch(MechanicsEvents::BEE_WORK_COMPLETE, bubble);
}

void BeeQueenProcess::leave(Entity* bubble, BeeQueenComponent* queen) {
    const double part = partOf(queen, config()["leaving"]["time"]);
    if (part >= 1) {
        // Without this, preRemoveEntityNotification() would break off the destruction.
        queen->destructible = true;
        return bubble->destroy();
    }
    auto* transform = bubble->get<TransformComponent>();
    // departure() makes the start slow: after half the time she has covered 1 - cos(45°), about
    // 0.29 of the way.
    transform->setPoint(queen->startPoint_ + (queen->exitPoint_ - queen->startPoint_) * departure(part));
    transform->setScaleX(queen->exitPoint_.x >= queen->startPoint_.x ? 1 : -1);
}

// The swarm is the louder the nearer it is.
void BeeQueenProcess::hum(BeeQueenComponent* queen) const {
    if (queen->state_ == State::working) {
        if (!queen->idleSound_) queen->idleSound_ = Audio::play(Sounds::SOUND_BOOSTER_BEE_FLY, true, humming);
        if (!queen->bandSound_)
            queen->bandSound_ = Audio::play(Sounds::SOUND_BOOSTER_BEE_SWARM, true, swarms);
    }
    if (!queen->bandSound_) return;
    const auto first = std::ranges::find_if(queen->servants, [](const auto& bee) { return !!bee; });
    if (first == queen->servants.end()) {
        std::exchange(queen->bandSound_, nullptr)->destroy();
        return;
    }
    const auto* walls = game()->getProcess<tarvex::WallsProcess>();
    const double middle = walls->roomLeft() + walls->roomWidth() / 2;
    // The first living bee stands for the whole swarm: 300 from the middle of the room gives a
    // volume of 0.7, and from 1000 on it is silent.
    queen->bandSound_->setVolume(
        std::clamp(1 - std::abs(middle - (*first)->get<TransformComponent>()->x()) / 1000, 0.0, 1.0));
}

void BeeQueenProcess::onHandlingOver(Entity*, BeeQueenComponent* queen) {
    for (auto* sound : {&queen->idleSound_, &queen->bandSound_}) {
        if (*sound) std::exchange(*sound, nullptr)->destroy();
    }
    // If she goes while still at work, its end is reported all the same, without a ball, so that
    // nobody keeps waiting for it. Clearing the level reports nothing.
    if (queen->works() && !game()->isResetProcessing()) game()->dispatch(MechanicsEvents::BEE_WORK_COMPLETE);
}

// ---- Her bees ----

Entity* BeeProcess::spawnBee(Entity* victimGrid, Entity* queen) {
    const Value& config = game()->config()["bee"]["servant"];
    Entity* entity = game()->spawn();
    auto* bee = entity->add<BeeComponent>();
    bee->startPoint_ = {config.number("spawnX"), drawn(config["spawnY"])};
    bee->startTime_ = playTime(game());
    bee->grid_ = victimGrid;
    bee->queen_ = queen;
    // Gives the bee the transform that attack() and place() read, so it has to come before she is
    // handled.
    game()->transformer()->mutate(entity)->setPoint(bee->startPoint_);
    game()->painter()->dress(
        entity, GraphicsLinks::BEE,
        {this, [fps = config.integer("fps", 30)](Entity*, platform::DisplayObject* view) {
             auto* look = dynamic_cast<Composition2D*>(view);
             if (!look) return;
             look->setInnerFPS(std::max(1, fps));
             look->play();
         }});
    game()->painter()->addChild(entity, nullptr, GraphicsLayer::ONE_TIME_ANIMATIONS.name);
    handle(bee, entity);
    return entity;
}

// Destroying the bee at the end of her way out is also what lets the queen's list run empty.
void BeeProcess::updateComponent(Entity* entity, BeeComponent* bee) {
    if (!bee->leaving_) return attack(entity, bee);
    const Value& config = game()->config()["bee"]["servant"];
    const double part = (playTime(game()) - bee->startTime_) / std::max(1.0, config.number("leaving"));
    if (part >= 1) return entity->destroy();
    place(entity, bee, bee->startPoint_ + (bee->exitPoint_ - bee->startPoint_) * departure(part), part);
}

void BeeProcess::attack(Entity* entity, BeeComponent* bee) {
    // A new bee has no victim yet and chooses her first one here too. Several bees may have drawn
    // the same ball; those that come too late choose again.
    if (!bee->victim_ || !bee->victim_->has<GridItemComponent>()) {
        // A shot may have taken her ball on the way: she goes on from where she has jittered to.
        bee->startTime_ = playTime(game());
        bee->startPoint_ = entity->get<TransformComponent>()->getPoint();
        // The start point already contains the jitter of the moment. Keeping the old offsets would
        // add it twice and make her jump.
        bee->wobbleFrom_ = bee->wobbleTo_ = {};
        if (!findVictim(bee)) return startLeaving(entity, bee);
    }
    const double part = (playTime(game()) - bee->startTime_) /
                        std::max(1.0, game()->config()["bee"]["servant"].number("attack"));
    if (part < 1) {
        // The target is read in each frame, so she follows a ball that moves. With part 0.25 she
        // is a quarter of the way from her start point to where it is now.
        const Point target = bee->victim_->get<TransformComponent>()->getPoint();
        return place(entity, bee, bee->startPoint_ + (target - bee->startPoint_) * part, part);
    }
    const Ref<Entity> victim = bee->victim_.lock();
    // She turns to leave before the ball is destroyed, so whatever that sets off finds her
    // finished with it. The strong reference keeps the victim until the call is over. A sleeping
    // queen may be the victim as well; she is then activated instead of destroyed.
    startLeaving(entity, bee);
    victim->destroy();
}

bool BeeProcess::findVictim(BeeComponent* bee) const {
    const auto* grid = bee->grid_ ? bee->grid_->get<GridComponent>() : nullptr;
    if (!grid) return false;
    platform::Rect sight = grid->getVisibleSpace();
    if (sight.y <= 0 && grid->linesCount() > 1) {  // the top line is not for them
        sight.height += sight.y - 1;
        sight.y = 1;
    }
    std::vector<Entity*> victims;
    grid->forEachItem([&](const GridItemComponent* item) {
        Entity* ball = item->owner();
        if (item->line() < sight.y || item->line() < 1 || ball->has<tarvex::GroupItemComponent>() ||
            ball->has<KeyBubbleComponent>())
            return;
        victims.push_back(ball);
    });
    if (victims.empty()) return false;
    bee->victim_ = victims[static_cast<std::size_t>(Random::below(static_cast<int>(victims.size())))];
    return true;
}

void BeeProcess::startLeaving(const Entity* entity, BeeComponent* bee) const {
    bee->leaving_ = true;
    bee->startTime_ = playTime(game());
    bee->startPoint_ = entity->get<TransformComponent>()->getPoint();
    // Either side is equally likely, whichever is nearer.
    bee->exitPoint_ = {Random::below(2) == 0 ? -100.0 : 800.0, -100};
}

// A bee jitters about its way, less and less.
void BeeProcess::place(Entity* entity, BeeComponent* bee, Point lead, double part) const {
    const int now = playTime(game());
    // A new offset is drawn at most every 250 ms. It starts from the one just reached, so the path
    // has no jump, and the share computed below stays under 1.
    if (now >= bee->wobbleTime_ + wobbleStep) {
        // Halfway through the flight the offset is at most 25 in each direction. The way out
        // starts with part 0 again, and so with the full 50.
        const double reach = wobble * (1 - part);
        bee->wobbleFrom_ = bee->wobbleTo_;
        bee->wobbleTo_ = {Random::between(-reach, reach), Random::between(-reach, reach)};
        bee->wobbleTime_ = now;
    }
    const double step = platform::ease::quadInOut(static_cast<double>(now - bee->wobbleTime_) / wobbleStep);
    auto* transform = entity->get<TransformComponent>();
    const Point next = lead + bee->wobbleFrom_ + (bee->wobbleTo_ - bee->wobbleFrom_) * step;
    // Compares with the old position, so it must come before setPoint().
    transform->setScaleX(next.x > transform->x() ? 1 : -1);
    transform->setPoint(next);
}

}  // namespace game
