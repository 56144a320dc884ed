/*
 * Plays the planet screen, from which lands lead to the maps, by taps, swipes and changes of data.
 * PlanetProxy remembers the continent to show and which lands have been woken, and CommonProxy
 * tells whether the player's input is on. New progress comes in through unlock; the planet then
 * wakes the land in a motion during which input is off. The cases break into these motions at
 * various moments and check that input returns and each land ends in the right state.
 */
#include <doctest/doctest.h>

#include "game/dataBase/gates/episodes.h"
#include "game/dataBase/planet/planet_proxy.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/update_data_vo.h"
#include "game/game_notifications.h"
#include "game/views/lobby/travel_buttons.h"
#include "game/views/map/map_screen.h"
#include "game/views/planet/continent.h"
#include "game/views/planet/planet_screen.h"
#include "game/views/splash_screen.h"
#include "game/views/windows/gates/gate_window.h"
#include "game/views/windows/shop/shop_window.h"
#include "support/locks.h"
#include "support/player.h"
#include "tarvex/framework/render/render.h"

using namespace game;
using platform::Value;
using Names = GameNotifications;

namespace {

// Hands over progress in the nested form of a saved state, with nothing but the level in it. Level
// 41 is the first of episode 4, so "level_41" is what opens that land.
void unlock(const std::string& level) {
    Value state;
    state.edit("progress").edit("world_progress").set("levelAlias", level);
    transferData(state);
}

// The screen may exist while the splash still covers it, so both are awaited, in this order, and
// then half a second for things to settle.
template <class Screen>
void arriveOn(Player& player) {
    player.waitFor<Screen>();
    player.waitUntilGone<SplashScreenMediator>();
    player.wait(0.5);
}

/// In one step of the finger.
void flick(Player& player, double by) { player.swipe({325, 1000}, {325 + by, 1000}, 0); }

}  // namespace

TEST_CASE("from the third episode on the game starts on the planet, whose places lead to the maps and back") {
    // Level 30 lies in the third episode: land 3 is open, and land 4 is still covered by b4 and
    // cannot be tapped. btnWorld leads back here from a map, so the planet itself does not show
    // it.
    Player player({.level = 30});
    arriveOn<PlanetMediator>(player);
    player.picture("planet-halfway");
    CHECK(player.text("numbersLvls_3") == "Lily Pond");
    CHECK(player.visible("activLoc3"));
    CHECK(player.visible("b4"));
    CHECK_FALSE(player.canTap("episode_4"));
    CHECK_FALSE(player.visible("btnWorld"));

    player.tap("btnMoon");
    player.wait(0.3);
    player.picture("planet-moon-locked");
    CHECK(player.reads("The moon opens after level 40"));

    player.tap("btnNext");
    player.wait(1.5);
    player.picture("planet-meadow");
    player.tap("episode_2");
    arriveOn<MapMediator>(player);
    // Level 12 belongs to episode 2, so its launcher proves that the tapped land opened its own
    // map.
    CHECK(player.visible("launcher_12"));
    CHECK_FALSE(player.visible("btnMoon"));
    for (const char* kit : {"kits/planets/meadow.kit", "kits/planets/lagoon.kit", "kits/planets/space.kit"})
        CHECK_FALSE(tarvex::Render::isGroupActive(kit));

    player.tap("btnWorld");
    arriveOn<PlanetMediator>(player);
    CHECK(player.visible("meadow"));
}

