/*
 * Checks the maintenance notice from the server's announcement to its end. The remaining seconds
 * reach the proxy first, time passes without a window, and only then does announceMaintenance open
 * one. Each subcase reruns this from the start and ends it another way, after which a further
 * announcement must open nothing.
 */
#include "game/views/windows/maintenance/maintenance_window.h"

#include <doctest/doctest.h>

#include "game/dataBase/maintenance/maintenance.h"
#include "game/screens.h"
#include "support/player.h"

using namespace game;
using platform::Value;

TEST_CASE("the maintenance notice counts down, also unseen, and comes no more when it is over or read") {
    Player player({.lives = 2});  // the lives' own ticker must not hurry it
    screens::announceMaintenance();
    REQUIRE_FALSE(player.facade.view.has<TehWorksMediator>());

    player.proxy<TehWorksProxy>().updateData(Value::object({{"shutdown_time", 4261}}));
    // 4261 less these 600 leaves 3661 seconds, or 01:01:01, so the text 01:00:58 comes about three
    // seconds later.
    player.idle(600);  // in a level
    screens::announceMaintenance();
    player.waitFor<TehWorksMediator>();
    player.waitForText("01:00:58");
    player.picture("maintenance");
    player.wait(10);
    CHECK(player.text("txtDial") == "01:00:48");

    // About 3648 seconds are left here, so 3700 outlast the countdown.
    SUBCASE("it runs out") { player.sleep(3700); }
    SUBCASE("by its button") { player.tap("btnOk"); }
    SUBCASE("by the night") { player.tap({20, 1100}); }
    player.waitUntilGone<TehWorksMediator>();
    screens::announceMaintenance();
    CHECK_FALSE(player.facade.view.has<TehWorksMediator>());
}
