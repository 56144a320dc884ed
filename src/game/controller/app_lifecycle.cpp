/*
 * Reacts to the app leaving the screen, coming back to it, and having its window resized. The
 * first two commands are a pair: the merge timer is marked as paused first and released last, so
 * it stays paused throughout the steps between them. Each command finishes within execute.
 */
#include "game/controller/app_lifecycle.h"

#include "game/controller/server_sync.h"
#include "game/game_notifications.h"
#include "game/screens.h"
#include "game/services/advertising_manager.h"
#include "game/shutdown/shutdown_timer_proxy.h"
#include "tarvex/framework/common/debug.h"
#include "tarvex/framework/render/stage_render_mediator.h"

namespace game {

using tarvex::StageRenderMediator;

void AppDeactivationCommand::execute(const platform::Notification&) {
    model().get<MergeTimerProxy>()->isPoused = true;
    send(GameNotifications::CREATE_GAME_NOTIFICATIONS);
    if (tarvex::Debug::ADV) AdvertisingManager::onPause();
    model().get<ShutdownTimerProxy>()->appDiactivated();
    complete();
}

void AppActivationCommand::execute(const platform::Notification&) {
    model().get<ShutdownTimerProxy>()->appActivated();
    // With a level on screen nothing is sent from here, and mergeData keeps its content.
    if (!screens::levelIsOnScreen()) {
        OfflineProxy::get().mergeData.clear();  // so that it goes out, changed or not
        send(GameNotifications::SEND_OFFLINE_PROGRESS);
    }
    if (tarvex::Debug::ADV) AdvertisingManager::onResume();
    model().get<MergeTimerProxy>()->isPoused = false;
    complete();
}

void OnSceneResizeCommand::execute(const platform::Notification& notification) {
    const platform::Value& size = notification.value();
    const platform::Rect viewport{size.number("x"), size.number("y"), size.number("width"),
                                  size.number("height")};
    auto& renderer = *view().get<StageRenderMediator>()->renderer();
    renderer.setViewport(viewport);
    // The stage constants are meant for an upright window and are swapped for a wide one. A square
    // window, such as 800 by 800, counts as wide.
    if (viewport.height > viewport.width) {
        renderer.setStageSize(StageRenderMediator::SCREEN_WIDTH, StageRenderMediator::SCREEN_HEIGHT);
    } else {
        renderer.setStageSize(StageRenderMediator::SCREEN_HEIGHT, StageRenderMediator::SCREEN_WIDTH);
    }
    send(GameNotifications::VIEWPORT_RESIZE, size);
    complete();
}

}  // namespace game
