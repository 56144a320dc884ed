// A new player who pays nothing, by touches alone and with real shots.

#include <doctest/doctest.h>

#include "support/scripted_player.h"
#include "support/wanderer.h"

using namespace game;

namespace {

constexpr int levelsADay = 6;

/// Until this level is won; gives the windows that he has met.
std::set<std::string> travel(bool connected, int lastLevel) {
    Player player({.level = 0, .connected = connected});
    Wanderer wanderer(player);
    const std::string goal = "level_" + std::to_string(lastLevel);
    for (int games = 1; player.state().starsOf(goal) == 0; ++games) {
        const std::string level = player.state().curentOpenLevelAlias;
        CAPTURE(level);
        REQUIRE(games < 4 * lastLevel);
        wanderer.findALevel();
        ScriptedPlayer(player).play();
        player.wait(3);
        if (games % levelsADay == 0) player.restart(86'400);
    }
    wanderer.findALevel();
    return wanderer.met;
}

}  // namespace

TEST_CASE("a new player finds his way through the first levels") {
    CHECK(travel(false, 4).contains("StartLevelMediator"));
}

TEST_SUITE("long") {
    TEST_CASE("a new player finds his way through all sixty levels") {
        for (const bool connected : {false, true}) {
            CAPTURE(connected);
            std::string met;
            for (const std::string& window : travel(connected, 60)) met += window + " ";
            MESSAGE(met);
        }
    }
}
