// The map and the planet when things go wrong: content that lacks something, a network that is silent, and a
// player who leaves in the middle of a motion.

#include <doctest/doctest.h>

#include <optional>

#include "game/dataBase/map/map_proxy.h"
#include "game/dataBase/planet/planet_proxy.h"
#include "game/dataBase/update_data_vo.h"
#include "game/game_notifications.h"
#include "game/views/content_names.h"
#include "game/views/full_screen.h"
#include "game/views/map/map_screen.h"
#include "game/views/planet/planet_screen.h"
#include "game/views/splash_screen.h"
#include "support/living.h"
#include "support/mishaps.h"
#include "tarvex/framework/render/render.h"

using namespace game;
using Names = GameNotifications;

namespace {

// Hands the game new progress in the nested form progress, world_progress, levelAlias. No screen
// is opened here; callers do that afterwards or let the open one react.
void unlock(int level) {
    platform::Value state;
    state.edit("progress").edit("world_progress").set("levelAlias", levelAlias(level));
    transferData(state);
}

void switchTo(Player& player, std::string_view screen) {
    player.facade.send(screen);
    // Moments that callers count from here begin when the splash screen has gone, not when the
    // screen was asked for.
    player.waitUntilGone<SplashScreenMediator>();
}

/// Cuts the screen off so many seconds after `begin`, each time anew. No cut may leave more living
/// objects than the first, which has filled the caches.
void cutShort(Player& player, std::initializer_list<double> moments, const std::function<void()>& begin) {
    // Taken after the first cut, not before it. Callers put their longest moment first, so that
    // this round gets furthest and loads the most; a short one there would make later rounds look
    // like leaks.
    std::optional<test::Living> first;
    for (const double seconds : moments) {
        CAPTURE(seconds);
        begin();
        player.wait(seconds);
        // The checks that follow run without a step in between: closing itself has to give input
        // back, stop the map and release the textures.
        WorldScreen::closeAll();
        CHECK(CommonProxy::userControlEnable());
        CHECK(!player.proxy<MapProxy>().mapMoving);
        CHECK(!tarvex::Render::isUnionExists(Unions::MAP_TEXTURES_UNION));
        CHECK(!tarvex::Render::isUnionExists(Unions::PLANETS_COMMON_LAYER));
        // Longer than any moment the callers pass, the longest being 9, so that a timer left over
        // from the cut motion has time to fire and to open a window it should not.
        player.wait(11);
        CHECK(player.windows().empty());
        if (!first) first.emplace();
        // In the first round the count is compared with itself; from the second round on, this
        // finds objects that each cut leaves behind.
        CHECK(first->grown() == "");
    }
}

}  // namespace

TEST_CASE("a map that lacks something says so, and the hero goes on all the same") {
    const Damage damages[] = {
        {"compositions/map/episode_1.json", "\"chest\"", "has no chest"},
        {"compositions/map/episode_1.json", "\"tucan\"", "has no tucan"},
        {"compositions/map/episode_1.json", "\"launcher_4\"", "has no marker for level 4"},
        {"compositions/map/launcher.json", "\"splash\"", "splash"},
        {"compositions/map/chest.json", "\"mcChest\"", "mcChest"},
        {"compositions/map/toucan.json", "", "toucan.json"},
        {"compositions/map/hero.json", "", "has to do without"},
        {"compositions/map/raven.json", "", "has to do without"},
        {"hbr/kits/episode_1.hbr", "", "has no land"},
        {"hbr/kits/top_level.hbr", "", "top_level"},
        {"settings/map/episode_1.json", "\"duration\"", "cloud1"},
    };
    for (const Damage& damage : damages) {
        INFO(std::string(damage.file), " ", damage.word);
        // Declared before the player, so that the damaged content is there until he is gone.
        const DamagedContent content(damage);
        Player player(content.forPlayerAt(2));
        CHECK(player.canTap("launcher_2"));
        // The player stands at level 2. Unlocking level 3 before the map is opened again gives the
        // hero a way to go.
        unlock(3);
        switchTo(player, Names::OPEN_MAP);
        // Input is locked while the hero moves. If a missing piece broke off the motion, the lock
        // would stay and this wait would run out.
        player.waitUntil(CommonProxy::userControlEnable, 6);
        CHECK(player.proxy<MapProxy>().activeLevel() == 3);
        CHECK(player.logged(damage.logLine));
    }
}

TEST_CASE("a continent that lacks something says so, and the carousel turns all the same") {
    const Damage damages[] = {
        {"compositions/planets/lagoon/planet.json", "\"b4\"", "b4"},
        {"compositions/planets/lagoon/planet.json", "\"episode_4\"", "episode_4"},
        {"compositions/planets/lagoon/planet.json", "\"clouds\"", "clouds"},
        {"compositions/planets/lagoon/planet.json", "", "has to do without"},
        {"compositions/planets/hero.json", "", "hero.json"},
        {"hbr/kits/planets/lagoon.hbr", "", "lagoon"},
        {"hbr/kits/planets/space.hbr", "", "without its sky"},
    };
    for (const Damage& damage : damages) {
        INFO(std::string(damage.file), " ", damage.word);
        const DamagedContent content(damage);
        Player player(content.forPlayerAt(40));
        unlock(41);
        // Gives the land time to wake up. The same 4.2 seconds are the longest moment in the test
        // that cuts this motion short.
        player.wait(4.2);
        CHECK(player.proxy<PlanetProxy>().isShown("episode_4"));
        CHECK(player.logged(damage.logLine));
        // A swipe of 200 to the left turns the carousel, and the tap then proves that another land
        // can still be entered.
        player.swipe({300, 500}, {100, 500}, 0.1);
        player.tap("episode_2");
        player.waitFor<MapMediator>();
    }
}

