/*
 * Tells the player of trouble with the network, the session or the saved state, and picks the
 * moment for it. Most session keys go to SessionWatchMediator, which holds one key and tries each
 * second until the player is on an uncovered map and has control. The session window then takes
 * its labels, its texts and what its button does from that key. SavingWatchMediator polls in the
 * same way for a refused save, but opens its window once.
 */
#include "game/views/windows/connection/connection_windows.h"

#include "game/dataBase/common/user_control.h"
#include "game/game_notifications.h"
#include "game/proxies.h"
#include "game/screens.h"
#include "game/services/outside.h"
#include "game/views/lobby/lobby_gui.h"
#include "game/views/mediators.h"
#include "game/views/tutorial/free_stage.h"
#include "platform/app/application.h"
#include "platform/core/clock.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/data/localTemp/local_data_proxy.h"
#include "tarvex/utils/log.h"

namespace game {

using screens::SessionKey;

// ---- No internet ----

NoInternetMediator::NoInternetMediator() : GameWindow(NAME, Priority::PRIORITY_SUPER_HIGHEST) {
    backdrop = Backdrop::whenOpen;
}

void screens::openNoInternet() { openWindow<NoInternetMediator>(); }

// ---- The session is lost ----

namespace {

struct Variant {
    std::string_view head, mood;  // labels of the layout
    std::string_view title, description, button;
};

// Any key but the two tested here falls through to the texts of a lost session, so an unknown key
// still gives a complete window.
Variant variantOf(std::string_view key) {
    if (key == SessionKey::NEWER_BUILD) {
        return {"update", "happy", "window_incorrect_version_description",
                "window_incorrect_version_description2", "window_incorrect_version_btn"};
    }
    if (key == SessionKey::NO_BANK_SERVICE) {
        return {"closed", "sorrow", "window_no_service_version_description",
                "window_no_service_version_description2", "window_no_service_version_btn"};
    }
    return {"elsewhere", "happy", "window_session_undefined_title",
            "window_session_undefined_title_description", "window_session_undefined_reload_btn"};
}

class SessionUndefinedButtonsCommand final : public WindowButtons<SessionUndefinedMediator> {
    void pressed(const std::string&) override {
        if (window().key() == SessionKey::NEWER_BUILD) {
            // The store page has to be opened first, as the next call ends the game.
            Outside::open(Outside::STORE_PAGES, Outside::setting("apiID"));
            platform::Application::exit();  // saves on its way out
            return;
        }
        // The game can go on without the shop, so this variant just closes, with no reload.
        if (window().key() == SessionKey::NO_BANK_SERVICE) return window().close();
        // The quiet time starts before the reload is asked for, so a LOST key that comes during
        // the reload is already covered.
        view().get<SessionWatchMediator>()->leaveInPeace();
        window().closeThen({&window(), [] { game::send(GameNotifications::RELOAD_GAME); }});
    }
};

class SessionUndefinedTextUpdateCommand final : public WindowTexts<SessionUndefinedMediator> {
    void write(SessionUndefinedMediator& window) override {
        const Variant words = variantOf(window.key());
        window.setText("txtTitle", localized(words.title));
        window.setText("txtDescription", localized(words.description));
        window.setText("btnReload.txtBtn", localized(words.button));
    }
};

}  // namespace

SessionUndefinedMediator::SessionUndefinedMediator(std::string_view key)
    : GameWindow(NAME, Priority::PRIORITY_HIGHEST,
                 commands<SessionUndefinedButtonsCommand, SessionUndefinedTextUpdateCommand>()),
      key_(key) {
    backdrop = Backdrop::never;
    openingSound = {};
    closingSound = closingMotion = false;
}

void SessionUndefinedMediator::fill() {
    const Variant variant = variantOf(key_);
    part("head").gotoLabel(variant.head);
    part("KessuEmotion").gotoLabel(variant.mood);
}

void SessionWatchMediator::onRegister() {
    addNotificationListener(tarvex::BaseNotifications::TICKER_STEP_SECOND,
                            {this, &SessionWatchMediator::look});
    // A reload drops a key that still waits, so trouble of the session before it is not shown
    // afterwards.
    addNotificationListener(GameNotifications::RELOAD_GAME, {this, [this] { waiting_.reset(); }});
}

void SessionWatchMediator::tell(std::string_view key) {
    // The first key wins: while one waits or its window is up, later ones are dropped.
    if (screens::sessionIsLost()) return;
    // The quiet time holds back LOST alone; a newer build, for one, is still told within it.
    if (key == SessionKey::LOST && platform::Clock::now() < peaceUntilMs_)
        return tarvex::log::warning("The server has ended this session, too: the game goes on without it.");
    waiting_ = key;
    // Tried at once, so that on a free map the window does not wait for the next tick.
    look();
}

void SessionWatchMediator::leaveInPeace() {
    // This makes 600,000 ms, or ten minutes. Another call starts the span afresh from the present
    // moment.
    constexpr std::int64_t peaceMs = 10 * 60'000;
    peaceUntilMs_ = platform::Clock::now() + peaceMs;
}

/// It comes over other windows, as who plays on is seldom without one; but the hero lands first.
void SessionWatchMediator::look() {
    const bool isOnMap = screens::lobbyIsOnScreen() && !screens::isCovered();
    if (!waiting_ || !isOnMap || !CommonProxy::userControlEnable()) return;
    // The exchange empties waiting_ before the window opens, so the next tick does not open a
    // second one. The window keeps its own copy of the key.
    openWindow<SessionUndefinedMediator>(*std::exchange(waiting_, {}));
}

void screens::openSessionLost(std::string_view key) {
    // This variant does not make the player leave his level, so it need not wait for a map and
    // goes past the watcher.
    if (key == SessionKey::NO_BANK_SERVICE) return openWindow<SessionUndefinedMediator>(key);
    mediator<SessionWatchMediator>()->tell(key);
}

bool screens::sessionIsLost() {
    // A key that still waits counts as well, though nothing is on the screen yet.
    return isUp<SessionUndefinedMediator>() || mediator<SessionWatchMediator>()->waits();
}

// ---- The disk is full, somebody has closed the folder, or the files in it are another user's ----

NotSavedMediator::NotSavedMediator(Trouble trouble)
    : GameWindow(NAME, Priority::PRIORITY_HIGH), trouble_(trouble) {
    backdrop = Backdrop::whenOpen;
}

void NotSavedMediator::fill() {
    const bool isUnread = trouble_ == Trouble::reading;
    setText("txtTitle", localized(isUnread ? "window_not_read_title" : "window_not_saved_title"));
    setText("txtDescription",
            localized(isUnread ? "window_not_read_description" : "window_not_saved_description"));
}

void SavingWatchMediator::onRegister() {
    addNotificationListener(tarvex::BaseNotifications::TICKER_STEP_SECOND,
                            {this, &SavingWatchMediator::look});
}

void SavingWatchMediator::look() {
    // When one of these conditions fails, nothing is remembered and the next second tries again.
    // Once told_ is set, each tick ends at the first test.
    if (told_ || !proxy<tarvex::LocalDataProxy>().isRefused() || !isUp<LobbyGUI>() || !isStageFree()) return;
    // It is not set back anywhere, so one watcher tells this once in its life.
    told_ = true;
    openWindow<NotSavedMediator>();
}

}  // namespace game
