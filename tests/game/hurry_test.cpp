// A tap lets the game run faster while there is only something to watch.

#include <doctest/doctest.h>

#include "album/steps.h"
#include "game/dataBase/common/ceremony.h"
#include "game/dataBase/common/user_control.h"
#include "game/dataBase/gameplay/level_vo.h"
#include "game/dataBase/quests/daily_quests.h"
#include "game/game_notifications.h"
#include "game/views/gui/goal_popup.h"
#include "game/views/windows/inviteFriends/invite_window.h"
#include "game/views/windows/level/quit_window.h"
#include "platform/core/pace.h"
#include "support/game_room.h"
#include "support/levels.h"

using namespace game;
using platform::Pace;

namespace {

// Checks when a tap may speed the game up, reading the pace from Pace::steps, which is 1 at
// ordinary speed. The first two tests hold the switches for ceremonies, input and reading by hand;
// the next two reach such moments by playing level 5. The last two send Escape to the stage and
// check which windows it closes. Pace::steps belongs to no Player, so each check of it comes
// straight after the tap, run or wait that it judges.
constexpr RoomInsides room;
constexpr platform::Point anywhere{325, 500};

}  // namespace

TEST_CASE("a tap hurries what there is to watch, until its end, and nobody through what there is to read") {
    Player player;
    const auto tapped = [&] {
        player.tap(anywhere);
        return Pace::steps > 1;
    };
    CHECK_FALSE(tapped());
    // Both guards start empty and each subcase fills one of them, so the shared end of the test
    // can release both, whichever subcase ran.
    platform::Switch::Guard ceremony;
    InputLock lock;
    SUBCASE("a ceremony") { ceremony = ceremonies().hold(); }
    SUBCASE("whatever switches input off") { lock.take(player.application.stage()); }
    player.run(1);
    CHECK(tapped());
    // Reading outranks watching: the ceremony or the lock is still held here, and yet a tap must
    // not hurry.
    platform::Switch::Guard words = wordsToRead().hold();
    player.run(1);
    CHECK_FALSE(tapped());
    words.release();
    CHECK(tapped());  // he taps along
    ceremony.release();
    lock.release();
    // Nobody taps after the release, so the pace has to fall back to 1 by itself within this one
    // run.
    player.run(1);
    CHECK(Pace::steps == 1);
}

TEST_CASE("who taps along loses no time on the dials") {
    Player player({.also = [](LocalState& state) { state.reroll = 1000; }});
    const auto ceremony = ceremonies().hold();
    player.run(1);
    player.tap(anywhere);
    REQUIRE(Pace::steps > 1);
    const int before = player.proxy<DailyQuestsProxy>().reroll();
    // The length grows with the pace: at 3 steps, for example, 1080 steps run, which would be 18
    // seconds at ordinary speed. The dial may still lose just 6, give or take one.
    player.run(6 * 60 * Pace::steps);
    CHECK(std::abs(before - 6 - player.proxy<DailyQuestsProxy>().reroll()) <= 1);
}

TEST_CASE("a tap hurries the quiet after the last shot, until more are offered") {
    Player player({.level = 5});
    startLevel(player, "level_5");
    throwShotsAway(player);
    for (int second = 0; second < 2; ++second) {
        player.wait(0.5);
        player.tap(anywhere);
        CHECK(Pace::steps > 1);
        player.wait(0.5);
    }
    player.waitUntil([&] { return player.visible("taskCmp"); });
    // No run lies between the sight of the panel and this check, so the pace must already be back
    // when the panel shows.
    CHECK(Pace::steps == 1);
    player.wait(0.4);  // he has yet to notice
    CHECK_FALSE(player.visible("btnGoOn"));
}

TEST_CASE("a tap hurries the loading, but not the goal, which leaves at a tap anywhere that is no shot") {
    Player player({.level = 5});
    player.facade.send(GameNotifications::PREPARE_LEVEL, platform::make<PrepareLevelVO>("level_5"));
    player.tap("btnPlay");
    player.waitUntil([&] { return player.visible("splash"); });
    player.run(1);
    player.tap(anywhere);
    CHECK(Pace::steps > 1);
    player.waitFor<PopupStartLevelMediator>();
    player.waitUntil([&] { return player.visible("goal.txt"); });
    player.run(1);
    CHECK(Pace::steps == 1);
    // Counted while the goal still covers the field, so a shot fired by either of the next two
    // taps would show at the end.
    const int shots = room.game()->ammo();
    player.tap(anywhere);
    // The next tap begins over the goal, and ends over the field.
    player.touch(platform::TouchPhase::began, anywhere);
    player.waitUntilGone<PopupStartLevelMediator>();
    player.wait(1);
    // The finger lifts when the goal has gone, so the field gets the end of a touch whose
    // beginning it never had. That must not fire.
    player.touch(platform::TouchPhase::ended, anywhere);
    player.wait(1);
    CHECK(room.game()->ammo() == shots);
}

TEST_CASE("Escape leads out: of a level by way of its question, and back into it") {
    Player player({.level = 5});
    startLevel(player, "level_5");
    const auto escape = [&] {
        player.application.stage().keyDown.dispatch({27, 0});
        player.wait(1);
    };
    const int shots = room.game()->ammo();
    escape();
    CHECK(player.sees<LevelQuitMediator>());
    escape();
    CHECK_FALSE(player.sees<LevelQuitMediator>());
    CHECK(room.game()->ammo() == shots);
}

TEST_CASE("Escape pressed twice closes two windows, however quickly") {
    Player player(album::connected(12));
    // The second press may come while the first window is still closing. It must then reach the
    // window below and not be lost.
    for (const double pause : {0.05, 0.2, 0.4}) {
        CAPTURE(pause);
        player.facade.send(GameNotifications::PREPARE_LEVEL, platform::make<PrepareLevelVO>("level_9"));
        player.tap("btnSendToAll");
        player.waitFor<InviteFriendMediator>();
        for (int press = 0; press < 2; ++press) {
            player.application.stage().keyDown.dispatch({27, 0});
            player.wait(pause);
        }
        // All rounds share one player, so a window left open here would also spoil the next pause.
        player.wait(1);
        CHECK(player.windows().empty());
    }
}
