/*
 * Decides in which layer an entity's view is drawn. A grid item that connects gets a
 * ViewLayerComponent named after its line, and the painter's addChild lets that component override
 * the layer its caller names. With debugging on, the painter also follows a touch gesture that
 * reports the level as won.
 */
#include "game/mechanics/painter.h"

#include <array>

#include "game/dataBase/gameplay/level_vo.h"
#include "game/game_notifications.h"
#include "game/mechanics/counters.h"
#include "tarvex/framework/common/debug.h"
#include "tarvex/utils/log.h"

namespace game {

using tarvex::Entity;

namespace {

constexpr std::string_view linePrefix = "Line_";
constexpr double cornerTimeMs = 350;
// The order counts: corner_ is the index of the one due next.
constexpr std::array corners{platform::Rect{0, 0, 400, 300}, platform::Rect{600, 0, 400, 300},
                             platform::Rect{0, 350, 400, 300}, platform::Rect{600, 350, 400, 300}};

}  // namespace

void GraphicsLayer::ensure(tarvex::BasePainter& painter, const LayerInfo& layer) {
    if (!painter.hasLayerGroup(layer.name)) painter.addLayerGroup(layer.name, layer.index);
}

// Listens early, so that later listeners to the same event find the layer already chosen.
void LineLayerController::start() {
    tarvex::shooterOf(*this)->addListener(tarvex::EngineEvents::GRID_ITEM_CONNECTED,
                                          {this, &LineLayerController::onConnected},
                                          tarvex::ListenerPriority::ONE_OF_THE_FIRST);
}

void LineLayerController::onConnected(Entity* bubble) {
    const int line = bubble->get<tarvex::GridItemComponent>()->line();
    if (line < 0) return;
    const auto* chosen = bubble->get<ViewLayerComponent>();
    // A layer under another name stays; a line's layer is replaced when the item connects at
    // another line.
    if (chosen && !chosen->layerName.starts_with(linePrefix)) return;
    const std::string name = std::string(linePrefix) + std::to_string(line);
    tarvex::BasePainter* painter = tarvex::shooterOf(*this)->painter();
    GraphicsLayer::ensure(*painter, {name, (line + 1) * 100});
    // layerName is const, so the whole component is exchanged, and this before addChild, which
    // reads it.
    bubble->remove<ViewLayerComponent>();
    bubble->add<ViewLayerComponent>(name);
    if (bubble->has<tarvex::ViewComponent>()) painter->addChild(bubble);
}

tarvex::ViewComponent* RederoDederud::addChild(Entity* entity, platform::Container* container,
                                               std::string_view layerGroup) {
    const auto* chosen = entity->get<ViewLayerComponent>();
    return SceneGraphPainter::addChild(entity, container, chosen ? chosen->layerName : layerGroup);
}

// ---- The debug gesture ----

void RederoDederud::addedToStage() {
    SceneGraphPainter::addedToStage();
    if (tarvex::Debug::ENABLE && root_->root()) {
        root_->root()->addEventListener(platform::Event::touched, {this, &RederoDederud::onDebugTouch});
    }
}

void RederoDederud::removedFromStage() {
    SceneGraphPainter::removedFromStage();
    if (root_->root()) {
        root_->root()->removeEventListener(platform::Event::touched, {this, &RederoDederud::onDebugTouch});
    }
}

void RederoDederud::onDebugTouch(const platform::Event& event) {
    const platform::Touch* touch = event.touch(*root_->root());
    if (!touch || touch->phase == platform::TouchPhase::ended) {
        corner_ = 0;
        return;
    }
    // A touch between corners loses nothing by itself; the timer forgets the progress 350 ms after
    // the last corner reached.
    if (!corners[corner_].contains(touch->position)) return;
    platform::Timers::cancel(forget_);
    if (++corner_ < corners.size()) {
        forget_ = platform::Timers::after(cornerTimeMs, {this, [this] { corner_ = 0; }});
        return;
    }
    // Back to 0 before sending, as an index of 4 would lie outside corners at the next touch.
    corner_ = 0;
    auto& facade = platform::Facade::instance();
    const int gold = facade.model.get<GameRoomProxy>()->goldScoreGoal;
    tarvex::log::infoch("lvlComplete", "Notification sending from \"Z\" chit in RederoDederud.");
    facade.send(GameNotifications::LEVEL_COMPLETE,
                platform::make<LevelCompleteVO>(LevelCompleteType::WIN, gold));
}

}  // namespace game
