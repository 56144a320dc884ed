#include <doctest/doctest.h>

#include "game/dataBase/boosters/boosters.h"
#include "game/dataBase/hearts/hearts.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "support/player.h"

using namespace game;

TEST_CASE("a new player begins with what the rules give him, and is known at the next start") {
    Player player({.level = 0, .plays = false});
    player.waitForText("PLAY");
    player.play();
    player.picture("first-start");
    CHECK(player.proxy<PlayerProxy>().coins() == 60);
    CHECK(player.proxy<HeartsProxy>().count() == 5);
    const TimeStamp installed = player.state().firstAuthTimeStamp;
    const std::string device = player.state().deviceId;
    CHECK(installed > 0);

    player.killAndRestart(3600);
    CHECK(player.state().firstAuthTimeStamp == installed);
    CHECK(player.state().deviceId == device);
}

TEST_CASE("a returning player finds what he has left") {
    Player player({.level = 26, .stars = 2, .lives = 3, .coins = 123, .feathers = 7});
    CHECK(player.proxy<PlayerProxy>().coins() == 123);
    CHECK(player.proxy<PlayerProxy>().feathers() == 7);
    CHECK(player.proxy<HeartsProxy>().count() == 3);
    CHECK(player.proxy<ProgressProxy>().world().lastUnlockedLevel()->alias() == "level_26");
}
