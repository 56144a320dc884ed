/*
 * Watches the grid and the shots, and tells the rest of the game by events when balls have run out
 * or the top line has met its goal. Engine events change the state at once; what has to wait for
 * the end of a frame is settled in updateAfter(). A freed top cell gets a flower that stays, while
 * a second one flies to the panel. start() has to run before setGoal(), since it puts the goal
 * back to 0. Flowers, balls and grids are held weakly and tested before use.
 */
#include "game/mechanics/goals.h"

#include "game/dataBase/common/ceremony.h"
#include "game/dataBase/events/event_counter.h"
#include "game/dataBase/quests/quest.h"
#include "game/mechanics/effects.h"
#include "game/mechanics/graphics_links.h"
#include "game/mechanics/painter.h"
#include "platform/tween/tween.h"

namespace game {

using platform::Random;
using platform::Ref;
using tarvex::EngineEvents;
using tarvex::Entity;
using tarvex::GridComponent;
using tarvex::ListenerPriority;

namespace {

// Play time runs in milliseconds, tweens in seconds, hence the factor 1000 in fly() and
// announceGoal().
constexpr int quietTime = 1000;
constexpr double flowerFps = 30;
// The goal's panel, seen from the corner of the room.
constexpr platform::Point panel{420, -73};
constexpr double bend = 100;
constexpr int lastFlight = 1000;
constexpr double blooming = 0.5;  // seconds

// Added to a place in the room, this gives the place among the panels. With a painter of another
// kind the corner is (0, 0).
platform::Point cornerOf(Game& game) {
    const auto* screen = dynamic_cast<const tarvex::SceneGraphPainter*>(game.painter());
    return screen ? platform::Point{screen->rootX(), screen->rootY()} : platform::Point();
}

}  // namespace

// ---- Out of balls ----

void BubbleOverGoal::start() {
    deadline_ = -1;
    for (const std::string_view event : {EngineEvents::AMMO, MechanicsEvents::DROP_ALL_BUBBLES})
        gameOf(*this)->addListener(event, {this, &BubbleOverGoal::arm}, ListenerPriority::LAST);
}

void BubbleOverGoal::arm() { deadline_ = playTime(gameOf(*this)) + quietTime; }

void BubbleOverGoal::updateAfter() {
    Game* game = gameOf(*this);
    // New ammo calls the wait off: the ceremonies are let go and no event is sent.
    if (game->ammo() > 0) return quiet_.release();
    // Movement pushes the deadline on, and sets it even when it was -1, so the event can come
    // again after it has been sent. If a ball was last seen falling at 5400, the deadline is 6400
    // and a frame at 6390 still waits.
    if (game->bulletsProcess()->bulletsCount() > 0 ||
        game->getProcess<tarvex::FallBubblesProcess>()->fallCount() > 0 || game->ballsAtWork())
        return arm();
    if (deadline_ < 0) return;
    if (!quiet_) quiet_ = ceremonies().hold();
    if (playTime(game) < deadline_) return;
    // Cleared before the dispatch, so that a listener that causes a new arm() is not overwritten.
    // The hold lasts until the listeners have been told.
    deadline_ = -1;
    game->dispatch(MechanicsEvents::BUBBLES_OVER_GOAL);
    quiet_.release();
}

// ---- The top line ----

void TopLineFiller::start() {
    flowers_.clear();
    flying_.clear();
    arrived_.clear();
    goal_ = 0;
    built_ = dropping_ = false;
    const auto listen = [this](std::string_view event, const tarvex::EventBus::Listener& listener) {
        game()->addListener(event, listener, ListenerPriority::FIRST);
    };
    listen(EngineEvents::BUILDING_COMPLETE, {this, &TopLineFiller::onBuilt});
    listen(EngineEvents::GRID_MODIFIED, {this, &TopLineFiller::onModified});
    // The ball is just noted here, because it may still match and vanish within the frame.
    listen(EngineEvents::GRID_ITEM_CONNECTED, {this, [this](Entity* ball) { arrived_.emplace_back(ball); }});
    listen(EngineEvents::GRID_ITEM_DISCONNECTED, {this, &TopLineFiller::onDisconnected});
    listen(MechanicsEvents::MOUSES_ROTATION_COMPLETE, {this, &TopLineFiller::onMiceAtRest});
    // Stays set until the next start(). Flowers freed from then on still fly, but count for no
    // quest or event.
    listen(MechanicsEvents::DROP_ALL_BUBBLES, {this, [this] { dropping_ = true; }});
}

void TopLineFiller::end() {
    flowers_.clear();
    flying_.clear();
    arrived_.clear();
}

void TopLineFiller::onBuilt(Entity* grid) {
    // Until now the other handlers have ignored the changes made by the building itself.
    // TOP_LINE_INIT is sent after the planting, so its listeners find the flowers in place.
    built_ = true;
    const auto* cells = grid->get<GridComponent>();
    for (int order = 0; order < cells->maxLineLength(); ++order) {
        if (!cells->existItem(0, order)) plant(grid, order);
    }
    game()->dispatch(MechanicsEvents::TOP_LINE_INIT, grid);
}

// The caller makes sure that the cell has no living flower. The entry in flowers_ is overwritten,
// and an older flower would stay where onModified() can no longer find it.
void TopLineFiller::plant(Entity* grid, int order) {
    Entity* flower = game()->spawn();
    auto* transform = game()->transformer()->mutate(flower);
    auto* place = flower->add<FlowerComponent>();
    place->grid = grid;
    const platform::Point centre = grid->get<GridComponent>()->cellCentre(0, order);
    place->coordinateX = centre.x;
    place->coordinateY = centre.y;
    game()->painter()->dress(flower, GraphicsLinks::TOP_LINE_FILLER,
                             {this, [](Entity*, platform::DisplayObject* view) {
                                  if (auto* clip = dynamic_cast<tarvex::IClip*>(view)) {
                                      clip->setFps(flowerFps);
                                      clip->play();
                                  }
                              }});
    if (auto* views = flower->get<tarvex::ViewComponent>()) views->index = 0;
    game()->painter()->addChild(flower);
    handle(place, flower);
    flowers_[order] = flower;
    transform->setPoint(centre);
}

void TopLineFiller::updateComponent(Entity* flower, FlowerComponent* place) {
    if (!place->grid) return;
    // Worked out anew from the cell's centre, so offsets do not add up: a centre of 20 and an
    // offset of 35 give 55, whatever the last frame had.
    flower->get<tarvex::TransformComponent>()->setY(place->coordinateY +
                                                    place->grid->get<GridComponent>()->viewOffsetY());
}

void TopLineFiller::onModified(Entity* grid) {
    if (!built_) return;
    const auto* cells = grid->get<GridComponent>();
    const tarvex::GridCell changed = cells->getLastChanged();
    if (changed.line != 0) return;
    const auto flower = flowers_.find(changed.order);
    // An entry can outlive its flower, so the weak reference is tested too.
    const bool blooms = flower != flowers_.end() && flower->second;
    if (!cells->existItem(0, changed.order)) {
        if (!blooms) plant(grid, changed.order);
    } else if (blooms) {
        flower->second->destroy();
        flowers_.erase(flower);
    }
}

/// A shot that has matched is gone again by now, and has filled nothing.
void TopLineFiller::updateAfter() {
    for (const auto& ball : std::exchange(arrived_, {})) {
        const auto* item = ball ? ball->get<tarvex::GridItemComponent>() : nullptr;
        if (item && item->line() == 0)
            return game()->dispatch(MechanicsEvents::TOP_LINE_FILLED, item->grid()->owner());
    }
}

void TopLineFiller::onDisconnected(Entity* ball) {
    const auto* linkage = ball->get<tarvex::GridLinkageComponent>();
    if (!built_ || !linkage) return;
    const GridComponent* cells = linkage->grid();
    const tarvex::GridCell freed = cells->getLastRemoved();
    if (freed.line != 0 || cells->existItem(0, freed.order)) return;
    Entity* grid = cells->owner();
    // onModified() may have planted here already, and a second flower must not cover the first.
    if (!flowers_[freed.order]) plant(grid, freed.order);
    sendToPanel(grid, freed.order);
    if (!dropping_) {
        Quest::add(QuestTaskAlias::COLLECT_FLOWERS, 1);
        EventDataInfo::add(EventsDataAliases::TYPE_FLOWERS, 1);
    }
    // Tested after sendToPanel(), so that announceGoal() finds the new flower among those in
    // flight. Nothing remembers that the goal was met: a further ball lost from the top line
    // announces it again.
    if (isReached(*cells)) announceGoal();
}

/// Mice carry balls out of the top line without a word. What stays empty blooms, and counts for the goal.
void TopLineFiller::onMiceAtRest() {
    Entity* grid = game()->grid();
    if (!built_ || dropping_ || !grid) return;
    const auto* cells = grid->get<GridComponent>();
    // Keeps the last cell that was planted. One flower in flight is enough for the goal to wait
    // for.
    int emptied = -1;
    for (int order = 0; order < cells->maxLineLength(); ++order) {
        if (!cells->existItem(0, order) && !flowers_[order]) plant(grid, emptied = order);
    }
    if (emptied < 0) return;
    if (!isReached(*cells)) return game()->dispatch(MechanicsEvents::TOP_LINE_FILLED, grid);  // for the panel
    sendToPanel(grid, emptied);
    announceGoal();
}

bool TopLineFiller::isReached(const GridComponent& cells) const {
    // Counted on the grid, not in flowers_: 11 cells with 3 balls make 8 empty ones, which meets a
    // goal of 8 but not of 9.
    return cells.maxLineLength() - cells.itemsOnLine(0) >= goal_;
}

/// The feast waits for the last flower, so those that are on their way make haste.
void TopLineFiller::announceGoal() {
    for (const auto& flying : flying_) {
        // At play time 10000 a flower due at 12500 is sent anew to land at 11000, and one due at
        // 10800 is left alone. A flower without a view keeps landsAt at 0 and is passed over, as
        // it must be, because fly() uses the view untested.
        if (flying && flying->get<TopCellComponent>()->landsAt > playTime(game()) + lastFlight)
            fly(flying.get(), lastFlight / 1000.0);
    }
    game()->dispatch(MechanicsEvents::REVOKE_FAIL);
    game()->dispatch(MechanicsEvents::ERASE_TOP_LINE_GOAL_READY);
}

void TopLineFiller::sendToPanel(Entity* grid, int order) {
    Entity* flying = game()->spawn();
    flying->add<TopCellComponent>()->grid = grid;
    const auto* request = flying->add<AddToGUIComponent>(std::string(GraphicsLinks::TOP_LINE_FILLER));
    // The view is read from the request right after this call, so a listener has to supply it
    // during the dispatch.
    game()->dispatch(MechanicsEvents::ADD_VIEW_TO_GUI, flying);
    flying_.emplace_back(flying);
    if (const Ref<ViewGUIUnit> view = request->viewGUIUnit) {
        view->setPosition(cornerOf(*game()) + grid->get<GridComponent>()->cellCentre(0, order));
        view->setScale(0);  // its ball is still to burst
        // A random 0.25 gives a flight of 2 seconds; the spread keeps flowers freed together from
        // landing together.
        fly(flying, 1.5 + 2 * Random::unit());
    } else {
        // Without panels there is nothing to see, but the goal waits for it all the same.
        platform::Tween::wait(this, 1)->onComplete(landing(flying));
    }
}

/// Sends the flower from its present place to the panel.
void TopLineFiller::fly(Entity* flying, double seconds) {
    const Ref<ViewGUIUnit> view = flying->get<AddToGUIComponent>()->viewGUIUnit;
    const platform::Point from{view->x(), view->y()};
    const platform::Point to = game()->goalIconPosition().value_or(cornerOf(*game()) + panel);
    // The path bends through the midpoint, shifted by up to 100 on both axes. From (100, 500) to
    // (420, 100) the shift starts at (260, 300).
    const platform::Point middle{(from.x + to.x) / 2 + Random::between(-bend, bend),
                                 (from.y + to.y) / 2 + Random::between(-bend, bend)};
    flying->get<TopCellComponent>()->landsAt = playTime(game()) + static_cast<int>(seconds * 1000);
    // Otherwise an earlier flight would pull at the same view. This stops the growing as well, so
    // the scale is started again below.
    platform::Tween::killAllOf(view.get());
    platform::Tween::to(view.get(), blooming, {{"scale", 1}}, platform::ease::cubicIn);
    platform::Tween::to(view.get(), seconds,
                        {platform::Goal::through("x", {from.x, middle.x, to.x}),
                         platform::Goal::through("y", {from.y, middle.y, to.y})})
        ->onComplete(landing(flying));
}

platform::Callback<> TopLineFiller::landing(Entity* flying) {
    // Held weakly, because the flower may be destroyed while the tween still runs.
    return {this, [this, flower = tarvex::Weak<Entity>(flying)] {
                if (flower) land(flower.get());
            }};
}

void TopLineFiller::land(Entity* flying) {
    if (const Ref<ViewGUIUnit> view = flying->get<AddToGUIComponent>()->viewGUIUnit) view->remove();
    // Read before destroy(), as the component belongs to the flower. The flower also leaves
    // flying_ before the events, or the test for the last one would fail.
    Entity* grid = flying->get<TopCellComponent>()->grid.get();
    std::erase_if(flying_, [flying](const auto& flower) { return flower == flying; });
    flying->destroy();
    if (!grid) return;
    game()->dispatch(MechanicsEvents::TOP_CELL_REACHED, grid);
    // Sent whenever the list runs empty, even if the goal is not met yet.
    if (flying_.empty()) game()->dispatch(MechanicsEvents::ALL_TOP_CELLS_IN_PANEL, grid);
}

// ---- The wheel ----

void AnchorAlone::start() {
    gameOf(*this)->addListener(EngineEvents::GRID_ITEM_DISCONNECTED, {this, &AnchorAlone::onDisconnected});
}

void AnchorAlone::onDisconnected(Entity* ball) {
    const auto* linkage = ball->get<tarvex::GridLinkageComponent>();
    // A grid without a wheel has no pivot, so hub stays null and nothing is sent.
    const Entity* pivot = linkage ? linkage->grid()->wheelPivot() : nullptr;
    const auto* hub = pivot ? pivot->get<tarvex::GridItemComponent>() : nullptr;
    if (hub && hub->neighborsCount() == 0) gameOf(*this)->dispatch(NAME);
}

}  // namespace game
