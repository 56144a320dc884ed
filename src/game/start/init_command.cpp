/*
 * Leads the start through a chain of callbacks. `execute` registers the parts and waits for the
 * stage, the levels and the first connection probe; then the renderer and the social network
 * start, the language is chosen and the preloader appears. The login follows at once for a
 * connected player, otherwise on his tap. Success opens the first screen, failure starts the game
 * anew after a pause. `loggedIn_` tells the two apart, and the weak `preloader_` may be empty
 * throughout.
 */
#include "game/start/init_command.h"

#include <algorithm>
#include <array>

#include "game/analytics/attribution.h"
#include "game/controller/console_commands.h"
#include "game/controller/level/direct_start.h"
#include "game/controller/server_sync.h"
#include "game/dataBase/analytics/track_event.h"
#include "game/dataBase/common/common_configs.h"
#include "game/dataBase/options/local_options_proxy.h"
#include "game/filelog/file_logs.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/connection.h"
#include "game/httpProtocol/requests/session.h"
#include "game/screens.h"
#include "game/services/fb_connect_manager.h"
#include "game/social/social_start.h"
#include "game/start/first_screen.h"
#include "game/start/registrations.h"
#include "game/views/content_names.h"
#include "game/views/kits.h"
#include "platform/app/device.h"
#include "tarvex/extensions/bitmapFonts/bitmap_fonts.h"
#include "tarvex/framework/audio/audio.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/framework/common/debug.h"
#include "tarvex/framework/common/pool_proxy.h"
#include "tarvex/framework/common/root_stage_mediator.h"
#include "tarvex/framework/common/tickers_mediator.h"
#include "tarvex/framework/data/texts/localization_proxy.h"
#include "tarvex/framework/layers/layers_mediator.h"
#include "tarvex/framework/render/hbr_vars.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/render/stage_render_mediator.h"
#include "tarvex/framework/sample.h"
#include "tarvex/utils/log.h"

