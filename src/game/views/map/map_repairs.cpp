/*
 * Keeps the repairable things of one episode on its map and plays the mending of one of them.
 * MapRepairs pairs each quest with the map clip that bears its key and makes a controller for it;
 * a quest without a clip is passed over. The restore notification carries a quest key: the thing
 * with that key plays its effect, the others redraw themselves from their quest data. The guard
 * restoring_ marks a running effect from its start until the end of the clip.
 */
#include "game/views/map/map_repairs.h"

#include "game/dataBase/common/ceremony.h"
#include "game/dataBase/common/user_control.h"
#include "game/dataBase/metaGame/meta_game.h"
#include "game/game_notifications.h"
#include "game/sounds/sounds.h"
#include "game/views/map/map_screen.h"
#include "game/views/mediators.h"
#include "game/views/widgets/clips.h"
#include "game/views/windows/metaGame/meta_game_window.h"
#include "game/views/world/gestures.h"

namespace game {

using tarvex::Composition2D;

namespace {

constexpr double thingFps = 24;
constexpr double effectFps = 35;
constexpr int mostEffects = 9;
/// The frame on which the ruin turns whole.
constexpr int swapFrame = 26;

const MetaGameProxy& repairs() { return proxy<MetaGameProxy>(); }

}  // namespace

MetaQuestController::MetaQuestController(Composition2D& view, std::string questKey)
    : view_(&view), key_(std::move(questKey)) {
    view.setLoop(false);
    view.setFps(thingFps);
    view.addComponent<TapComponent>(platform::Callback<>{this, &MetaQuestController::openWindow});
    view.addFrameListener(swapFrame, {this, [] { playSound(Sounds::SOUND_MAP_PUZZLE_COLLECTION); }});
    playAt(view.child<Composition2D>("sign"), thingFps);
    update();
}

void MetaQuestController::update() {
    // A redraw would stop the clip in mid-effect, and its end brings onRestored(), which draws the
    // new state anyway.
    if (restoring_) return;
    const MetaQuestDataVO& quest = *repairs().getQuest(key_);
    const bool open = repairs().isEnabled() && repairs().isOpen(quest);
    view_->stop();
    view_->gotoLabel(quest.isComplited ? "repaired" : "broken");
    view_->setTouchable(open);
    view_->child("sign").setVisible(open);
}

void MetaQuestController::openWindow() const {
    if (CommonProxy::userControlEnable())
        game::openWindow<MetaGameMediator>(repairs().getQuest(key_)->episode);
}

void MetaQuestController::playRestoreEffect() {
    restoring_ = ceremonies().hold();
    if (auto* map = mediator<MapMediator>()) map->glideTo(view_->position());
    view_->setTouchable(false);
    view_->gotoLabel("broken");
    view_->playToEnd({this, &MetaQuestController::onRestored});
    // The effects count from 1 and the first gap ends the search: with numbers 1, 2 and 4 on the
    // clip, 4 is not played.
    for (int number = 1; number <= mostEffects; ++number) {
        auto* effect = view_->getExemplarByName<Composition2D>("appearance_effect_" + std::to_string(number));
        if (!effect) break;
        effect->setLoop(false);
        effect->setFps(effectFps);
        effect->goTo(0);
        effect->play();
    }
    playSound(Sounds::SOUND_MAP_BLOTSCLEAN);
}

void MetaQuestController::onRestored() {
    // Goes before update(), which returns at once while the guard is held and would leave the
    // thing untouchable.
    restoring_.release();
    update();
    send(GameNotifications::META_QUEST_RESTORE_EFFECT_COMPLETE);
}

MapRepairs::MapRepairs(Composition2D& map, std::string_view episodeAlias) {
    for (const MetaQuestDataVO* quest : repairs().questsOf(episodeAlias)) {
        if (auto* view = map.getExemplarByName<Composition2D>(quest->key()))
            things_.push_back(platform::make<MetaQuestController>(*view, quest->key()));
    }
    listen(GameNotifications::META_QUEST_RESTORE_EFFECT, {this, &MapRepairs::onRepaired});
}

void MapRepairs::onRepaired(const platform::Notification& notification) {
    for (const auto& thing : things_) {
        if (thing->questKey() == notification.value().asText()) {
            thing->playRestoreEffect();
        } else {
            thing->update();
        }
    }
}

}  // namespace game
