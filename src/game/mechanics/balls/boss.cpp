/*
 * Drives a raven that flies from one group of grid cells to the next and hides inside it under a
 * colour, and the groups themselves. BossBubbleProcess collects the groups in a queue by height;
 * BossProcess takes the next one with nextBubble(), flies there along a curve and in arrive()
 * picks a colour. A shot that joins the grid beside a group either matches and destroys it or
 * makes the raven switch colour. A destroyed group reports back through bubbleDestroyed(), which
 * sends him to the waiting point and from there to the next group, until the queue is empty.
 */
#include "game/mechanics/balls/boss.h"

#include <algorithm>
#include <cmath>

#include "game/mechanics/balls/simple_bubble.h"
#include "game/mechanics/graphics_links.h"
#include "game/mechanics/painter.h"
#include "game/sounds/sounds.h"
#include "platform/core/log.h"
#include "platform/tween/ease.h"
#include "tarvex/framework/render/render.h"

namespace game {

using platform::Point;
using platform::Random;
using platform::Ref;
using platform::Weak;
using tarvex::Composition2D;
using tarvex::EngineEvents;
using tarvex::Entity;
using tarvex::GridItemComponent;
using tarvex::GroupComponent;
using tarvex::GroupItemComponent;
using tarvex::Sequence;
using tarvex::TransformComponent;

namespace {

constexpr Point entrance{-500, 300}, waitingPoint{300, 300}, exitPoint{1000, 300};
constexpr int flightTime = 2000, exitTime = 3000, dashTime = 250;
constexpr double fps = 24;
constexpr int ownColors = 100;  // added to a palette index, so that no ball matches the bubble

}  // namespace

// ---- The raven ----

void BossProcess::start() {
    waitingPoint_ = waitingPoint;
    target_ = nullptr;
    color_.clear();
    flight_ = Flight::none;
    fromRest_ = entered_ = false;
    Entity* raven = game()->spawn();
    raven_ = raven;
    game()->transformer()->mutate(raven)->setPoint(entrance);
    handle(raven->add<BossComponent>(), raven);
    game()->painter()->dress(raven, GraphicsLinks::CROW,
                             {this,
                              [this](Entity*, platform::DisplayObject* view) {
                                  // The view may come when he is already under way, so the label
                                  // is chosen by the flight of that moment.
                                  view_ = dynamic_cast<Composition2D*>(view);
                                  if (!view_) return;
                                  view_->setInnerFPS(31);
                                  show(flight_ == Flight::none ? "idle" : "fly");
                              }},
                             1);
    game()->painter()->addChild(raven, nullptr, GraphicsLayer::ONE_TIME_ANIMATIONS.name);
    // Nobody is handed a ball of a colour that has gone.
    game()->addListener(MechanicsEvents::COLOR_REMOVED,
                        {this, [this] {
                             // While he is on his way the colour is left alone, since arrive()
                             // draws a new one at the bubble.
                             const bool sits = target_ && flight_ == Flight::none;
                             if (sits && game()->colors()->getColorIndex(color_) < 0) switchColor();
                         }});
}

void BossProcess::end() { raven_ = target_ = nullptr; }

// The first update does this instead of start(), so groups created in between are counted. A
// listener of BOSS_GOAL_INIT may have removed him, hence the test before he flies.
void BossProcess::enter(Entity* raven, BossComponent* boss) {
    entered_ = true;
    boss->total_ = boss->left_ = game()->getProcess<BossBubbleProcess>()->bubblesLeft();
    game()->dispatch(MechanicsEvents::BOSS_GOAL_INIT, raven);
    if (raven_) flyToBubble();
}

void BossProcess::show(std::string_view label) const { showLabel(view_.get(), label); }

void BossProcess::updateComponent(Entity* entity, BossComponent* boss) {
    if (!entered_) return enter(entity, boss);
    auto* transform = entity->get<TransformComponent>();
    if (flight_ == Flight::none) {
        if (target_) transform->copyFrom(*target_->get<TransformComponent>());
        return;
    }
    if (flight_ == Flight::toBubble && target_) to_ = target_->get<TransformComponent>()->getPoint();
    const double part = std::min(1.0, static_cast<double>(playTime(game()) - startTime_) / time_);
    const double t = fromRest_ ? platform::ease::quadInOut(part) : platform::ease::quadOut(part), u = 1 - t;
    // A quadratic curve whose weights add up to 1. Half way through the first flight, after 1000
    // of 2000, part is 0.5, quadOut gives t = 0.75, and the start, the control point and the end
    // weigh 0.0625, 0.375 and 0.5625.
    transform->setPoint(from_ * (u * u) + control_ * (2 * u * t) + to_ * (t * t));
    transform->setScale(transform->x() > boss->prevX_ ? 1 : -1, 1);
    boss->prevX_ = transform->x();
    // The min() above makes part exactly 1 on the last step, however late the update comes, so the
    // comparison holds and he ends on to_.
    if (part == 1) arrive();
}

void BossProcess::flyTo(Point point, Flight flight, int time) {
    auto* transform = raven_->get<TransformComponent>();
    show("fly");
    transform->visible = true;
    from_ = transform->getPoint();
    to_ = point;
    // He swerves by up to a quarter of his distance from the waiting point. From the entrance that
    // is 800 / 4 = 200 either way on both axes; from the waiting point itself it is 0, and the
    // control point is the exact middle.
    const double sway = distance(from_, waitingPoint_) / 4;
    control_ = (from_ + to_) / 2 + Point{Random::between(-sway, sway), Random::between(-sway, sway)};
    flight_ = flight;
    startTime_ = playTime(game());
    time_ = time;
}

void BossProcess::flyToBubble() {
    if (!target_) target_ = game()->getProcess<BossBubbleProcess>()->nextBubble();
    if (!target_) {
        const Ref<Entity> raven = raven_.lock();
        game()->dispatch(MechanicsEvents::BOSS_DEFEATED);
        if (raven_) raven->destroy();
        return;
    }
    flyTo(target_->get<TransformComponent>()->getPoint(), Flight::toBubble, flightTime);
}

void BossProcess::flyToWaitingPoint() {
    int time = flightTime;
    const bool last = game()->getProcess<BossBubbleProcess>()->bubblesLeft() == 0;
    if (last) {
        // After the last bubble the exit takes the place of the waiting point, so arrive() handles
        // this flight like the others and flyToBubble(), finding no bubble, removes him there.
        waitingPoint_ = exitPoint;
        time = exitTime;
    }
    flyTo(waitingPoint_, Flight::toWaitingPoint, time);
    if (last) game()->dispatch(MechanicsEvents::BOSS_DEFEATED);
}

void BossProcess::arrive() {
    // The flight must be over before switchColor() runs, which in the state toBubble would start
    // another dash instead of changing the colour.
    const Flight flight = std::exchange(flight_, Flight::none);
    if (flight == Flight::toWaitingPoint) {
        fromRest_ = true;
        return flyToBubble();
    }
    show("idle");
    raven_->get<TransformComponent>()->setScale(1, 1);
    switchColor();
}

void BossProcess::switchColor() {
    if (flight_ == Flight::toBubble) return flyTo(to_, flight_, dashTime);  // a wrong shot drives him in
    const auto* palette = game()->colors();
    const std::string former = color_;
    // Draws until the colour differs from the last one. A palette with a single colour could not
    // give another, so there the first draw stands.
    do {
        color_ = palette->getRandomColor();
    } while (color_ == former && palette->count() > 1);
    if (!target_) return;
    // Palette index 2 becomes 102 here, and onJoin() takes the 100 off again to compare.
    target_->get<GroupComponent>()->setColor(palette->getColorIndex(color_) + ownColors);
    raven_->get<TransformComponent>()->visible = false;  // he sits inside now
    auto* views = target_->get<tarvex::ViewComponent>();
    if (auto* look =
            views ? dynamic_cast<Composition2D*>(views->view(GraphicsLinks::BOSS_BUBBLE)) : nullptr) {
        showColor(look);
    }
    playSound(Sounds::SOUND_INGAME_BOSSCOLOR);
}

// The base rises anew in the colour, and a small ball shows it once more.
void BossProcess::showColor(Composition2D* bubble) {
    const PlainLook look = SimpleBubbleProcess::lookOf(color_);
    auto& raven = bubble->child<Sequence>("raven");
    auto& base = bubble->child<tarvex::Image2D>("base");
    auto& building = bubble->child<Sequence>("baseBuilding");
    raven.setVisible(true);
    raven.setFps(fps);
    raven.play();
    base.setVisible(false);
    base.innerImage().setColor(look.paint);
    building.setVisible(true);
    building.innerImage().setColor(look.paint);
    // A switch before the last animation has ended would otherwise leave its listener behind and
    // add a second one.
    building.removeEventListeners(platform::Event::complete);
    building.addEventListener(platform::Event::complete, {this, [done = Weak<Sequence>(&building),
                                                                 ready = Weak<tarvex::Image2D>(&base)] {
                                                              if (done) done->setVisible(false);
                                                              if (ready) ready->setVisible(true);
                                                          }});
    playOnce(&building, fps);
    tarvex::Render::getView(
        std::string(look.view),
        {this, [holder = Weak<Composition2D>(bubble), color = color_, this](const tarvex::Result& result) {
             auto* blueprint = result.data().object<tarvex::ViewDefinition>();
             auto* place = holder ? holder->getExemplarByName<Composition2D>("bubble") : nullptr;
             // The view may arrive after the bubble has gone or the colour has changed again; a
             // late answer for a former colour must not cover the present one.
             if (!blueprint || !place || color != color_) return;
             if (const auto views = place->generateExemplarList(); !views.empty()) {
                 place->replace(views.front().get(), blueprint->getNew());
                 views.front()->dispose();
             }
             place->setVisible(true);
         }});
}

void BossProcess::bubbleDestroyed(const Entity* group) {
    auto* boss = raven_ ? raven_->get<BossComponent>() : nullptr;
    if (!boss) return;
    // target_ is cleared first, because flyToBubble() would otherwise keep it and not ask for the
    // next one. A bubble that goes while he is elsewhere lowers the count and leaves his flight as
    // it is.
    if (target_ == group) {
        target_ = nullptr;
        flyToWaitingPoint();
    }
    --boss->left_;
    game()->dispatch(MechanicsEvents::BOSS_BUBBLE_DESTROYED, raven_.get());
}

// ---- His bubbles ----

void BossBubbleProcess::start() {
    queue_.clear();
    game()->addListener(EngineEvents::GROUP_WAS_CREATED, {this, &BossBubbleProcess::onGroup});
    game()->addListener(EngineEvents::BUBBLE_JOIN_TO_GRID, {this, &BossBubbleProcess::onJoin});
}

void BossBubbleProcess::onGroup(Entity* entity) {
    if (game()->gridProcess()->mode() != tarvex::LevelMode::HIT) return;
    auto* bubble = entity->add<BossBubbleComponent>();
    const std::vector<Weak<Entity>>& items = entity->get<GroupComponent>()->items;
    for (const Weak<Entity>& cell : items) {
        auto* item = cell->get<GridItemComponent>();
        item->setAnchorFlag(true);
        // A cell with six neighbours that belong to groups is taken for the centre, and the search
        // ends there.
        if (item->getNeighborsWithComponent<GroupItemComponent>().size() < 6) continue;
        bubble->anchor = cell;
        break;
    }
    if (!bubble->anchor) {
        platform::Log::warning("A boss bubble of " + std::to_string(items.size()) +
                               " cells: it needs seven, a centre and all around it.");
        bubble->anchor = items.front();
    }
    entity->get<TransformComponent>()->setPoint(bubble->anchor->get<TransformComponent>()->getPoint());

    const auto height = [](const Weak<Entity>& group) {
        const Weak<Entity>& first = group->get<GroupComponent>()->items.front();
        return first->get<GridItemComponent>()->coordinateY;
    };
    const double own = height(Weak<Entity>(entity));
    // Keeps the queue in falling order of the first cell's coordinateY, so nextBubble() gives out
    // the greatest first. A 7 goes between 9 and 5; a second 5 goes behind the first, as the
    // comparison is strict.
    queue_.insert(std::ranges::find_if(queue_, [&](const auto& other) { return height(other) < own; }),
                  Weak<Entity>(entity));

    wear(entity, GraphicsLinks::BOSS_BUBBLE,
         whenWorn<BossBubbleComponent>([](Entity*, auto* its, Composition2D* look) {
             for (const char* name : {"raven", "bubble", "base", "baseBuilding"}) {
                 look->child(name).setVisible(false);
             }
             look->child<Sequence>("baseBuilding").reverseFrames();
             its->hotspot_ = &look->child<Sequence>("bubble_seven.blick");
             its->hotspot_->stop();
             its->hotspotTimeout_ = Random::below(300);
         }));
    handle(bubble, entity);
}

Entity* BossBubbleProcess::nextBubble() {
    if (queue_.empty()) return nullptr;
    Entity* next = queue_.front().get();
    queue_.erase(queue_.begin());
    next->get<BossBubbleComponent>()->destructible = true;
    return next;
}

void BossBubbleProcess::onJoin(Entity* shot) {
    const auto* place = shot->get<GridItemComponent>();
    auto* raven = game()->getProcess<BossProcess>();
    if (!game()->gridProcess()->buildingComplete() || !place || !raven) return;
    const auto neighbors = place->getNeighborsWithComponent<GroupItemComponent>();
    // The first boss bubble found from the end of the list decides, so a shot that touches two has
    // one effect. On a wrong colour the raven reacts even if he does not sit in the bubble that
    // was touched.
    for (auto item = neighbors.rbegin(); item != neighbors.rend(); ++item) {
        const Ref<Entity> group = (*item)->owner()->get<GroupItemComponent>()->group.lock();
        if (!group || !group->has<BossBubbleComponent>()) continue;
        if (place->color() != (*item)->color() - ownColors) return raven->switchColor();
        play(Sounds::SOUND_INGAME_BOSSHIT);
        return game()->getProcess<tarvex::GroupsProcess>()->destroyGroupFull(group.get());
    }
}

void BossBubbleProcess::updateComponent(Entity* entity, BossBubbleComponent* bubble) {
    if (!bubble->anchor) return entity->destroy();
    entity->get<TransformComponent>()->setPoint(bubble->anchor->get<TransformComponent>()->getPoint());
    // A timeout of 100 lets 100 updates pass and plays on the 101st; the next wait is from 100 to
    // 299.
    if (--bubble->hotspotTimeout_ >= 0) return;
    playOnce(bubble->hotspot_.get(), 12);
    bubble->hotspotTimeout_ = 100 + Random::below(200);
}

// What touches a bursting bubble is knocked off, even where something else holds it.
void BossBubbleProcess::onHandlingOver(Entity* entity, BossBubbleComponent*) {
    if (game()->isResetProcessing()) return;
    burst(entity, GraphicsLinks::HOSTAGE_EXPLOSION, 24);
    const std::vector<Weak<Entity>> items = entity->get<GroupComponent>()->items;
    for (const Weak<Entity>& cell : items) {
        const auto* item = cell && cell->living() ? cell->get<GridItemComponent>() : nullptr;
        if (!item) continue;
        const Ref<tarvex::GridComponent> grid(item->grid());
        std::vector<Weak<Entity>> touching;
        // The touching balls are collected first, because taking one out of the grid may change
        // the links being walked. The list holds weak references, as one removal may take other
        // balls with it. Cells of groups and balls of the roof stay.
        for (const GridItemComponent* link : item->links()) {
            if (link && link->owner()) touching.emplace_back(link->owner());
        }
        for (const Weak<Entity>& ball : touching) {
            if (!ball || ball->has<GroupItemComponent>() || ball->has<tarvex::RoofBobbleComponent>())
                continue;
            game()->gridProcess()->removeBubbleFromGrid(grid.get(), ball.get());
        }
    }
}

void BossBubbleProcess::removeEntityNotification(Entity* entity, BossBubbleComponent*) {
    // Out of the queue before the raven hears of it, so that he cannot be sent to a bubble that is
    // going.
    forget(entity);
    auto* raven = game()->getProcess<BossProcess>();
    if (raven && !game()->isResetProcessing()) raven->bubbleDestroyed(entity);
}

void BossBubbleProcess::forget(const Entity* group) {
    std::erase_if(queue_, [group](const Weak<Entity>& queued) { return !queued || queued == group; });
}

}  // namespace game
