/*
 * Drives the windows that tell of a lost connection, a lost session or a saved game that fails,
 * and checks when they appear and how they can be left. A test opens a window directly or brings
 * about its cause, with a prepared server answer or a folder where a file should be. It then taps
 * and waits as a player would, and reads which windows are open. The waits matter: they give a
 * window time to open or close wrongly before its absence or presence is checked.
 */
#include "game/views/windows/connection/connection_windows.h"

#include <doctest/doctest.h>

#include "game/dataBase/map/map_proxy.h"
#include "game/screens.h"
#include "game/views/map/map_screen.h"
#include "game/views/windows/level/lost_windows.h"
#include "support/levels.h"
#include "support/player.h"
#include "tarvex/framework/base_notifications.h"

using namespace game;
using platform::parseJson;
using screens::SessionKey;

namespace {

// The same point serves both kinds of window: a tap here closes the no-internet window once it is
// open, and must leave the session window as it is.
constexpr platform::Point besideThePanel{20, 1100};

}  // namespace

TEST_CASE("the no-internet window is left by its button, or by the night once it is open") {
    Player player;
    screens::openNoInternet();
    player.waitUntil([&] { return player.sees<NoInternetMediator>(); });
    // Short enough that the window is seen but still opening, so the tap that follows must be
    // ignored. The same tap closes it further down.
    player.wait(0.35);
    player.tap(besideThePanel);
    player.wait(1);
    REQUIRE(player.sees<NoInternetMediator>());
    CHECK_FALSE(player.visible("sorrowKessuLose.air_mask"));
    player.picture("no-internet");

    player.tap(besideThePanel);
    player.waitUntilGone<NoInternetMediator>();

    // Opened a second time, because the first was closed by the night and the button has not been
    // tried yet.
    screens::openNoInternet();
    player.tap("btnReload");
    player.waitUntilGone<NoInternetMediator>();
}

TEST_CASE("the session window tells its first reason, and its button is the only way out") {
    enum class Way { startsAnew, closes, ends };
    struct Row {
        std::string_view key, title, mood;
        Way way;
    };
    for (const Row& row : {Row{SessionKey::LOST, "WELCOME BACK", "happy", Way::startsAnew},
                           Row{SessionKey::NO_BANK_SERVICE, "SHOP CLOSED", "sorrow", Way::closes},
                           Row{SessionKey::NEWER_BUILD, "SOMETHING NEW", "happy", Way::ends}}) {
        CAPTURE(row.title);
        Player player;
        screens::openSessionLost(row.key);
        // A second reason comes while the first is pending and must not replace it. The first two
        // rows prove this by their titles; in the third both reasons are the same.
        screens::openSessionLost(SessionKey::NEWER_BUILD);
        player.waitFor<SessionUndefinedMediator>();
        player.tap(besideThePanel);
        player.wait(1);
        CHECK(player.text("txtTitle") == row.title);
        CHECK(player.visible(row.mood));
        player.picture("session-" + std::string(row.key));

        player.tap("btnReload");
        // Checked right after the tap, since a game that ends shows no further window to wait for.
        CHECK(player.application.ending() == (row.way == Way::ends));
        if (row.way == Way::ends) continue;
        player.waitUntilGone<SessionUndefinedMediator>();
        player.wait(3);
        // The play button tells the two remaining ways apart: it can be tapped after a new start,
        // and not after the window has merely closed.
        CHECK(player.canTap("btnPlay") == (row.way == Way::startsAnew));
    }
}

TEST_CASE("no notice costs a level: what ends the game waits for the map, and a closed shop just closes") {
    Player player({.level = 5, .coins = 0, .online = true});
    startLevel(player, "level_5");
    // The answer is laid ready before the connection is reported. Its news of another build must
    // stay untold during the level and comes back at the end of this test.
    player.outside.answerWith("serverTest", parseJson(R"({"build": "31"})"));
    player.facade.send(tarvex::BaseNotifications::CHECK_CONNECTION_RESULT, tarvex::ConnectionResult::EXISTS);
    player.wait(2);
    CHECK(player.windows().empty());

    runOutOfShots(player);
    // Without coins, going on leads to the lots of the shop, where the next server answer makes
    // the purchase fail.
    player.tap("btnGoOn");
    player.outside.answerWith("serverTest", parseJson(R"({"status": false})"));
    player.tap("lot_1.btnBuy");
    player.waitFor<SessionUndefinedMediator>();
    player.picture("shop-closed-in-level");
    player.tap("btnReload");
    player.waitUntilGone<SessionUndefinedMediator>();
    player.wait(1);
    player.picture("after-shop-closed");
    // The whole list is compared, so the shop must be gone too, and the player is back at the
    // choice he had before it. The lives show that the notice has cost nothing.
    CHECK(player.windows() == "OutOfBubblesMediator");
    CHECK(player.state().lives == 5);

    player.tap("btnClose");
    player.waitFor<LevelFailedMediator>();
    player.tap("btnClose");
    // The notice held back since the start of the level comes only now, after the lost level has
    // been closed and the map is there.
    CHECK(player.waitFor<SessionUndefinedMediator>().key() == SessionKey::NEWER_BUILD);
    CHECK(player.sees<MapMediator>());
}

TEST_CASE("a session that is lost in a level is told when the hero has landed on the next") {
    Player player({.level = 5});
    startLevel(player, "level_5");
    screens::openSessionLost();
    winLevel(player);
    player.tap("btnContinue");
    player.waitFor<SessionUndefinedMediator>();
    // Level 6 is already the active one when the window is found, so the notice has not cut the
    // hero's way short.
    CHECK(player.proxy<MapProxy>().activeLevel() == 6);
}

TEST_CASE("who begins anew because his saved game cannot be read is told so") {
    Player player({.level = 5});
    // Both the saved file and its previous copy have to be unreadable, or the game could go on
    // from the one that is left.
    player.expectError("cannot read");
    // Another user's file refuses to be read, but not to the root user, as whom tests may run. A folder does.
    for (const char* version : {"", ".previous"}) {
        const std::string file = Player::stateFile().string() + version;
        std::filesystem::remove(file);
        std::filesystem::create_directory(file);
    }
    player.killAndRestart();
    // The player was at level 5, so level_1 proves that a new game has begun.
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
    // A folder under this name stands in the way of saving, which saveInVain() confirms by the
    // result of saveNow().
    std::filesystem::create_directory(player.stateFile().string() + ".new");
    saveInVain();
    CHECK(player.windows() == "NotSavedMediator");
    player.picture("not-saved");
    player.tap("btnContinue");
    player.waitUntilGone<NotSavedMediator>();
    // Fails just as before, and its three seconds would be enough for a second window to come up.
    saveInVain();
    CHECK(player.windows() == "");
}
