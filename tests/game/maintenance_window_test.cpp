#include "game/views/windows/maintenance/maintenance_window.h"

#include <doctest/doctest.h>

#include "game/dataBase/maintenance/maintenance.h"
#include "game/screens.h"
#include "support/player.h"

using namespace game;
using platform::Value;

TEST_CASE("the maintenance notice counts down, and comes again until the player has dismissed it") {
    Player player({.lives = 2});  // the lives' own ticker must not hurry it
    const auto announce = [&](int seconds) {
        player.proxy<TehWorksProxy>().updateData(Value::object({{"shutdown_time", seconds}}));
        screens::announceMaintenance();
    };
    announce(0);
    REQUIRE_FALSE(player.facade.view.has<TehWorksMediator>());

    announce(3661);
    player.waitFor<TehWorksMediator>();
    player.waitForText("01:00:58");
    player.picture("maintenance");
    player.wait(10);
    CHECK(player.text("txtDial") == "01:00:48");

    bool comesAgain = false;
    SUBCASE("it runs out") {
        player.sleep(3700);
        comesAgain = true;
    }
    SUBCASE("by its button") { player.tap("btnOk"); }
    SUBCASE("by the night") { player.tap({20, 1100}); }
    player.waitUntilGone<TehWorksMediator>();
    CHECK(player.proxy<TehWorksProxy>().tehWorksTime() == (comesAgain ? 3661 : 0));
    screens::announceMaintenance();
    CHECK(player.facade.view.has<TehWorksMediator>() == comesAgain);
}
