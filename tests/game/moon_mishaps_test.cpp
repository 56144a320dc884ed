/*
 * Interrupts the moon at awkward moments, by leaving, tapping twice, reloading or damaging its
 * content, and checks that the player can still go on. The lock cases start at moon level 5 with
 * waitAtMoonLock, pay with btnBuy and interrupt the advance to moon_6 after a chosen time. Whether
 * input is on is shared through CommonProxy and outlives the screen, so a screen left in the
 * middle of a movement must have turned it on again.
 */
#include <doctest/doctest.h>

#include <optional>

#include "game/dataBase/common/user_control.h"
#include "game/dataBase/moon/moon_proxy.h"
#include "game/game_notifications.h"
#include "game/views/moon/moon_screen.h"
#include "game/views/planet/planet_screen.h"
#include "support/living.h"
#include "support/mishaps.h"
#include "support/moon.h"

using namespace game;
using Names = GameNotifications;

TEST_CASE("leaving the moon in the middle of the advance leaves input on, and the hero where he was going") {
    Player player({.level = 50, .moonLevel = 5, .also = waitAtMoonLock});
    flyToMoon(player);
    player.tap("btnBuy");
    player.wait(3);
    player.facade.send(Names::OPEN_PLANET);
    arriveOn<PlanetMediator>(player);
    CHECK(CommonProxy::userControlEnable());
    // Gives anything the moon left running time to do its harm while the planet is shown.
    player.wait(8);
    flyToMoon(player);
    // An empty list means that the paid lock does not ask again, although the advance was cut
    // short.
    CHECK(player.windows().empty());
    CHECK(player.canTap("moon_6"));
}

TEST_CASE("a double tap pays the lock once") {
    // With no gap the second tap comes at once, and with 0.2 it meets a window that has had time
    // to react. Either way one payment of 20 leaves 80.
    for (const double between : {0.0, 0.2}) {
        Player player({.level = 50, .moonLevel = 5, .also = waitAtMoonLock});
        flyToMoon(player);
        tapTwice(player, "btnBuy", between);
        waitForAdvance(player, "moon_6");
        CHECK(player.state().coins == 80);
        CHECK(player.state().curentOpenMoonLevelAlias == "moon_6");
    }
}

TEST_CASE("who opens the new level as soon as the hero has landed is not asked again") {
    Player player({.level = 50, .moonLevel = 5, .also = waitAtMoonLock});
    flyToMoon(player);
    player.tap("btnBuy");
    // Input first goes off for the advance and then comes back when the hero has landed. The
    // second wait alone would be met at once, before he has set off.
    player.waitUntil([] { return !CommonProxy::userControlEnable(); });
    player.waitUntil(CommonProxy::userControlEnable);
    player.tap(*player.visible("moon_6"));
    waitForAdvance(player, "moon_6");
    player.tap("btnClose");
    player.waitUntil([&] { return player.windows().empty(); });
    // A late question from the lock would appear in this half second.
    player.wait(0.5);
    CHECK(player.windows().empty());
}

TEST_CASE("a double tap on a marker or a crow opens one window, which stays") {
    Player player({.level = 42, .moonLevel = 4});
    flyToMoon(player);
    for (const char* name : {"crows_4", "moon_3"}) {
        CAPTURE(name);
        // Closes the window that is open on arrival, and in the second round the one the crow
        // opened.
        player.tap("btnClose");
        player.waitUntil([&] { return player.windows().empty(); });
        tapTwice(player, name, 0.1);
        player.wait(1.5);
        CHECK_FALSE(player.windows().empty());
        // The names of open windows are separated by spaces, so a list that is not empty and has
        // no space holds exactly one.
        CHECK(player.windows() != doctest::Contains(" "));
    }
}

