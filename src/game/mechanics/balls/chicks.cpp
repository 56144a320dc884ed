/*
 * Locks chicks into cages over groups of grid cells and, once a cage loses a cell, sends them off
 * across the room. The first process dresses a new group as a cage and listens for cells that
 * leave the grid; such a cell makes it open the cage and hand the chicks to the second process.
 * That one moves a chick frame by frame through its modes, from idle to fall to run, and does not
 * go back. It also keeps one goal entity, whose counts of caged and freed chicks it reports
 * through events.
 */
#include "game/mechanics/balls/chicks.h"

#include <algorithm>
#include <cmath>

#include "game/mechanics/graphics_links.h"
#include "game/mechanics/painter.h"
#include "game/mechanics/room_sounds.h"
#include "game/sounds/sounds.h"
#include "platform/core/log.h"

namespace game {

using platform::Random;
using platform::Ref;
using platform::Weak;
using tarvex::Composition2D;
using tarvex::EngineEvents;
using tarvex::Entity;
using tarvex::GridItemComponent;
using tarvex::GroupComponent;

namespace {

// A caged chick gets its scale through its grid item, a free one straight on its transform. In the
// run the sign of the x scale also tells which way it faces.
constexpr double cagedSize = 0.7, freeSize = 1.25;
constexpr double chickFps = 31;
constexpr double beyondZone = 200;  // how far a chick runs out of sight

// Cages by the number of their cells.
struct Cage {
    std::size_t cells;
    std::string_view look;
    double burstSize;
};
// Keep these in rising order of cells: cageFor takes the last one that fits, and the first one
// serves when none does.
constexpr Cage cages[]{
    {1, GraphicsLinks::HOSTAGE_1, 0.5}, {3, GraphicsLinks::HOSTAGE_3, 0.7}, {7, GraphicsLinks::HOSTAGE_7, 1}};

/// The largest cage that the group fills.
const Cage& cageFor(std::size_t cells) {
    const Cage* fitting = cages;
    // Five cells pass the entries for 1 and 3 but not the one for 7, so they get the cage of
    // three.
    for (const Cage& cage : cages) {
        if (cage.cells <= cells) fitting = &cage;
    }
    return *fitting;
}

bool isCentre(const Entity* cell) {
    // A cell at the edge of the grid has an empty link and so is no centre, and neither is one
    // with a neighbour outside any group.
    return std::ranges::all_of(cell->get<GridItemComponent>()->links(), [](const GridItemComponent* link) {
        return link && link->owner() && link->owner()->has<tarvex::GroupItemComponent>();
    });
}

/// On which cell the cage lies. A group that fits no cage hangs on its lowest one.
Entity* anchorOf(const GroupComponent& group) {
    std::vector<Entity*> cells;
    for (const Weak<Entity>& item : group.items) {
        if (item) cells.push_back(item.get());
    }
    const auto line = [](const Entity* cell) { return cell->get<GridItemComponent>()->line(); };
    if (cells.size() == 1) return cells.front();
    if (cells.size() == 3) return *std::ranges::min_element(cells, {}, line);
    if (cells.size() == 7) {
        if (const auto centre = std::ranges::find_if(cells, isCentre); centre != cells.end()) return *centre;
    }
    platform::Log::warning("A cage of " + std::to_string(cells.size()) +
                           " cells: chicks sit in groups of 1, 3 or 7 (a centre and all around it).");
    return *std::ranges::max_element(cells, {}, line);
}

}  // namespace

// ---- Cages ----

void HostageBubbleProcess::start() {
    game()->addListener(EngineEvents::GROUP_WAS_CREATED, {this, &HostageBubbleProcess::onGroup});
    game()->addListener(EngineEvents::GRID_ITEM_DISCONNECTED, {this, &HostageBubbleProcess::onDisconnected});
}

void HostageBubbleProcess::onGroup(Entity* entity) {
    // In this mode groups get no cage, and their cells are not turned into chicks either.
    if (game()->gridProcess()->mode() == tarvex::LevelMode::HIT) return;
    const auto* group = entity->get<GroupComponent>();
    auto* cage = entity->retrieve<HostageComponent>();
    cage->group = entity;
    Entity* anchor = anchorOf(*group);
    cage->anchor = anchor;
    // The group's entity has no cell of its own. It takes the anchor's place here, and
    // updateComponent repeats this so that the cage moves along with the grid.
    entity->get<tarvex::TransformComponent>()->setPoint(
        anchor->get<tarvex::TransformComponent>()->getPoint());

    auto* chicks = game()->getProcess<ChicksProcess>();
    for (const Weak<Entity>& chick : group->items) {
        if (!chick) continue;
        constexpr std::string_view looks[]{GraphicsLinks::CHICK_1, GraphicsLinks::CHICK_2,
                                           GraphicsLinks::CHICK_3};
        // This comes before the look, because dress turns away an entity that has no
        // ChickComponent yet.
        chicks->mutate(chick.get());
        wear(chick.get(), looks[Random::below(std::size(looks))],
             {chicks, [chicks](Entity* dressed, platform::DisplayObject* view) {
                  chicks->dress(dressed, dynamic_cast<Composition2D*>(view));
              }});
    }
    // The cage comes last, to lie over its chicks.
    if (const auto* layer = anchor->get<ViewLayerComponent>())
        entity->add<ViewLayerComponent>(layer->layerName);
    wear(entity, cageFor(group->items.size()).look,
         whenWorn<HostageComponent>([](Entity*, auto* its, Composition2D* look) {
             its->hotspot_ = look->getExemplarByName<tarvex::Sequence>("blick");
             if (!its->hotspot_) return;
             its->hotspot_->stop();
             // A random first wait keeps the cages of a level from glinting in step.
             its->hotspotTimeout_ = Random::below(300);
         }));
    handle(cage, entity);
}

void HostageBubbleProcess::updateComponent(Entity* entity, HostageComponent* cage) {
    auto* transform = entity->get<tarvex::TransformComponent>();
    if (cage->anchor) transform->setPoint(cage->anchor->get<tarvex::TransformComponent>()->getPoint());
    // The glint starts when the count falls below zero, so a wait of 100 means the 101st frame
    // from now.
    if (--cage->hotspotTimeout_ < 0) {
        playOnce(cage->hotspot_.get(), 12);
        cage->hotspotTimeout_ = 100 + Random::below(200);
    }
    // A shut cage stays at -1 and goes no further. After release sets 4, the next four frames take
    // 0.28 off the scale in all, and the last of them destroys the entity.
    if (cage->dying_ < 0) return;
    --cage->dying_;
    transform->setScale(transform->scaleX() - 0.07, transform->scaleY() - 0.07);
    if (cage->dying_ == 0) entity->destroy();
}

void HostageBubbleProcess::onDisconnected(Entity* cell) {
    const auto* item = cell->get<tarvex::GroupItemComponent>();
    // The strong reference keeps the group's entity alive while release works on it.
    const Ref<Entity> group = item ? item->group.lock() : nullptr;
    auto* cage = group ? group->get<HostageComponent>() : nullptr;
    // An empty anchor means that the cage is open already, which stops the other cells of the
    // group from opening it again. breakFly holds back a cage of one cell only; larger ones open
    // in spite of it.
    if (cage && cage->anchor && !(cage->breakFly && group->get<GroupComponent>()->items.size() == 1)) {
        release(group.get(), cage);
    }
}

// Each chick that leaves its cell reports it; by then the cage is open.
void HostageBubbleProcess::release(Entity* entity, HostageComponent* cage) {
    // The place has to be read before the anchor is cleared, as the explosion below still needs
    // it.
    const platform::Point place = cage->anchor->get<tarvex::TransformComponent>()->getPoint();
    cage->anchor = nullptr;
    // The exchange lets a cage score once. The event goes out while the group still has its items,
    // so listeners can look at them.
    if (std::exchange(cage->sandScoreEnable_, false)) {
        game()->dispatch(MechanicsEvents::CHICKS_GROUP_RELEASED, entity);
    }
    // The list moves out of the group before the chicks leave their cells, so nothing that happens
    // on the way can change it under the loop. The size of the burst comes from this copy, since
    // the group is empty by now.
    const std::vector<Weak<Entity>> items = std::exchange(entity->get<GroupComponent>()->items, {});
    const double size = cageFor(items.size()).burstSize;
    game()
        ->getProcess<OneTimeAnimationProcess>()
        ->add(GraphicsLinks::HOSTAGE_EXPLOSION, place.x, place.y, 24)
        ->get<tarvex::TransformComponent>()
        ->setScale(size, size);
    auto* chicks = game()->getProcess<ChicksProcess>();
    for (const Weak<Entity>& chick : items) {
        if (chick) chicks->moveToParents(chick.get());
    }
    cage->dying_ = 4;
}

// ---- Chicks ----

void ChicksProcess::start() {
    const platform::Value& timeout = game()->config()["chicks"]["idleTimeout"];
    idleMin_ = timeout.integer("min");
    idleMax_ = timeout.integer("max");
    if (Composition2D* room = game()->graphics()) {
        // The child only marks out the area where chicks come down. Its bounds are taken first,
        // then it goes, so that it does not show in the game.
        if (const Ref<platform::DisplayObject> zone = room->getExemplarByName("chicksZone")) {
            setChicksLine(zone->bounds());
            zone->removeFromParent(true);
        }
    }
    Entity* goal = game()->spawn();
    goal->add<ChicksGoalComponent>();
    goal_ = goal;
}

ChickComponent* ChicksProcess::onEntityConnected(Entity* entity) {
    // A chick that is known already returns here, so it is not counted into the goal twice.
    if (auto* known = entity->get<ChickComponent>()) return known;
    auto* chick = entity->add<ChickComponent>();
    auto* item = entity->get<GridItemComponent>();
    item->iScaleX = item->iScaleY = cagedSize;
    handle(chick, entity);
    // The count rises before the event, so that listeners read the new total.
    ++goal_->get<ChicksGoalComponent>()->count_;
    game()->dispatch(MechanicsEvents::CHICK_ADDED_TO_GOAL, goal_.get());
    return chick;
}

void ChicksProcess::dress(Entity* entity, Composition2D* view) {
    auto* chick = entity->get<ChickComponent>();
    if (!chick || !view) return;
    chick->view_ = view;
    chick->idle_ = view->getExemplarByName<Composition2D>("idle");
    chick->move_ = view->getExemplarByName<Composition2D>("move");
    chick->fly_ = view->getExemplarByName<Composition2D>("fly");
    view->setInnerFPS(chickFps);
    view->setLoop(false);
    if (chick->idle_) chick->idle_->setLoop(false);
    // A look may come when the chick is already out of its cage; it then starts with the flight
    // instead of the idle picture.
    if (chick->mode_ != ChickComponent::Mode::idle) showLabel(view, "fly");
}

// A caged chick that something would destroy gets free instead.
void ChicksProcess::preRemoveEntityNotification(Entity* entity, ChickComponent* chick) {
    if (chick->mode_ != ChickComponent::Mode::idle) return;
    // Leaving the grid makes the cage burst, and that sets this chick free along with the others.
    // The destruction is then called off. A chick that is falling or running already returns above
    // and is destroyed as usual.
    entity->remove<GridItemComponent>();
    entity->breakDestroy();
}

void ChicksProcess::moveToParents(Entity* entity) {
    auto* chick = entity->get<ChickComponent>();
    if (!chick || chick->mode_ != ChickComponent::Mode::idle) return;
    // The mode changes before the grid item goes, as that removal is reported to the cages. A
    // second call for the same chick then stops at the check above.
    chick->mode_ = ChickComponent::Mode::fall;
    entity->remove<GridItemComponent>();
    entity->remove<tarvex::PhysicsComponent>();
    auto* transform = entity->get<tarvex::TransformComponent>();
    transform->setScale(1, 1);
    // The goal keeps the present x, so the chick comes straight down. Its height is drawn within
    // the zone: with a top of 500 and a height of 40 it lies between 500 and 540, which spreads
    // the chicks out.
    chick->finish_ = {transform->x(), zone_.top() + Random::unit() * zone_.height};
    chick->speed_ = 5 + Random::unit() * 8;
    showLabel(chick->view_.get(), "fly");
    // Above all that it flies past.
    entity->remove<ViewLayerComponent>();
    entity->add<ViewLayerComponent>(std::string(GraphicsLayer::CHICKS.name));
    if (entity->has<tarvex::ViewComponent>()) game()->painter()->addChild(entity);
    if (auto* audio = game()->audio()) {
        audio->play(Sounds::SOUND_INGAME_HOSTAGERELEASE,
                    "sounds_group." + std::string(Sounds::SOUND_INGAME_HOSTAGERELEASE));
    }

    const Ref<Entity> goal = goal_.lock();
    auto* count = goal ? goal->get<ChicksGoalComponent>() : nullptr;
    // Ids in the list keep a chick from counting twice. With seven chicks in the goal, the seventh
    // new id sends both events below, the single release and the completed goal.
    if (!count || std::ranges::find(count->released_, entity->id()) != count->released_.end()) return;
    count->released_.push_back(entity->id());
    game()->dispatch(MechanicsEvents::ONE_OF_CHICKS_RELEASED, goal.get());
    if (count->released() >= count->count())
        game()->dispatch(MechanicsEvents::RELEASE_CHICKS_GOAL_COMPLETE, goal.get());
}

void ChicksProcess::updateComponent(Entity* entity, ChickComponent* chick) {
    switch (chick->mode_) {
        case ChickComponent::Mode::idle:
            return look(chick);
        case ChickComponent::Mode::fall:
            return fall(entity, chick);
        case ChickComponent::Mode::run:
            return run(entity, chick);
    }
}

void ChicksProcess::look(ChickComponent* chick) const {
    // The count starts at 0, so a new chick looks about in its first frame. Later waits reach from
    // idleMin_ to just below idleMax_.
    if (--chick->idleTimeout_ >= 0) return;
    playOnce(chick->idle_.get());
    chick->idleTimeout_ = idleMin_ + Random::below(idleMax_ - idleMin_);
}

void ChicksProcess::fall(Entity* entity, ChickComponent* chick) const {
    auto* transform = entity->get<tarvex::TransformComponent>();
    transform->setScale(freeSize, freeSize);
    if (chick->fly_ && !chick->fly_->playing()) chick->fly_->play();
    const double way = chick->finish_.y - transform->y();
    // The last step is left out rather than shortened. With 20 points to go and a speed of 8, two
    // steps leave 4, and the chick starts to run from there. copysign also lets it rise if the
    // zone lies above it.
    if (std::abs(way) >= chick->speed_) {
        transform->setY(transform->y() + std::copysign(chick->speed_, way));
        return;
    }
    chick->mode_ = ChickComponent::Mode::run;
    showLabel(chick->view_.get(), "move");
    // The side is tossed for each chick. From here on finish_.y has no more use, and run goes by x
    // alone.
    chick->finish_.x = Random::below(2) == 0 ? zone_.left() - beyondZone : zone_.right() + beyondZone;
}

void ChicksProcess::run(Entity* entity, ChickComponent* chick) const {
    auto* transform = entity->get<tarvex::TransformComponent>();
    const double way = chick->finish_.x - transform->x();
    // Stopping within one step of the goal keeps the chick from hopping to and fro around it. It
    // stays there, out of sight, and its entity is not destroyed here.
    if (std::abs(way) <= chick->speed_) {
        if (chick->move_) chick->move_->stop();
        return;
    }
    if (chick->move_ && !chick->move_->playing()) chick->move_->play();
    // A negative scale mirrors the picture, so a chick that runs left gets -1.25.
    transform->setScaleX(std::copysign(freeSize, way));
    transform->setX(transform->x() + std::copysign(chick->speed_, way));
}

}  // namespace game
