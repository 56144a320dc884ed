#include "game/views/windows/connection/connection_windows.h"

#include <doctest/doctest.h>

#include "game/screens.h"
#include "support/player.h"

using namespace game;
using screens::SessionKey;

namespace {

constexpr platform::Point besideThePanel{20, 1100};

}  // namespace

TEST_CASE("the no-internet window is left by its button, or by the night once it is open") {
    Player player;
    screens::openNoInternet();
    player.waitUntil([&] { return player.sees<NoInternetMediator>(); });
    player.wait(0.35);
    player.tap(besideThePanel);
    player.wait(1);
    REQUIRE(player.sees<NoInternetMediator>());
    CHECK_FALSE(player.visible("sorrowKessuLose.air_mask"));
    player.picture("no-internet");

    player.tap(besideThePanel);
    player.waitUntilGone<NoInternetMediator>();

    screens::openNoInternet();
    player.tap("btnReload");
    player.waitUntilGone<NoInternetMediator>();
}

TEST_CASE("the session window tells its first reason, and its button is the only way out") {
    struct Row {
        std::string_view key, title, mood;
        bool ends;
    };
    for (const Row& row : {Row{SessionKey::LOST, "WELCOME BACK", "happy", false},
                           Row{SessionKey::NO_BANK_SERVICE, "SHOP CLOSED", "sorrow", false},
                           Row{SessionKey::NEWER_BUILD, "SOMETHING NEW", "happy", true}}) {
        CAPTURE(row.title);
        Player player;
        screens::openSessionLost(row.key);
        screens::openSessionLost(SessionKey::NEWER_BUILD);
        player.waitFor<SessionUndefinedMediator>();
        player.tap(besideThePanel);
        player.wait(1);
        CHECK(player.text("txtTitle") == row.title);
        CHECK(player.visible(row.mood));
        player.picture("session-" + std::string(row.key));

        player.tap("btnReload");
        CHECK(player.application.ending() == row.ends);
        if (row.ends) continue;
        player.waitUntilGone<SessionUndefinedMediator>();
        player.waitUntil([&] { return player.canTap("btnPlay"); });
    }
}

TEST_CASE("who begins anew because his saved game cannot be read is told so") {
    Player player({.level = 5});
    player.expectError("cannot read");
    // Another user's file refuses to be read, but not to the root user, as whom tests may run. A folder does.
    for (const char* version : {"", ".previous"}) {
        const std::string file = Player::stateFile().string() + version;
        std::filesystem::remove(file);
        std::filesystem::create_directory(file);
    }
    player.killAndRestart();
    CHECK(player.state().curentOpenLevelAlias == "level_1");
    player.waitForText("Your saved game cannot be read.");
    player.tap("btnContinue");
    player.waitUntilGone<NotSavedMediator>();
}

TEST_CASE("a state that cannot be saved is told once, on the map") {
    Player player({.level = 5});
    for (const char* error : {"cannot write", "could not be saved"}) player.expectError(error);
    const auto saveInVain = [&] {
        CHECK_FALSE(player.state().saveNow());
        player.wait(3);
    };
    std::filesystem::create_directory(player.stateFile().string() + ".new");
    saveInVain();
    CHECK(player.windows() == "NotSavedMediator");
    player.picture("not-saved");
    player.tap("btnContinue");
    player.waitUntilGone<NotSavedMediator>();
    saveInVain();
    CHECK(player.windows() == "");
}