TEST_CASE("a swipe turns the carousel once, and the next counts only after a pause") {
    Player player({.level = 30});
    arriveOn<PlanetMediator>(player);
    // Slightly too short to count: 10.9 leaves the lagoon in place, while the 12 below turns the
    // carousel.
    flick(player, -10.9);
    player.wait(1.5);
    CHECK(player.visible("lagoon"));

    flick(player, -12);
    player.waitUntil([&] { return player.visible("meadow"); });
    player.picture("planet-spin");
    // Caught in mid-turn: the meadow comes in from the right and has not yet reached its resting
    // place at x = 325.
    CHECK(player.visible("meadow")->x() > 325);
    // This flick and the one back fall into the running turn and its pause, and neither may count.
    // The meadow therefore ends exactly at rest.
    flick(player, -12);
    player.waitUntil([&] { return player.proxy<PlanetProxy>().targetContinent == "meadow"; });
    flick(player, 12);
    player.wait(1.5);
    CHECK_FALSE(player.visible("lagoon"));
    CHECK(player.visible("meadow")->position() == platform::Point{325, 578});

    player.facade.send(Names::NAVIGATION, LobbyNavigation::GO_TO_PREVIOUS_CONTINENT);
    player.wait(1.5);
    CHECK(player.visible("lagoon"));

    // Across a place, the finger turns the carousel and opens nothing.
    player.swipe({300, 500}, {100, 500}, 0.1);
    player.wait(1.5);
    CHECK(player.sees<PlanetMediator>());
    CHECK(player.visible("meadow"));
    // A slow one turns it no further.
    player.swipe({100, 500}, {300, 500}, 3);
    player.wait(1.5);
    CHECK(player.sees<PlanetMediator>());
    CHECK(player.visible("lagoon"));
}

TEST_CASE("a land that is reached wakes up once, when no window is open, however often the data change") {
    Player player({.level = 40});
    player.tap("btnAddMoney");
    player.waitFor<ShopMediator>();
    // The shop is open, so the land has to wait: three seconds later b4 is still there and input
    // is on.
    unlock("level_41");
    player.wait(3);
    CHECK(CommonProxy::userControlEnable());
    CHECK(player.visible("b4"));

    player.tap("btnClose");
    player.waitUntilGone<ShopMediator>();
    for (int i = 0; i < 10; ++i) {
        // Input and the mark must change together: off while the land is waking, on once it counts
        // as shown. Ten rounds of 0.52 seconds cover the whole motion, and the update in each
        // round must not start it again.
        CHECK(CommonProxy::userControlEnable() == player.proxy<PlanetProxy>().isShown("episode_4"));
        player.facade.send(Names::DATA_UPDATED);
        player.wait(0.52);
        if (i == 9) player.picture("planet-waking");
    }
    CHECK(CommonProxy::userControlEnable());
    CHECK_FALSE(player.visible("b4"));
    CHECK(player.visible("activLoc4"));
    player.tap("episode_4");
    arriveOn<MapMediator>(player);
    CHECK(player.visible("launcher_41"));
}

TEST_CASE("leaving the planet in the middle of a motion leaves input on and nothing behind") {
    // 0.3 seconds falls into a turn of the carousel; 2.5 and 3.5 fall into the waking of land 4.
    for (const double seconds : {0.3, 2.5, 3.5}) {
        CAPTURE(seconds);
        Player player({.level = 40});
        arriveOn<PlanetMediator>(player);
        if (seconds < 1) {
            player.tap("btnNext");
        } else {
            unlock("level_41");
        }
        player.wait(seconds);
        player.facade.send(Names::OPEN_MAP);
        arriveOn<MapMediator>(player);
        player.waitUntil(CommonProxy::userControlEnable, 10);
        // Gives leftovers of the motion time to act, had any survived. The land whose waking was
        // cut short must not be marked as shown.
        player.wait(3);
        CHECK_FALSE(player.visible("planet"));
        CHECK_FALSE(player.proxy<PlanetProxy>().isShown("episode_4"));
    }
}

