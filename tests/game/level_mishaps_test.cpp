// What comes at the wrong moment in a level: a second end, a double tap, a reload, wild fingers.

#include <doctest/doctest.h>

#include <algorithm>
#include <array>

#include "game/controller/level/buy_out_bubbles.h"
#include "game/dataBase/bonusLevel/bonus_level.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/filelog/file_logs.h"
#include "game/game_notifications.h"
#include "game/screens.h"
#include "game/views/map/map_screen.h"
#include "game/views/windows/level/quit_window.h"
#include "game/views/windows/level/won_windows.h"
#include "platform/app/packed_text.h"
#include "support/levels.h"
#include "support/living.h"
#include "support/locks.h"
#include "support/mishaps.h"
#include "support/scripted_player.h"
#include "tarvex/framework/base_notifications.h"

using namespace game;
using platform::make;

namespace {

// Being constexpr, this holds no running level, so lambdas without a capture can use it, and
// room.game() is asked anew after each start.
constexpr RoomInsides room;

/// Taps wildly, most often on buttons, and shoots in between. Afterwards he can still get into a level.
void tapWildly(int seed, int taps) {
    using platform::Random;
    CAPTURE(seed);
    // The million of unlimited lives keeps losses from using up lives, so a long run of taps can
    // go on starting levels.
    Player player(
        {.level = 27, .coins = 100000, .also = [](LocalState& state) { state.unlimitLivesCount = 1e6; }});
    // Seeding comes after the player is built, so random numbers drawn while building him don't
    // shift the taps. The captured seed names the run to repeat when something fails.
    Random::seed(static_cast<std::uint64_t>(seed));
    constexpr std::array buttons{"btnExit",     "btnPlayOn",   "btnEndGame", "btnRetry", "btnClose",
                                 "btnContinue", "btnGoOn",     "btnPlay",    "booster1", "booster2",
                                 "booster3",    "box1",        "box2",       "box3",     "btnMusicOn",
                                 "btnMusicOff", "launcher_26", "launcher_27"};
    for (int i = 0; i < taps; ++i) {
        // One pause in eight lasts up to 199 frames, the others up to 19. Short pauses put taps
        // into running animations, and long ones let windows come up.
        player.run(Random::below(Random::below(8) == 0 ? 200 : 20));
        // The list is built anew in every round, because the frames and the last tap may have
        // removed a button that an older pointer named.
        std::vector<const platform::DisplayObject*> seen;
        for (const char* name : buttons) {
            if (const auto* button = player.visible(name)) seen.push_back(button);
        }
        // Two times out of three a visible button is hit, otherwise a random point. The test for
        // an empty list comes first, since below() and the index need at least one entry.
        if (!seen.empty() && Random::below(3) > 0) {
            player.tap(*seen[static_cast<std::size_t>(Random::below(static_cast<int>(seen.size())))]);
        } else {
            player.tap(platform::Point{Random::between(0, 650), Random::between(130, 1000)});
        }
        // The forced ends are skipped unless the level can be completed just now. Otherwise one
        // tap in 24 meets the goal and one in 24 throws the shots away, so 150 taps bring about
        // six of each at most on average.
        if (!player.proxy<CurrentLevelProxy>().completeEnable) continue;
        const int fate = Random::below(24);
        if (fate == 0) reachGoal();
        if (fate == 1) throwShotsAway(player);
    }
    player.restart();
    startLevel(player, "level_26");
}

}  // namespace

TEST_CASE("who leaves the game in the feast of a win has won, and finds the feast going on") {
    // Joins the unpacked logs of all runs and counts the request by name. The order in which the
    // folder lists its files doesn't matter to the count.
    const auto winsForTheSupport = [] {
        std::string records;
        for (const auto& run : std::filesystem::directory_iterator(
                 platform::Files::privateFolder() / std::string(FullSupportLogProxy::LOG_DIR_ITEM)))
            records += platform::PackedTextFile::read(run);
        int wins = 0;
        // Stepping one character on keeps find from returning the same match forever; npos ends
        // the loop.
        for (std::size_t at = 0; (at = records.find("RequestLevelComplete", at)) != records.npos; ++at)
            ++wins;
        return wins;
    };
    Player player({.level = 5});
    startLevel(player, "level_5");
    room.game()->throwBubbles(-1);
    // From here the win is certain but not yet in the state. doctest runs the case once for each
    // subcase, so both begin at this moment and both reach the count at the end.
    player.waitUntil([] { return room.game()->getProcess<SlingshotProcess>()->fountain(); });
    SUBCASE("he comes back") {
        player.background(60);
        // Going to the background must not put the score into the state early. It is there once
        // the window of the win stands, and then it equals the counter.
        CHECK(player.state().levelScore("level_5") == 0);
        player.state().saveNow();
        player.waitFor<LevelCompleteMediator>();
        CHECK(player.state().levelScore("level_5") == room.counters().score().current());
    }
    SUBCASE("the game never comes back") {
        // Read before the kill, as the counters belong to the running level. The stored score must
        // be higher, not equal, because the rest of the feast counts too.
        const int scored = room.counters().score().current();
        player.facade.send(tarvex::BaseNotifications::APP_DEACTIVATED);
        player.killAndRestart();
        CHECK(player.state().levelScore("level_5") > scored);  // with what the feast would have brought
        CHECK(player.state().starsOf("level_5") > 0);
        CHECK(player.state().curentOpenLevelAlias == "level_6");
        CHECK(player.state().lives == 5);
    }
    // A win written down when he leaves and sent again when the feast ends would make this two.
    CHECK(winsForTheSupport() == 1);
}

