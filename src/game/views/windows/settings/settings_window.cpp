/*
 * Runs the settings window: fill() builds the language and game lists and decides by the network
 * connection what is visible, writeTexts() writes the words, and pressed() sends each button to
 * its action. The two lists live from fill() to dispose(). writeTexts() uses them without a check,
 * so it may run only between those two.
 */
#include "game/views/windows/settings/settings_window.h"

#include "game/controller/support_mail.h"
#include "game/dataBase/common/common_configs.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/game_notifications.h"
#include "game/services/fb_connect_manager.h"
#include "game/services/outside.h"
#include "game/views/widgets/connect_prompt.h"
#include "game/views/widgets/sound_switches.h"
#include "game/views/windows/settings/consent_window.h"
#include "game/views/windows/settings/settings_lists.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::make;
using tarvex::log;

namespace {

// The commands only pass events on to the window, which keeps the button logic and the texts in
// one place.
class SettingsButtonsCommand final : public WindowButtons<SettingsWindowMediator> {
    void pressed(const std::string& button) override { window().pressed(button); }
};

class SettingsTextUpdateCommand final : public WindowTexts<SettingsWindowMediator> {
    void write(SettingsWindowMediator& window) override { window.writeTexts(); }
};

}  // namespace

SettingsWindowMediator::SettingsWindowMediator()
    : GameWindow(NAME, Priority::PRIORITY_NORMAL,
                 commands<SettingsButtonsCommand, SettingsTextUpdateCommand>()) {
    backdrop = Backdrop::whenOpen;
}

// Defined here, where both list classes are complete types. The header only declares them forward.
SettingsWindowMediator::~SettingsWindowMediator() = default;

// ---- What it shows ----

void SettingsWindowMediator::fill() {
    // Only the inactive look of a tab takes taps, so the tab already open does not react.
    onTap(part("panels.tabSettings.deactiv"), {this, [this] { showTab(false); }});
    onTap(part("panels.tabGames.deactiv"), {this, [this] { showTab(true); }});
    // Sets both tabs and both panels, so the window starts on the settings whatever state its
    // picture had.
    showTab(false);
    showSoundSwitches(part("panels.allSettings"));
    languages_ = make<ChangeLanguageButton>(part("panels.allSettings.btnLang"));
    games_ = make<ScrollGamesList>(part("panels.list"), part("panels.g00"));

    // Read once for the whole window. Connecting is offered only without a connection. The
    // version, the id and disconnecting appear only with one.
    const bool connected = FBConnectManager::isFBConnected();
    setVisible("panels.allSettings.btnConnect", !connected);
    for (const std::string name : {"txtVersion", "txtId"})
        setVisible("panels.allSettings." + name, connected);
    // The game cannot log anybody out of the page that hosts it.
    setVisible("panels.allSettings.btnDisconnect",
               connected && !model().get<CommonConfigsProxy>()->iFrameAvailable());
}

void SettingsWindowMediator::writeTexts() {
    // A build without a revision shows just "Ver.".
    setText("panels.allSettings.txtVersion.txt",
            "Ver." + model().get<tarvex::AppProxy>()->revision().value_or(""));
    setText("panels.allSettings.txtId.txt",
            localized("window_settings_user_id") + ' ' + model().get<PlayerProxy>()->id());
    // The lists do not write their own texts when they are made, so this is where their first
    // words come from as well as those after a change of language.
    languages_->refresh();
    games_->switchLanguage();
}

void SettingsWindowMediator::showTab(bool games) const {
    // The two tabs carry opposite labels, and just one of the panels is visible. With games true,
    // tabSettings goes to "deactiv" and panels.list is shown.
    part("panels.tabSettings").gotoLabel(games ? "deactiv" : "activ");
    part("panels.tabGames").gotoLabel(games ? "activ" : "deactiv");
    setVisible("panels.allSettings", !games);
    setVisible("panels.list", games);
}

// ---- What its buttons do ----

void SettingsWindowMediator::pressed(const std::string& button) {
    // The sound switches are asked first, and the rest is matched by name. A name that fits no
    // branch does nothing.
    if (isSoundSwitch(button)) {
        flipSoundSwitch(part("panels.allSettings"), button);
    } else if (button == "btnConnect") {
        log::warning("onConnectClick");
        closeAndSwitchNetwork(*this, GameNotifications::LOGIN_FB_AND_RELOAD);
    } else if (button == "btnDisconnect") {
        log::warning("onDisconnectClick");
        closeAndSwitchNetwork(*this, GameNotifications::LOGOUT_FB_AND_RELOAD);
    } else if (button == "btnRate") {
        log::warning("onCommunityClick");
        // Opens the community page, whatever the button is called, and only when there is a
        // network.
        if (isOnlineOrTell()) Outside::open(Outside::COMMUNITY_PAGE);
    } else if (button == "btnSupport") {
        writeToSupport();
    } else if (button.starts_with("url")) {
        // The whole name goes along, because followLegalLink() tells the pages apart by it.
        followLegalLink(button);
    } else if (button == "btnClose") {
        close();
    }
}

void SettingsWindowMediator::writeToSupport() {
    log::warning("onSupportClick");
    contactSupport();
    close();
}

void SettingsWindowMediator::dispose() {
    // The lists refer to views inside this window, so they are let go before the base class
    // disposes of it.
    languages_.reset();
    games_.reset();
    GameWindow::dispose();
}

}  // namespace game
