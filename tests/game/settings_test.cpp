// The settings and the consent, by touch.

#include <doctest/doctest.h>

#include "game/dataBase/common/user_control.h"
#include "game/dataBase/options/local_options_proxy.h"
#include "game/services/fb_connect_manager.h"
#include "game/views/windows/connection/connection_windows.h"
#include "game/views/windows/settings/consent_window.h"
#include "game/views/windows/settings/settings_window.h"
#include "platform/services/other_apps.h"
#include "platform/services/services.h"
#include "support/player.h"
#include "tarvex/framework/audio/audio.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/utils/components/button_component.h"

using namespace game;

namespace {

void openSettings(Player& player) {
    player.tap("btnSettings");
    player.waitFor<SettingsWindowMediator>();
}

// Looks at the latest page only, and the test for empty must come first because back() needs an
// element. It does not wait: where a page opens later than the tap, the caller wraps it in
// waitUntil.
bool hasOpened(Player& player, std::string_view page) {
    return !player.outside.opened.empty() && player.outside.opened.back().ends_with(page);
}

void withoutConsent(LocalState& state) { state.privacyConsentShowed = false; }

// Leaves the player in front of the open terms. A btnPlay that is merely visible is not enough, it
// must also have its ButtonComponent before the tap. While nothing is visible, the cast of a null
// pointer gives null and the wait goes on.
void startUntilTheTerms(Player& player) {
    player.waitUntil([&] {
        auto* button = dynamic_cast<tarvex::Composition2D*>(player.visible("btnPlay"));
        return button && button->hasComponent<tarvex::ButtonComponent>();
    });
    player.tap("btnPlay");
    player.waitFor<InfoWindowMediator>();
}

/// A device with a store, on which the other games are not installed.
struct Phone final : platform::OtherApps {
    // Takes over the service that was there before and passes pages and mails on to it, so the
    // test still finds them in player.outside.opened. Only the starting of an app is answered
    // here.
    explicit Phone(std::shared_ptr<OtherApps> desktop) : desktop_(std::move(desktop)) {}
    // Reports the failure before it returns, whatever the app, and the game then turns to the
    // store page.
    void startApp(std::string_view, platform::Callback<const std::string&> onError) override {
        onError("not installed");
    }
    bool openPage(const std::string& url) override { return desktop_->openPage(url); }
    bool writeMail(std::string_view address, std::string_view body) override {
        return desktop_->writeMail(address, body);
    }
    std::shared_ptr<OtherApps> desktop_;
};

}  // namespace

TEST_CASE("the switches of the settings are heard at once, and kept") {
    Player player;
    openSettings(player);
    CHECK(!player.visible("txtId"));
    player.tap("btnMusicOff");
    CHECK(tarvex::Audio::group(tarvex::AudioGroup::MUSIC).volume() == 0);
    CHECK(tarvex::Audio::group(tarvex::AudioGroup::SOUND).volume() == 1);
    player.picture("settings-window");
    player.tap("btnSoundOff");
    player.tap("btnSoundOn");

    player.background(5);
    player.killAndRestart();
    CHECK(player.proxy<LocalOptionsProxy>().soundVolume() == 1);
    openSettings(player);
    player.tap("btnMusicOn");
    CHECK(player.proxy<LocalOptionsProxy>().musicVolume() == 1);
}

TEST_CASE("each language that is chosen shows at once, and the last is kept") {
    Player player;
    openSettings(player);
    std::string title = player.text("text");
    // Neighbours in this list must have different titles, or the checks below could not tell old
    // from new. The last one, de, is expected again after the restart.
    for (const std::string language : {"ru", "es", "fr", "it", "tr", "pt", "en", "de"}) {
        CAPTURE(language);
        player.tap("btnLang.cursor");
        if (language == "es") player.picture("settings-languages");
        // The name is read from the open list before the tap, since the list is gone once a
        // language is chosen; btnTxt must then show the same name.
        const std::string name = player.text("open." + language);
        player.tap("open." + language);
        player.waitUntil([&] { return player.text("btnTxt") == name; });
        CHECK(!player.visible("langTitle"));
        // exchange hands back the old title and stores the one now on the screen, while localized
        // already answers in the new language. In the step from ru to es, the Russian title must
        // differ from the Spanish text, and then the Spanish title must equal it.
        CHECK(std::exchange(title, player.text("text")) != localized("window_settings_title"));
        CHECK(title == localized("window_settings_title"));
    }
    CHECK(player.reads("Voll"));  // the lives, behind the window
    player.picture("settings-de");
    player.killAndRestart();
    CHECK(player.proxy<tarvex::LocalizationProxy>().language() == "de");
}

TEST_CASE("as delivered, a sheet answers for the other games and the support") {
    Player player({.online = true});
    openSettings(player);
    player.tap("tabGames");
    player.wait(0.5);
    player.tap("row_0.playNG");
    player.waitForText("ONLY A PICTURE");
    player.wait(1);
    player.tap("practiceSheet.btnOnly");
    player.wait(1);
    player.tap("tabSettings");
    player.tap("btnSupport");
    player.waitForText("GARDEN POST");
    player.wait(1);
    player.tap("practiceSheet.btnOnly");
    CHECK(player.outside.opened.empty());

    player.restart();
    player.waitForText("THANK YOU!");
}

TEST_CASE("without a network the makers' pages say so") {
    Player player;
    openSettings(player);
    for (const char* link : {"btnRate", "url1", "url2"}) {
        player.tap(link);
        player.waitFor<NoInternetMediator>();
        player.wait(1);
        player.tap("btnReload");
        player.waitUntilGone<NoInternetMediator>();
    }
    CHECK(player.outside.opened.empty());
}