TEST_CASE("a late win closes the window that would have cost something") {
    Player player({.level = 3});
    startLevel(player, "level_3");
    // Listens before the goal is met, so that no end can slip by uncounted.
    const auto ends = make<Told>(GameNotifications::LEVEL_COMPLETE);
    room.game()->throwBubbles(20);  // the points for a star
    SUBCASE("the offer of more shots") { runOutOfShots(player); }
    SUBCASE("the question about leaving") {
        player.tap("btnExit");
        player.waitFor<LevelQuitMediator>();
    }
    reachGoal();
    player.wait(0.5);
    CHECK(player.windows() == "");
    player.waitUntil([&] { return ends->times > 0; });
    // The wait above stops at the first end. These three seconds give a second one time to arrive
    // before the count is checked.
    player.wait(3);
    CHECK(ends->times == 1);
    CHECK(player.state().coins == 100);
}

TEST_CASE("an attempt is booked once, whatever ends it again") {
    Player player({.level = 3});
    startLevel(player, "level_3");
    winLevel(player, 2);
    // The win is already booked when this exit with no stars arrives. Taken as a new end, it could
    // cost a life, overwrite the two stars or replace the window.
    player.facade.send(GameNotifications::LEVEL_COMPLETE, make<LevelCompleteVO>(LevelCompleteType::EXIT, 0));
    player.wait(1);
    CHECK(player.windows() == "LevelCompleteMediator");
    CHECK(player.state().lives == 5);
    CHECK(player.state().starsOf("level_3") == 2);
}

TEST_CASE("a level that is still being celebrated when the game is closed is won") {
    Player player({.level = 3});
    startLevel(player, "level_3");
    reachGoal();
    player.wait(0.2);
    player.restart();
    CHECK(player.state().curentOpenLevelAlias == "level_4");
    CHECK(player.state().lives == 5);
}

TEST_CASE("nobody stays in a level whose end cannot be booked") {
    Player player({.level = 3});
    player.expectError("ProgressBuffer");
    startLevel(player, "level_3");
    // The reference is taken before del, so that the same buffer can be registered again
    // afterwards.
    const platform::Ref buffer(&player.proxy<ProgressBuffer>());
    player.facade.model.del<ProgressBuffer>();  // the rule of the win throws
    player.facade.send(GameNotifications::LEVEL_COMPLETE,
                       make<LevelCompleteVO>(LevelCompleteType::WIN, 1'000'000));
    // The buffer is back before the wait, so the booking has to fail while send runs, and the map
    // is entered with the model complete.
    player.facade.model.reg(buffer);
    player.waitFor<MapMediator>();
}

TEST_CASE("every way to end an earth or moon or bonus level is booked once under double taps") {
    for (const std::string alias : {"level_3", "moon_1", "bonus_level_1"}) {
        CAPTURE(alias);
        const bool moon = alias.starts_with("moon"), bonus = alias.starts_with("bonus");
        Player player({.level = moon ? 45 : bonus ? 10 : 3, .also = openBonusLevel});
        const auto start = [&] {
            bonus ? startBonusLevel(player) : startLevel(player, alias);
            waitForFirstShot(player);
        };
        // Moon levels cost balloons and the others cost lives, and the pool not in play must stay
        // full. After two losses the moon leaves 5 lives and 3 balloons, the earth 3 lives and 5
        // balloons.
        const auto checkLost = [&](int lives) {
            CHECK(player.state().lives == (moon ? 5 : 5 - lives));
            CHECK(player.state().balloons == (moon ? 5 - lives : 5));
        };
        const auto starts = make<Told>(GameNotifications::LEVEL_STARTED);
        const auto ends = make<Told>(GameNotifications::LEVEL_COMPLETE);
        // The extra second after the level has gone lets a late effect of the second tap show up
        // in the checks that follow.
        const auto leaveBy = [&](std::string_view button) {
            tapTwice(player, button);
            player.waitUntil([] { return !screens::levelIsOnScreen(); });
            player.wait(1);
        };

        start();
        runOutOfShots(player);
        tapTwice(player, "btnGoOn");
        player.waitUntilGone<OutOfBubblesMediator>();
        // If the second tap bought again, there would be fewer coins and more than five balls.
        CHECK(player.state().coins == 88);
        CHECK(room.game()->ammo() == 5);

        runOutOfShots(player);
        tapTwice(player, "btnClose");
        player.waitFor<LevelFailedMediator>();
        checkLost(1);

        // The retry is the second attempt. Leaving it through the question costs a second life or
        // balloon, just as the failure did.
        tapTwice(player, "btnRetry");
        waitForFirstShot(player);
        tapTwice(player, "btnExit");
        leaveBy("btnEndGame");
        checkLost(2);

        // The win comes while he is about to leave again.
        start();
        addShots(20);  // their fountain brings the stars
        player.tap("btnExit");
        player.waitFor<LevelQuitMediator>();
        player.picture("level-quit-" + alias);
        // The place is kept as a plain point while the window still stands. The goal then closes
        // the window, and the tap lands where the button was.
        const platform::Point leave = *Player::placeToTap("btnEndGame");
        reachGoal();
        player.tap(leave);
        leaveBy("btnContinue");
        // Three starts: the first, the retry and the one before the win. Three ends: the failure,
        // the exit and the win. Every double tap must leave these counts alone.
        CHECK(starts->times == 3);
        CHECK(ends->times == 3);

        // The restart makes the checks below read what was saved. The losses stay at two, so the
        // win has cost nothing.
        player.restart();
        checkLost(2);
        // The bonus level pays 20 coins on top of the 88 left after the purchase; the other two
        // pay none.
        CHECK(player.state().coins == (bonus ? 108 : 88));
        CHECK(player.proxy<BonusLevelProxy>().checkCompleted("episode_1") == bonus);
        if (!bonus) CHECK(player.proxy<ProgressProxy>().getLevelByAlias(alias)->isPassed());
    }
}

