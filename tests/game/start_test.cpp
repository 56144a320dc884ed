/*
 * Starts the whole game and then reloads, damages, backgrounds and resizes it, to check what
 * survives. Some cases use a Player with the game's own content; those on Fixture run the game on
 * an application without a window, over a handful of files in a temporary folder. The facade, the
 * content folders and the memory of having started belong to the whole process. Each Fixture
 * therefore sets the folders before a game is made and clears the rest when it goes, and a case
 * that starts several times has to clear up between starts itself.
 */
#include <doctest/doctest.h>

#include <array>
#include <filesystem>
#include <fstream>

#include "game/controller/session.h"
#include "game/dataBase/common/common_configs.h"
#include "game/dataBase/common/user_control.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/shutdown/shutdown_timer_proxy.h"
#include "game/views/preloader.h"
#include "game/zovedu_reduzu.h"
#include "platform/app/application.h"
#include "platform/app/background.h"
#include "platform/app/files.h"
#include "platform/facade/facade.h"
#include "support/living.h"
#include "support/player.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/framework/controller/startup_commands.h"
#include "tarvex/framework/data/localTemp/local_data_proxy.h"
#include "tarvex/framework/data/texts/localization_proxy.h"
#include "tarvex/framework/render/render_notifications.h"
#include "tarvex/framework/sample.h"

using namespace game;
using platform::Value;

namespace {

/// The whole game without a window, on content of a few small files.
struct Fixture {
    // Clears the folder first, in case an earlier run was cut off and left files under the same
    // process id. The game is not made here, so that a case can still change files before start().
    Fixture() {
        std::filesystem::remove_all(folder);
        std::filesystem::create_directories(folder / "content/localization");
        platform::Files::setContentFolder(folder / "content");
        platform::Files::setPrivateFolder(folder / "player");
        // The files form a chain: the configuration names the referrer, the referrer lists the
        // text files of each language, and those hold the texts.
        write("config.json", R"({"appName": "Birds", "values": {"api": "MOB", "host": "http://localhost/"},
                                 "configs": {"localization": "localization/referrer.json"}})");
        write("localization/referrer.json", R"({"en": ["localization/en.json"]})");
        write("localization/en.json", R"({"start": {"button_play": "Play"}})");
    }
    ~Fixture() {
        // The facade is emptied while the application and the game still exist, since members are
        // destroyed only after this body.
        facade.reset();
        tarvex::Sample::forgetStart();
        std::filesystem::remove_all(folder);
    }

    void write(const std::string& name, std::string_view text) {
        // Replaces the whole file. The temporary stream closes at the end of the statement, so the
        // text is written out before the game can read it.
        std::ofstream(folder / "content" / name) << text;
    }

    void start() {
        game = platform::make<ZoveduReduzu>(platform::Ref(&application.stage()));
        settle();
    }
    void settle() {
        // A fixed number of steps and no condition to wait for, so it also ends when a start goes
        // wrong. Background work is finished after each step, so its results are there for the
        // next one.
        for (int i = 0; i < 120; ++i) {
            application.step();
            platform::Background::finish();
        }
    }
    platform::Facade& facade = platform::Facade::instance();
    // The process id keeps test runs that go on side by side out of each other's folder.
    std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("start_test" + std::to_string(getpid()));
    platform::Application application{platform::Application::Window::none};
    // Declared after the application and so destroyed before it, because the game was made with
    // the application's stage.
    platform::Ref<ZoveduReduzu> game;
};

class FailingProxy final : public platform::Proxy {
    void onRegister() override { throw platform::ThrowError("no settings"); }
};

}  // namespace

TEST_CASE("a reload makes the data anew, keeps the settings, and leaves nothing behind") {
    // The player doesn't press Play by himself, so that the listener below is in place before the
    // first session starts.
    Player player({.plays = false});
    platform::Facade& facade = player.facade;
    const auto settle = [&player] {
        player.play();
        player.wait(15);
    };
    int sessions = 0;
    const auto count = platform::Callback<const platform::Notification&>::unowned([&] { ++sessions; });
    facade.addListener(EventNotifications::SESSION_START, count);
    settle();
    CHECK(sessions == 1);
    CHECK(facade.model.get<tarvex::LocalizationProxy>()->getText("button_play") == "PLAY");
    OfflineProxy::get().coins = 7;
    const auto* configs = facade.model.get<CommonConfigsProxy>();
    // Held by a Ref, so the old proxy stays alive and a new one can't get the same address. With a
    // plain pointer the comparison below could mistake a new proxy for the old.
    const platform::Ref<CommonProxy> common = facade.model.get<CommonProxy>();

    facade.send(GameNotifications::RELOAD_GAME);
    settle();
    // Counted after one reload and not after the first start, so that what is made only once
    // doesn't pass for growth. The second reload should then end with as much alive as the first.
    const test::Living before;
    facade.send(GameNotifications::RELOAD_GAME);
    settle();
    // One start and two reloads.
    CHECK(sessions == 3);
    CHECK(facade.model.get<CommonConfigsProxy>() == configs);
    CHECK(facade.model.get<CommonProxy>() != common.get());
    CHECK(facade.model.get<tarvex::LocalDataProxy>()->getFileData("coins").asInt() == 7);
    CHECK(before.grown() == "");
}

