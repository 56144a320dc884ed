/*
 * Leads from one screen to another behind a splash. execute() keeps what the sender asked for,
 * takeTurn() waits until no other splash is up, load() clears away and starts the loading, and
 * arrive() runs when the shared progress is complete, opens the windows, removes the splash and
 * ends the sender's handle. progress_ holds that handle until then; arrive() and dispose() both
 * empty it as they take it, so it is not both ended and failed.
 */
#include "game/views/world/screen_switch.h"

#include <algorithm>
#include <utility>

#include "game/callers.h"
#include "game/dataBase/common/user_control.h"
#include "game/game_notifications.h"
#include "game/views/lobby/lobby_gui.h"
#include "game/views/offers/offers_content.h"
#include "game/views/splash_screen.h"
#include "game/views/tutorial/free_stage.h"
#include "game/views/unions.h"
#include "tarvex/framework/common/tickers_mediator.h"
#include "tarvex/framework/render/render.h"

namespace game {

using platform::Ref;
using tarvex::Progress;

namespace {

constexpr const char* unionsOfALevel[] = {Unions::GAME_PLAY_UG, Unions::GAME_PLAY_UG_INIT,
                                          Unions::IN_GAME_UI_UG, Unions::WINDOWS_IN_GAME,
                                          Unions::WINDOWS_IN_GAME_INIT};

}  // namespace

ScreenSwitchCommand::ScreenSwitchCommand(const platform::Class& screen, const platform::Class& body,
                                         Mode mode)
    : screen_(screen), bodyClass_(body), mode_(mode) {}

void ScreenSwitchCommand::execute(const platform::Notification& notification) {
    // Any other body, or none, leaves the handle, the windows and the banner as they were, and the
    // switch goes on without them.
    if (auto* body = notification.body<OpenScreenVO>(); body && body->exactClass() == bodyClass_) {
        progress_ = body->iProgress;
        windows_ = std::exchange(body->iWindowsRequest, {});
        bannerEvent_ = body->iBannerEvent;
    }
    takeTurn();
}

void ScreenSwitchCommand::takeTurn() {
    if (view().has<SplashScreenMediator>()) {
        // Asks again after a millisecond, for as long as another splash is registered.
        platform::Timers::after(1, {this, &ScreenSwitchCommand::takeTurn});
        return;
    }
    view().reg<SplashScreenMediator>(Progress::get({this, &ScreenSwitchCommand::load}));
    onSplashRegistered();
}

void ScreenSwitchCommand::load() {
    send(GameNotifications::RESET_GAME_ROOM);
    // These two are spared, so they may still be there below, and are then not built again.
    WorldScreen::closeAll({&screen_, &platform::classOf<LobbyGUI>()});
    for (const char* name : unionsOfALevel) tarvex::Render::clearUnion(name);

    const auto loading = Progress::get({this, &ScreenSwitchCommand::arrive}, {}, exactClass().name);
    loading->addProgressVarianceListener(
        {view().get<SplashScreenMediator>(), &SplashScreenMediator::onProgress});
    loading->addProgressVarianceListener({this, &ScreenSwitchCommand::passOnProgress});
    // Finished last, so that `loading` cannot be complete before all its parts have been asked
    // for, even if one of them is done at once.
    const Ref<Progress> asking = loading->concat({}, 0.01);
    if (!view().get(screen_)) openScreen(loading->concat({}, 2));
    if (!view().has<LobbyGUI>()) view().reg<LobbyGUI>(loading->concat());
    // Whatever fails here, the player is not left behind the splash.
    platform::guarded("the kits of the lobby", [&] {
        view().get<UnitedGroupsMediator>()->loadUnion(Unions::WINDOWS_IN_LOBBY, loading->concat());
    });
    asking->finishProcess();
}

/// The last hundredth comes with the arrival.
void ScreenSwitchCommand::passOnProgress(double time) {
    // Halfway the sender is told 0.495, and at the end of the loading 0.99. A handle that is
    // already back in the pool is left alone.
    if (progress_ && !progress_->inPool()) progress_->setTime(time * 0.99);
}

void ScreenSwitchCommand::arrive() {
    LobbyGUI* const gui = view().get<LobbyGUI>();
    if (gui) (gui->*mode_)();
    WindowRequests windows = std::exchange(windows_, {});
    std::ranges::reverse(windows);
    // Without the interface there is nothing to wait for, and `then` runs at once.
    const auto whenItRests = [gui](const auto& then) { gui ? whenStageRests({gui, then}) : then(); };
    // They would hide a hero who is on his way, and a won piece.
    const bool restsAlready =
        CommonProxy::userControlEnable() && std::ranges::all_of(windows, &OpenWinRequest::isWindow);
    for (const OpenWinRequest& window : windows) {
        const auto open = [window] {
            platform::guarded(window.winMediatorClass().name, [&] { window.open(); });
        };
        restsAlready || !window.isWindow() ? open() : whenItRests(open);
    }
    const auto offerPack = [] {
        if (const auto pack = OffersContentMediator::get().takeParting()) pack->open();
    };
    whenItRests(offerPack);
    platform::guarded("the arrival on a screen", [this] { onArrival(); });
    if (!bannerEvent_.empty()) send(GameNotifications::OPEN_REMARKETING_WINDOW, bannerEvent_);
    // Unpacking the kits has left some ninety megabytes lying about.
    tarvex::TickersMediator::returnFreeMemory();
    view().del<SplashScreenMediator>();
    // Emptied before complete(), so that a later dispose() does not report a finished switch as
    // failed.
    endHandle(std::exchange(progress_, nullptr));
    complete();
}

void ScreenSwitchCommand::dispose() {
    if (const Ref<Progress> progress = std::exchange(progress_, nullptr))
        progress->fail("the switch was cut short");
    windows_.clear();
    Command::dispose();
}

}  // namespace game