TEST_CASE("no screen waits more than two seconds for a server that has fallen silent") {
    Player player({.level = 45, .connected = true});
    for (const char* request : {"leaderBoard", "moonLeaderBoard"})
        player.outside.fault(request, "silence", 9);
    // The map comes first and again last, so that the final check finds its markers.
    for (const std::string_view screen :
         {Names::OPEN_MAP, Names::OPEN_PLANET, Names::OPEN_MOON, Names::OPEN_MAP}) {
        INFO(std::string(screen));
        player.facade.send(screen);
        // The two seconds that are allowed, and a little more for the splash screen to go.
        player.wait(2.4);
        CHECK(!player.facade.view.has<SplashScreenMediator>());
    }
    // Without a request that really went out, the silence would have been put to no test.
    CHECK(!player.outside.received("leaderBoard").empty());
    CHECK(player.canTap("launcher_45"));
}

TEST_CASE("a map that is left in the middle of any motion gives input back and leaves nothing behind") {
    Player player({.level = 22});
    SUBCASE("the advance, with feathers in the air and a chick on its way home") {
        unlock(23);
        cutShort(player, {5.4, 0.5, 1.2, 2.5, 3.55, 4.5}, [&] {
            // The feathers have to be ordered before the map opens, since the map takes up the
            // order as it appears. Each round orders them again, because the one before has used
            // them up.
            player.proxy<MapProxy>().initFeathersReceiveTween("level_21", 0, 3);
            switchTo(player, Names::OPEN_MAP);
            // These three make sure that the motion is under way: input is locked, the hero cheers
            // and the order of feathers has been taken. Otherwise the cuts would fall into a map
            // at rest.
            REQUIRE(!CommonProxy::userControlEnable());
            REQUIRE(player.visible("hero.cheer"));
            REQUIRE(!player.proxy<MapProxy>().featherTweenInfo().requestIsActual);
        });
        // Level 23 is unlocked, but an advance that is cut short does not move the active level.
        // That is why each round can play it from the start.
        CHECK(player.proxy<MapProxy>().activeLevel() == 22);
    }
    SUBCASE("small talk, a repair, and the bonus level as it opens") {
        cutShort(player, {9, 0.4, 1.3, 2.2, 6, 7.5}, [&] {
            switchTo(player, Names::OPEN_MAP);
            // Sent only when the map stands, so that there is a screen to show the repair.
            player.facade.send(Names::META_QUEST_RESTORE_EFFECT, "meta_8");
        });
    }
}

TEST_CASE("a planet that is left in the middle of any motion gives input back and leaves nothing behind") {
    SUBCASE("a turn of the carousel") {
        Player player({.level = 40});
        cutShort(player, {1.2, 0.05, 0.5}, [&] {
            // Set in each round, because the turn leads away from this continent.
            player.proxy<PlanetProxy>().targetContinent = "lagoon";
            switchTo(player, Names::OPEN_PLANET);
            player.facade.view.get<PlanetMediator>()->goToNext();
        });
    }
    SUBCASE("a land that wakes up, and the gate that falls before it") {
        Player player({.level = 40, .also = [](LocalState& state) {
                           state.setLevelScore("level_40", 100'000);
                           state.lockedEpisodeAlias = "episode_3";
                           state.unlockEpisodeTimeCont = 4 * 3600;
                       }});
        cutShort(player, {4.2, 1, 2.3, 3.2}, [&] {
            // Marks the land as not yet shown. Without this only the first round would see it wake
            // up, and the later cuts would meet a planet at rest.
            player.proxy<PlanetProxy>().episodes["episode_4"] = false;
            switchTo(player, Names::OPEN_PLANET);
            REQUIRE(!CommonProxy::userControlEnable());
        });
    }
}

TEST_CASE("the backdrop fills the bars round the stage for as long as it is registered") {
    Player player;
    const platform::NativeStage& stage = player.application.stage();
    player.facade.view.reg<FullScreenMediator>();
    // Removed before a single step has run, so the picture can arrive only afterwards, in the
    // second of waiting below.
    SUBCASE("a picture that comes too late is not shown") { player.facade.view.del<FullScreenMediator>(); }
    SUBCASE("a reload takes it away") {
        // The backdrop has to be there first, or its absence at the end would prove nothing.
        player.waitUntil([&] { return !stage.backdrop().empty(); });
        player.facade.send(Names::RELOAD_GAME);
        player.play();
    }
    // Both subcases end with these lines.
    player.wait(1);
    CHECK(stage.backdrop().empty());
}