TEST_CASE("a level that cannot be built costs nothing and leads back to the map") {
    Player player({.level = 24});
    const int penguins = player.state().stockOf(BoosterAlias::PENGUIN);
    player.expectError("");
    platform::Value twoInOneCell = LevelPicture{"0 0 1"}.level();
    platform::Value& balls = twoInOneCell.edit("level").edit("graph");
    // Pushing a copy of the first ball makes the list name one cell twice, which the level cannot
    // be built from.
    balls.push(platform::Value(balls.at(0)));
    player.facade.send(
        GameNotifications::PREPARE_LEVEL,
        make<PrepareLevelVO>("level_22", PrepareLevelVO::Window::start, nullptr, twoInOneCell));
    player.tap("box1");
    player.tap("btnPlay");
    player.waitUntil([&] { return player.logged("cannot be built"); });
    player.waitFor<MapMediator>();
    // The stock is compared in the proxy and, after the restart, in the saved state, so a booster
    // taken at the start must be given back in both.
    CHECK(player.proxy<BoostersProxy>().getItemByAlias(BoosterAlias::PENGUIN)->count() == penguins);
    player.restart();
    CHECK(player.state().stockOf(BoosterAlias::PENGUIN) == penguins);
    CHECK(player.state().lives == 5);
}

TEST_CASE("a level may be begun anew or reloaded at any moment, and nothing of it stays") {
    Player player({.level = 1, .also = [](LocalState& state) { state.unlimitLivesCount = 1e6; }});
    // The subcase that runs fills this in, and the rounds below stay the same for both ways of
    // leaving.
    std::function<void(int)> leave;
    SUBCASE("begun anew") {
        leave = [&](int frames) {
            player.facade.send(GameNotifications::START_LEVEL);
            player.run(frames);
            player.facade.send(GameNotifications::START_LEVEL);
        };
    }
    SUBCASE("reloaded") {
        leave = [&](int frames) {
            player.facade.send(GameNotifications::RELOAD_GAME);
            player.run(frames);
            player.facade.send(GameNotifications::RELOAD_GAME);
            player.play();
        };
    }
    // Each round leaves with a text on show and a ball just shot, after 0, 1, 7 or 90 frames, and
    // the same number passes between the two notifications. Both rounds end alike, four seconds
    // after a first shot is possible, so their counts can be compared.
    const auto leaveOften = [&] {
        platform::Random::seed(1);  // or the second round may be the first to need some sound
        for (const int frames : {0, 1, 7, 90}) {
            waitForFirstShot(player);
            player.facade.send(InGameNotifications::SHOW_BIG_TEXT, BigText::GREAT);
            player.tap(platform::Point{100, 500});  // a ball flies
            player.run(frames);
            leave(frames);
            player.wait(1);
        }
        waitForFirstShot(player);
        player.wait(4);
    };
    leaveOften();  // what is loaded once stays
    // Counted after one full round, so that things loaded once are already in the count. Whatever
    // the second round adds was left behind by a level.
    const test::Living before{"tarvex::Entity"};
    leaveOften();
    CHECK(before.grown() == "");
}

TEST_CASE("no order of taps stops the game") {
    for (int seed = 1; seed <= 3; ++seed) tapWildly(seed, 150);
}

TEST_SUITE("long") {
    TEST_CASE("no order of thousands of taps stops the game") {
        // A hundred seeds of 300 taps make 30,000 taps, with seeds that the short case doesn't
        // use. The suite's name lets doctest's filters leave them out.
        for (int seed = 100; seed < 200; ++seed) tapWildly(seed, 300);
    }
}