namespace game {

using tarvex::Language;
using tarvex::LocalizationProxy;
using tarvex::Progress;
using tarvex::StageRenderMediator;

namespace {

// How far the start has come, as the analytics are told.
constexpr int percentAtStage = 15, percentAtLogin = 22, percentLoggedIn = 30;

}  // namespace

void InitCommand::execute(const platform::Notification&) {
    tarvex::HBRVars::ENABLE = true;
    tarvex::HBRVars::DIRECT_HBR_LOADING = true;
    tarvex::log::info("ConnectionObserver.isOnline ", ConnectionObserver::isOnline() ? "true" : "false");
    // Before the callbacks below, since they ask the model for parts registered here, such as the
    // options in `chooseLanguage` and the log in `onError`.
    Registrations::fill();
    // The engine's tickers get the question as a function, so they need not know the game's
    // screens.
    view().get<tarvex::TickersMediator>()->levelIsOnScreen = screens::levelIsOnScreen;

    auto& music = tarvex::Audio::group(tarvex::AudioGroup::MUSIC);
    // Only the music group is set up here; the SOUND group, which `playSound` uses, is left as it
    // is.
    music.single = true;
    music.setMode(tarvex::AudioGroupController::MODE_REPLACE_TO);

    if (!tarvex::Debug::ENABLE) {
        view().get<tarvex::RootStageMediator>()->stage().uncaughtError.add({this, &InitCommand::onError});
    }
    const auto ready = Progress::get({this, &InitCommand::onStageReady});
    // Holds the handle open while its children are being added. Otherwise a child that ends at
    // once could finish it, and `onStageReady` would run before the others were even asked for.
    // The last line of the method lets it go.
    ready->setFinishWithChildren(false);
    if (!view().has<tarvex::LayersMediator>()) view().reg<tarvex::LayersMediator>();
    // A renderer that is registered already is kept and adds no child. The handle then waits for
    // two things, the levels and the probe, instead of three.
    if (!view().has<StageRenderMediator>()) view().reg<StageRenderMediator>(ready->concat());
    tarvex::Sample::requestContent("levels.amf", {}, ready->concat());
    // Whether he is online decides how he logs in.
    ConnectionObserver::waitForFirstProbe(ready->concat());
    sendAnalytics(TrackEvent::PRELOAD, percentAtStage);
    ready->setFinishWithChildren(true);
}

/// The error itself stands in the log already. The first one also tells what the level looked like.
void InitCommand::onError(const std::string& /*message*/, const std::string& stack) {
    // Taken off first, so that a second error, even one raised while this one is handled, does not
    // come here again.
    view().get<tarvex::RootStageMediator>()->stage().uncaughtError.remove({this, &InitCommand::onError});
    // Guarded, so that a failure while the grid is logged does not keep the stack from being
    // written below.
    platform::guarded("the grid of the level", logLevelGrid);
    if (auto* file = model().get<FullLocalLogProxy>()) file->emergencyWriteError(stack);
}

void InitCommand::onStageReady() {
    auto& stage = *view().get<StageRenderMediator>();
    stage.setDebug(tarvex::Debug::ENABLE);
    model().get<tarvex::PoolProxy>()->fillPools();
    // Where the proxy is there already, the fonts are not loaded to the GPU a second time.
    if (!model().has<tarvex::BitmapFontsProxy>()) {
        model().reg<tarvex::BitmapFontsProxy>();
        tarvex::Render::loadContentToGPU(Content::FONTS);
    }
    // Registered only now, when the first probe has ended, since `onStageReady` waits for it.
    control().reg<ConnectionLostCommand>(tarvex::BaseNotifications::CHECK_CONNECTION_RESULT);
    startSocialNetwork({this, &InitCommand::onSocialReady});
    KitsProxy::holdShared();  // after the start screen's own, which is to be seen first
    stage.startRenderer();
}

void InitCommand::onSocialReady() {
    // Before the preloader is registered, so that it finds the language already set.
    chooseLanguage();
    // The command line names a level: it opens at once, but after a reload the preloader is there already.
    if (!authorsLevel().empty() && !view().has<PreloaderRenderMediator>()) {
        login();
        return;
    }
    if (!view().has<PreloaderRenderMediator>()) view().reg<PreloaderRenderMediator>();
    preloader_ = view().get<PreloaderRenderMediator>();
    // A connected player is logged in without a tap. Anyone else stays on the start screen until
    // he presses the button, and `onPlay` then starts the social network once more before the
    // login.
    if (FBConnectManager::isFBConnected()) {
        login();
    } else {
        preloader_->setOnPlayBtnPush({this, &InitCommand::onPlay});
    }
}

/// He may have connected on the start screen.
void InitCommand::onPlay() { startSocialNetwork({this, &InitCommand::login}); }

/// The player's own choice is in force already; without one it is the language of his device.
void InitCommand::chooseLanguage() {
    constexpr std::array others{Language::RUSSIAN, Language::FRENCH,     Language::GERMAN, Language::SPANISH,
                                Language::ITALIAN, Language::PORTUGUESE, Language::TURKISH};
    if (!model().get<tarvex::AppProxy>()->isMob()) return;
    if (model().get<LocalOptionsProxy>()->savedLanguage().isSet()) return;
    tarvex::log::warning("lang from init command");
    const std::string language = platform::Device::language();
    // English is missing from `others` because the fallback gives it anyway: a device in English
    // and one in a language the list lacks both end there.
    const bool known = std::ranges::find(others, language) != others.end();
    model().get<LocalizationProxy>()->setLanguage(known ? language : Language::ENGLISH);
}

void InitCommand::login() {
    sendAnalytics(TrackEvent::PRELOAD, percentAtLogin);
    // A handle that fails tells nobody but its parent.
    const auto ended = Progress::get({this, &InitCommand::onLoginEnded});
    // Two handles, one inside the other. On success the inner one runs `onLoggedIn`, which sets
    // `loggedIn_`, and `onLoginEnded` then has nothing to do. On failure only the outer one
    // reports, and the flag is still false.
    send(GameNotifications::AUTH, ended->concat(Progress::get({this, &InitCommand::onLoggedIn})));
}

void InitCommand::onLoginEnded() {
    if (loggedIn_) return;
    tarvex::log::errorWithoutStackTrace("The login has failed: the game starts anew.");
    constexpr int pauseMs = 2000;  // a connected player's next try begins without a tap
    platform::Timers::after(pauseMs, {this, &InitCommand::startAnew});
}

/// With a new start screen: this one has put its buttons away.
void InitCommand::startAnew() {
    // With the mediator gone, `onSocialReady` finds none after the reload and registers a new one.
    // The layer is closed by name, since deleting the mediator is a step apart from it.
    view().del<PreloaderRenderMediator>();
    send(tarvex::LayersNotifications::CLOSE_SCREEN,
         platform::make<tarvex::CloseLayerWithNameVO>(std::string(PreloaderRenderMediator::NAME)));
    send(GameNotifications::RELOAD_GAME);
}

void InitCommand::onLoggedIn() {
    // Set before the rest, so that `onLoginEnded` does not take this login for a failed one and
    // restart the game.
    loggedIn_ = true;
    sendAnalytics(TrackEvent::PRELOAD, percentLoggedIn);
    if (ConnectionObserver::isOnline()) {
        control().run(platform::classOf<BuildCheckCommand>(), {RequestServerTest::NAME, {}, {}});
        // Registered just before the notification that it handles; the other way round, this first
        // one would find no command.
        control().reg<AttributionValidationCommand>(GameNotifications::ATTRIBUTION_VALIDATION);
        send(GameNotifications::ATTRIBUTION_VALIDATION);
    }
    openFirstScreen();
}

void InitCommand::openFirstScreen() {
    const auto shown = Progress::get({this, [this] { send(EventNotifications::SESSION_START); }});
    shown->addProgressVarianceListener({this, [this](double time) {
                                            // Empty when an author's level opens without a start
                                            // screen, or once the preloader is gone.
                                            if (preloader_) preloader_->setPercent(time);
                                        }});
    // Held open as in `execute`, so that a screen that is ready at once does not send
    // SESSION_START before this method has finished its work.
    shown->setFinishWithChildren(false);
    // Reads the flag and clears it in one step, so the session is reported once. The proxy
    // outlives reloads, so a reload alone does not bring the report again.
    if (std::exchange(model().get<CommonConfigsProxy>()->canSendSession, false))
        sendAnalytics(TrackEvent::SESSION, 100);
    // The prefix is needed: inside the class the member of the same name hides the free function.
    game::openFirstScreen(shown->concat());
    registerConsoleCommands();
    shown->setFinishWithChildren(true);
}

}  // namespace game
