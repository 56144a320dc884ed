/*
 * Shows the goal banner for a while and tells the level when it opens and when it has gone. The
 * way leads from onRegister() over a short delay to load() and show(), which starts the clip, the
 * touch listener and the closing timer. A tap, that timer and the app's activation all meet in
 * close(), which plays the banner backwards and then removes the mediator. dispose() sends the
 * closing notification, so it reaches the level by whatever way the mediator is removed.
 */
#include "game/views/gui/goal_popup.h"

#include <utility>

#include "game/dataBase/common/ceremony.h"
#include "game/game_notifications.h"
#include "game/sounds/sounds.h"
#include "game/views/stage.h"
#include "game/views/widgets/clips.h"
#include "game/views/widgets/living.h"
#include "game/views/widgets/picture.h"
#include "game/views/windows/level/level_window.h"
#include "platform/app/timers.h"
#include "platform/scene/renderer.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/render/render.h"

namespace game {

using platform::Timers;
using tarvex::Composition2D;

namespace {

constexpr double timeStart = 500, timeShow = 3000, timeShowAgain = 1000;  // milliseconds
constexpr double closingFps = 110;

/// Whether an attempt at it has been booked since the game was started.
bool hasBeenPlayed(const CurrentLevelProxy& level) {
    // An attempt counts if it is for the same level data and has a score booked. One is enough to
    // shorten the banner's stay from 3000 to 1000 ms.
    const auto isBooked = [&level](const InGameSessionInfo& attempt) {
        return attempt.levelData() == level.levelData() && attempt.receivedEntityByID("score");
    };
    return !level.generateSessionInfoList(isBooked).empty();
}

}  // namespace

void PopupStartLevelMediator::onRegister() {
    holdsLevel_ = true;
    ceremony_ = ceremonies().hold();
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
    banner_ = viewFrom<Composition2D>(result);
    // Without a banner the mediator removes itself at once, and dispose() still sends
    // POPUP_CLOSED.
    if (!banner_) return end();
    const CurrentLevelProxy& level = LevelWindow::level();
    bringToLife(*banner_);
    showGoalIcon(banner_->child<Composition2D>("neededIcon"), level.mode());
    banner_->child<tarvex::Text2D>("goal.txt").setText(localized(level.linkageGoal()));
    banner_->playToEnd();
    reading_ = wordsToRead().hold();
    playSound(Sounds::SOUND_INGAME_STARTLEVEL);
    showOnStage(banner_, NAME, tarvex::GameLayer::MAIN_4);
    platform::Renderer::current()->stage()->addEventListener(platform::Event::touched,
                                                             {this, &PopupStartLevelMediator::onTouch});
    Timers::after(hasBeenPlayed(level) ? timeShowAgain : timeShow, {this, &PopupStartLevelMediator::close});
}

/// A press, so that the second of two quick taps is no shot. Whoever taps while it leaves is aiming already.
void PopupStartLevelMediator::onTouch(const platform::Event& event) {
    if (banner_->reversed()) return;
    for (const platform::Touch& touch : event.allTouches()) {
        if (touch.phase == platform::TouchPhase::ended && platform::Renderer::current()->press(touch))
            close();
    }
}

void PopupStartLevelMediator::close() {
    // The app may be activated before the banner has loaded; there is nothing to play backwards
    // then.
    if (!banner_) return end();
    // A reversed banner is leaving already, so a late timer or a second call must not start the
    // way out again.
    if (banner_->reversed()) return;
    reading_.release();
    playBackwards(*banner_, closingFps, {this, &PopupStartLevelMediator::end});
}

void PopupStartLevelMediator::dispose() {
    // The flag lets POPUP_CLOSED go out once, and only if POPUP_OPENED was sent before.
    if (std::exchange(holdsLevel_, false)) {
        send(GameNotifications::POPUP_CLOSED);
        takeOffStage(NAME);
    }
    Mediator::dispose();
}

}  // namespace game