TEST_CASE("behind a closed gate the land wakes up, the gate shuts before it, and opens again") {
    // waitAtGate prepares a save in which the way to the fourth episode is barred, so reaching the
    // land and passing its gate are two separate steps.
    Player player({.level = 40, .language = "de", .also = waitAtGate});
    player.waitUntil([&] { return player.proxy<PlanetProxy>().isShown("episode_4"); });
    player.waitFor<Puzzle2Mediator>();
    player.tap("btnClose");
    player.wait(2);
    player.picture("planet-gate");
    CHECK(player.visible("puzzle_4.lock"));
    CHECK(player.visible("activLoc4"));
    CHECK(player.visible("btnMoon.go"));
    player.tap("episode_4");
    player.waitFor<Puzzle2Mediator>();
    // The tap brings up the gate's window in place of the map.
    CHECK_FALSE(player.facade.view.has<MapMediator>());
    player.tap("btnClose");
    player.waitUntilGone<Puzzle2Mediator>();

    // The gate is cleared before the data arrive, so the update finds it open and answers with the
    // other window, Puzzle3Mediator. The gate lifts after that is closed.
    player.state().clearGate();
    unlock("level_41");
    player.waitFor<Puzzle3Mediator>();
    player.tap("btnClose");
    player.waitUntilGone<Puzzle3Mediator>();
    player.wait(0.8);
    player.picture("planet-gate-opens");
    player.wait(2);
    CHECK_FALSE(player.visible("puzzle_4.gate"));
    player.tap("episode_4");
    arriveOn<MapMediator>(player);
}

TEST_CASE("a gate that is opened while it is still falling does not stay") {
    Player player({.level = 40, .also = waitAtGate});
    // As soon as the gate is visible it is still on its way down, and the unlocking must overtake
    // that motion.
    player.waitUntil([&] { return player.visible("puzzle_4.gate"); });
    player.state().clearGate();
    player.proxy<EpisodesProxy>().setUnlock();
    unlock("level_41");
    player.wait(3);
    CHECK_FALSE(player.visible("puzzle_4.gate"));
    CHECK(player.windows().empty());
}

TEST_CASE("the name of a land opens its map like the land itself") {
    Player player({.level = 45});
    for (const int number : {4, 3, 2, 1}) {
        CAPTURE(number);
        // Lands 4 and 3 share the first continent, 2 and 1 the next. One turn is enough, because
        // the planet comes back from the map of land 2 with the same continent.
        if (number == 2) player.tap("btnNext");
        player.wait(1.5);
        const platform::Point plate =
            player.visible("numbersLvls_" + std::to_string(number))->localToGlobal({});
        // The plate's origin is its corner, so the tap is moved inwards to land on the name.
        player.tap(plate + platform::Point{70, 16});
        arriveOn<MapMediator>(player);
        CHECK(player.proxy<ProgressProxy>().world().targetEpisode == "episode_" + std::to_string(number));
        player.tap("btnWorld");
        arriveOn<PlanetMediator>(player);
    }
}

TEST_CASE("a continent that the settings do not know gives way to the first") {
    Player player({.level = 12});
    // The name is set by hand before the planet opens; an unknown one must lead to the meadow and
    // not to an empty screen.
    player.proxy<PlanetProxy>().targetContinent = "atlantis";
    player.facade.send(Names::OPEN_PLANET);
    arriveOn<PlanetMediator>(player);
    player.picture("planet-early");
    CHECK(player.visible("meadow.activLoc2"));
}

TEST_CASE("a continent that lacks its places says so, and does not keep the player's input") {
    Player player({.level = 40});
    // Removes the real planet first, so that it cannot wake the land before the bare one below
    // gets to it.
    player.facade.view.del<PlanetMediator>();
    unlock("level_41");
    // The composition is empty, so the manager finds none of the places it looks for. It must log
    // the missing name, still mark the land as shown, and turn input on again.
    const auto bare = platform::make<PlanetManager>(*platform::make<tarvex::Composition2D>(), "lagoon");
    bare->updateContent();
    player.wait(3);
    CHECK(player.logged("numbersLvls_4"));
    CHECK(player.proxy<PlanetProxy>().isShown("episode_4"));
    CHECK(CommonProxy::userControlEnable());
}