TEST_CASE("the settings lead to the makers' pages, their other games and the support") {
    Player player({.online = true});
    auto& apps = platform::Services::instance().otherApps;
    // apps is a reference to the slot in Services, so the assignment changes what the game uses.
    // Phone gets its copy of the old pointer first and keeps that service alive.
    apps = std::make_shared<Phone>(apps);
    player.proxy<tarvex::AppProxy>().supportMail = "help@example.org";
    openSettings(player);
    for (const auto& [button, page] :
         {std::pair{"url1", "terms"}, {"url2", "privacy"}, {"btnRate", "community"}}) {
        player.tap(button);
        CHECK(hasOpened(player, page));
    }

    player.tap("tabGames");
    player.wait(0.5);
    player.picture("settings-games");
    // The finger moves up by 290 to bring the lower rows within reach. The page of btnRate, tapped
    // last in the loop above, must still be the latest afterwards: a swipe that counted as a tap
    // on a row would have opened another.
    player.swipe({430, 810}, {430, 520});
    player.wait(1);
    CHECK(hasOpened(player, "community"));
    player.tap("row_3.playNG");
    player.waitUntil([&] { return hasOpened(player, "store/stewcraft"); });

    player.tap("tabSettings");
    const std::size_t openedBefore = player.outside.opened.size();
    // Measured while the button is there, because the second tap goes to the bare point in its
    // middle, when the window may already be closing. Two quick taps must still make one mail,
    // hence openedBefore + 1.
    const platform::Rect support = player.visible("btnSupport")->getBounds(nullptr);
    player.tap("btnSupport");
    player.tap({support.x + support.width / 2, support.y + support.height / 2});
    player.waitUntilGone<SettingsWindowMediator>();
    CHECK(player.outside.opened.size() == openedBefore + 1);
    CHECK(player.outside.opened.back().starts_with("mailto:help@example.org"));
    CHECK(player.outside.opened.back() == doctest::Contains(player.state().deviceId.c_str()));
}

TEST_CASE("the player connects and disconnects in the settings") {
    Player player({.online = true});
    player.outside.agrees = true;
    openSettings(player);
    player.tap("btnConnect");
    CHECK(!CommonProxy::userControlEnable());
    player.waitUntil([] { return FBConnectManager::isFBConnected(); });
    player.play();

    // The gifts for connecting.
    player.wait(2);
    // The number of gift windows is left open: a tap near the left edge closes the one on top,
    // until none is left. The terms in the next test do not yield to the same tap.
    while (!player.windows().empty()) {
        player.tap({4, 600});
        player.wait(2);
    }
    openSettings(player);
    CHECK(player.text("txtVersion") == "Ver.30");
    CHECK(player.text("txtId").ends_with(player.state().fbId));
    player.picture("settings-connected");
    player.tap("btnDisconnect");
    player.waitUntil([] { return !FBConnectManager::isFBConnected(); });
}

TEST_CASE("the terms come before the first level, and only accepting them closes their window") {
    Player player({.level = 0, .language = "ru", .plays = false});
    startUntilTheTerms(player);
    player.wait(2);
    player.picture("settings-consent");
    // This tap must have no effect. That url1 can be tapped next shows that the window is still
    // there.
    player.tap({4, 600});
    player.tap("url1");
    player.waitFor<NoInternetMediator>();
    player.wait(1);
    player.picture("settings-consent-offline");
    player.tap("btnReload");
    player.waitUntilGone<NoInternetMediator>();
    CHECK(player.outside.opened.empty());
    player.tap("btnAccept");
    player.waitUntilGone<InfoWindowMediator>();
    CHECK(player.state().privacyConsentShowed);
    // Without a network, accepting sets the flag but leaves the request id empty. In the last
    // test, where only the service is down, an id is made.
    CHECK(player.state().privacyRequestId.empty());
}

TEST_CASE("who leaves at the terms pays nothing for the level behind them") {
    Player player({.level = 0, .plays = false});
    startUntilTheTerms(player);
    player.restart();
    // A life charged for that level would leave 4.
    CHECK(player.state().lives == 5);
}

TEST_CASE("the terms can be read and accepted in every language") {
    for (const char* language : {"ru", "en", "de", "es", "fr", "it", "pt", "tr"}) {
        Player player({.language = language, .also = withoutConsent, .online = true, .plays = false});
        startUntilTheTerms(player);
        player.tap("url2");
        CHECK(hasOpened(player, "privacy"));
        player.tap("btnAccept");
        CHECK(player.state().privacyConsentShowed);
    }
}

TEST_CASE("the privacy request follows the consent, until the service has taken one") {
    Player player({.also = withoutConsent, .online = true, .plays = false});
    startUntilTheTerms(player);
    CHECK(player.state().privacyRequestId.empty());
    // From here the request finds no service: accepting makes an id, but privacyRequestSent stays
    // false.
    player.outside.setDown(true);
    player.tap("btnAccept");
    player.wait(1);
    const std::string first = player.state().privacyRequestId;
    CHECK(!first.empty());
    CHECK(!player.state().privacyRequestSent);

    player.outside.setDown(false);
    player.restart();
    player.waitUntil([&] { return player.state().privacyRequestSent; });
    // A start that finds the last request unsent makes a new one with a new id. Once one is taken,
    // a further start keeps its id, as the last check shows.
    const std::string second = player.state().privacyRequestId;
    CHECK(second != first);
    CHECK(player.state().attributionValidated);
    player.restart();
    CHECK(player.state().privacyRequestId == second);
}