TEST_CASE("after a login that has failed the start screen offers Play again") {
    Player player({.plays = false});
    player.expectError("The login has failed");
    player.wait(5);
    // Without this command the login that Play sets off can't be carried out.
    player.facade.control.del<AuthMobileCommand>();
    player.tap("btnPlay");
    // The button has to vanish before the wait for it to return. Otherwise the next line would be
    // content with the button that was just tapped.
    player.waitUntil([&] { return !player.visible("btnPlay"); });
    player.waitUntil([&] { return player.canTap("btnPlay"); });
    player.play();
    CHECK(player.logged("The login has failed"));
}

TEST_CASE_FIXTURE(Fixture, "a proxy that fails at the start does not stop it") {
    // Not start(), because the failing proxy has to get into the list after the game is made and
    // before its first step.
    game = platform::make<ZoveduReduzu>(platform::Ref(&application.stage()));
    auto& proxies = tarvex::StartupBaseCommand::gameProxies;
    // Put at the very front, so the proxies expected below come after the failure.
    proxies.insert(proxies.begin(), &platform::classOf<FailingProxy>());
    // Makes sure that the proxies are not registered yet; otherwise the insertion would come too
    // late to prove anything.
    REQUIRE_FALSE(facade.model.has<OfflineProxy>());
    settle();
    CHECK(facade.model.has<CommonProxy>());
}

TEST_CASE_FIXTURE(Fixture, "the first start speaks the language of the device, later ones the player's own") {
    write("localization/referrer.json",
          R"({"en": ["localization/en.json"], "de": ["localization/de.json"]})");
    write("localization/de.json", R"({"start": {"button_play": "Spielen"}})");
    const auto text = [this] {
        return facade.model.get<tarvex::LocalizationProxy>()->getText("button_play");
    };
    // Has to be set before the start. It stays German through the reload, so "Play" at the end can
    // only come from the player's own choice.
    setenv("LANG", "de_DE.UTF-8", 1);
    start();
    CHECK(text() == "Spielen");
    facade.model.get<tarvex::LocalizationProxy>()->setLanguage("en");
    facade.send(GameNotifications::RELOAD_GAME);
    settle();
    CHECK(text() == "Play");
    unsetenv("LANG");
}

TEST_CASE_FIXTURE(Fixture, "the game starts with what is left of its files") {
    for (const char* damaged : {"config.json", "localization/referrer.json", "localization/en.json"}) {
        CAPTURE(damaged);
        // Damaged files are not mended between rounds, so the damage adds up: the first start has
        // one broken file, the third has three.
        write(damaged, "{ damaged");
        start();
        CHECK(facade.model.has<CommonProxy>());
        // The same clearing as in the destructor, so that the next round is a first start again
        // and not a reload.
        facade.reset();
        tarvex::Sample::forgetStart();
    }
}

TEST_CASE_FIXTURE(Fixture, "the game ends after a long stay in the background") {
    start();
    auto& timer = *facade.model.get<ShutdownTimerProxy>();
    // Three seconds away end the game. Two seconds away and back must not count towards the next
    // absence, or 2 + 2 would end it too early.
    timer.TOTAL_COUNT = 3;
    const auto seconds = [](int count) {
        // Ten steps of 100 ms make a second. Only the timers move; the application itself takes no
        // step.
        for (int i = 0; i < count * 10; ++i) platform::Timers::advance(100, true);
    };
    facade.send(tarvex::BaseNotifications::APP_DEACTIVATED);
    seconds(2);
    facade.send(tarvex::BaseNotifications::APP_ACTIVATED);
    seconds(2);
    CHECK_FALSE(application.ending());
    facade.send(tarvex::BaseNotifications::APP_DEACTIVATED);
    // Told twice that it is in the background, the game must still count once: at double speed,
    // two seconds would count as four and pass the limit of three.
    facade.send(tarvex::BaseNotifications::APP_DEACTIVATED);
    seconds(2);
    CHECK_FALSE(application.ending());
    seconds(1);
    CHECK(application.ending());
}

TEST_CASE("the stage stands or lies as its window does") {
    Player player({.plays = false});
    player.wait(1);
    // Window width, window height and the stage width expected. The stage is 1156 wide when the
    // window is at least as wide as it is high, so the square of 800 lies too, and 650 when it is
    // higher.
    for (const auto& [width, height, stageWidth] :
         {std::array{1920, 1080, 1156}, {1080, 1920, 650}, {800, 800, 1156}}) {
        player.facade.send(tarvex::RenderNotifications::VIEW_PORT_RESIZED,
                           Value::object({{"width", width}, {"height", height}}));
        CHECK(platform::Renderer::current()->viewport().width == width);
        CHECK(platform::Renderer::current()->stageWidth() == stageWidth);
    }
}