TEST_CASE("whatever moves on the moon when it is left, input is on and nothing stays behind") {
    Player player({.level = 50, .moonLevel = 6});
    std::optional<test::Living> first;
    // The wait, the clouds, the raven, the bud and the hero. The longest comes first, and fills the caches.
    for (const double seconds : {7.0, 0.5, 2.5, 4.5, 6.0}) {
        CAPTURE(seconds);
        // Puts the hero one level behind the open one, so that each visit has him walk again.
        player.proxy<MoonMediatorProxy>().heroLevelPosition = "moon_5";
        player.facade.send(Names::OPEN_MOON);
        arriveOn<MoonMediator>(player);
        player.wait(seconds);
        // If input were on, nothing would be moving and leaving now would prove nothing.
        REQUIRE_FALSE(CommonProxy::userControlEnable());
        WorldScreen::closeAll();
        CHECK(CommonProxy::userControlEnable());
        player.wait(9);
        CHECK(player.windows().empty());
        // Taken at the end of the first round, so the comparison begins to tell something in the
        // second.
        if (!first) first.emplace();
        CHECK(first->grown() == "");
    }

    // A hint that shows, and land that coasts under a finger.
    player.facade.send(Names::OPEN_MOON);
    arriveOn<MoonMediator>(player);
    player.tap("treasure");
    player.swipe({500, 700}, {200, 800}, 0.1);
    // The finger goes down on the moon and is lifted on the planet, when the screen it touched has
    // already been left.
    player.touch(platform::TouchPhase::began, {325, 800});
    player.facade.send(Names::OPEN_PLANET);
    arriveOn<PlanetMediator>(player);
    player.touch(platform::TouchPhase::ended, {325, 800});
    CHECK_FALSE(player.reads("A treasure"));
    flyToMoon(player);
    CHECK(player.canTap("moon_6"));
}

TEST_CASE("a reload at any moment after the lock is paid keeps the way open") {
    // The moments are spread from just after the payment to late in the advance. At each of them
    // the reload must keep both the payment and the opened level.
    for (const double seconds : {0.1, 3.0, 5.0, 7.5}) {
        CAPTURE(seconds);
        Player player({.level = 50, .moonLevel = 5, .also = waitAtMoonLock});
        flyToMoon(player);
        player.tap("btnBuy");
        player.wait(seconds);
        reloadGame(player);
        flyToMoon(player);
        CHECK(player.windows().empty());
        CHECK(CommonProxy::userControlEnable());
        CHECK(player.canTap("moon_6"));
        CHECK(player.state().coins == 80);
    }
}

TEST_CASE("a moon that lacks something opens without it, and has a way home") {
    // Each case names the damage, a thing that must be missing because of it and a thing that must
    // still show. A null stands where no missing thing is checked.
    const struct {
        Damage damage;
        const char* lost;
        const char* kept;
    } cases[]{
        {{"compositions/moon/moon_episode_1.json", "", "нет маркера"}, "moon_5", "hero"},
        {{"compositions/moon/moon_episode_1.json", "moon_5", "нет маркера"}, "moon_5", "hero"},
        {{"compositions/moon/clouds.json", "", "clouds.json"}, "cloud20", "moon_5"},
        {{"compositions/moon/crows.json", "", "moon/crows"}, "crow_0", "moon_5"},
        {{"settings/moon/moon_episode_1.json", "", "moon_episode_1.json"}, nullptr, "moon_5"},
        {{"settings/moon/common.json", "episodes", "There is no picture of"}, "moon_5", "btnWorld"},
    };
    for (const auto& [damage, lost, kept] : cases) {
        const std::string what = damage.file + (": " + damage.word);
        CAPTURE(what);
        // The damage has to be in place before the player starts. Declared first, the content also
        // outlives the player.
        const DamagedContent content(damage);
        Player player(content.forPlayerAt(50, 5));
        flyToMoon(player);
        // Opening is not enough: the log has to tell what was lacking.
        CHECK(player.logged(damage.logLine));
        if (lost) CHECK_FALSE(player.visible(lost));
        CHECK(player.visible(kept));
        player.tap("btnWorld");
        arriveOn<PlanetMediator>(player);
    }
}
