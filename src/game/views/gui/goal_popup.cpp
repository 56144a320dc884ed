#include "game/views/gui/goal_popup.h"

#include "game/sounds/sounds.h"
#include "game/views/widgets/living.h"
#include "game/views/windows/level/level_window.h"
#include "platform/app/timers.h"
#include "tarvex/framework/audio/audio.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/layers/layers_mediator.h"
#include "tarvex/framework/render/render.h"

namespace game {

using platform::make;
using platform::Timers;
using tarvex::Composition2D;
using tarvex::LayersNotifications;

namespace {

constexpr double timeStart = 500;
constexpr double timeShow = 3000;
constexpr double closingFps = 110;

}  // namespace

void PopupStartLevelMediator::onRegister() {
    holdsLevel_ = true;
    send(GameNotifications::POPUP_OPENED);
    addNotificationListener(tarvex::BaseNotifications::APP_ACTIVATED,
                            {this, &PopupStartLevelMediator::close});
    Timers::after(timeStart, {this, &PopupStartLevelMediator::load});
}

void PopupStartLevelMediator::load() {
    tarvex::Render::getView("compositions/windows/popup_level_goal.json",
                            {this, &PopupStartLevelMediator::show});
}

void PopupStartLevelMediator::show(const tarvex::Result& result) {
    auto* blueprint = result.data().object<tarvex::ViewDefinition>();
    if (blueprint) banner_ = blueprint->getNew<Composition2D>();
    if (!banner_) return end();
    const CurrentLevelProxy& level = LevelWindow::level();
    bringToLife(*banner_);
    showGoalIcon(banner_->child<Composition2D>("neededIcon"), level.mode());
    banner_->child<tarvex::Text2D>("goal.txt").setText(localized(level.linkageGoal()));
    banner_->playToEnd();
    banner_->addEventListener(platform::Event::touched, {this, &PopupStartLevelMediator::onTouch});
    tarvex::Audio::play(Sounds::SOUND_INGAME_STARTLEVEL, false, tarvex::AudioGroup::SOUND);
    send(LayersNotifications::OPEN_LAYER,
         make<tarvex::OpenLayerVO>(banner_, std::string(NAME), tarvex::GameLayer::MAIN_4));
    Timers::after(timeShow, {this, &PopupStartLevelMediator::close});
}

void PopupStartLevelMediator::onTouch(const platform::Event& event) {
    if (event.touches(*banner_).size() == 1 && event.touch(*banner_, platform::TouchPhase::ended)) close();
}

void PopupStartLevelMediator::close() {
    if (!banner_) return end();
    if (banner_->reversed()) return;
    banner_->setFps(closingFps);
    banner_->reverseFrames();
    banner_->playToEnd({this, &PopupStartLevelMediator::end});
}

void PopupStartLevelMediator::dispose() {
    if (std::exchange(holdsLevel_, false)) {
        send(GameNotifications::POPUP_CLOSED);
        send(LayersNotifications::CLOSE_SCREEN, make<tarvex::CloseLayerWithNameVO>(std::string(NAME), true));
    }
    Mediator::dispose();
}

}  // namespace game
