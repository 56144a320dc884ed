/*
 * Plays through the winning and showing of puzzle pieces: a level is won, the piece flies to the
 * lobby, and a picture window shows it landing or sends the player on to the next episode. The
 * cases set up a Player at a chosen level and drive it by taps and waits, or open a window
 * directly to skip the way there. PuzzleDataProxy tells which piece belongs to a level, and
 * PuzzleProxy::vecOpenedPuz holds the won pieces that still wait to be shown. The flight is
 * awaited after btnContinue, so a test has to leave the result window before it looks for
 * PuzzleRelocationMediator.
 */
#include <doctest/doctest.h>

#include <optional>

#include "game/dataBase/common/user_control.h"
#include "game/dataBase/update_data_vo.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/views/lobby/lobby_gui.h"
#include "game/views/planet/planet_screen.h"
#include "game/views/windows/gates/gate_window.h"
#include "game/views/windows/gates/piece_flight.h"
#include "game/views/windows/gates/puzzle_picture.h"
#include "support/gate.h"
#include "support/levels.h"
#include "support/living.h"
#include "support/mishaps.h"
#include "tarvex/framework/windows/windows_manager.h"

using namespace game;
using platform::Value;

TEST_CASE("a won piece flies to the lobby, and lands when the picture is looked at") {
    Player player({.level = 16});
    startLevel(player, "level_16");
    winLevel(player);
    player.wait(1);
    player.picture("piece-won");
    CHECK(player.visible("puzzlePart"));
    player.tap("btnContinue");
    player.waitUntil([&] { return player.facade.view.has<PuzzleRelocationMediator>(); });
    openWindow<Puzzle1Mediator>("", true);
    player.wait(0.85);
    player.picture("piece-flight");
    CHECK_FALSE(player.canTap("btnClose"));

    const int position = player.proxy<PuzzleDataProxy>().getPuzzleBy("level", 16)->position;
    // Positions count from one and blots from zero, so the piece at position 3 is covered by
    // blot_2.
    const std::string gap = "blot_" + std::to_string(position - 1);
    // The gap must be seen before its going is awaited; otherwise the second wait could pass at
    // once, before the picture is drawn.
    player.waitUntil([&] { return player.visible(gap) != nullptr; });
    player.waitUntil([&] { return !player.visible(gap); });
    CHECK_FALSE(player.canTap("btnClose"));
    player.wait(0.2);
    player.picture("puzzle");
    CHECK(player.text("txtDescription1") == "9 pieces missing");
    player.tap("btnClose");
    player.waitUntilGone<Puzzle1Mediator>();
}

TEST_CASE("the last piece of the second episode leads to the third") {
    Player player({.level = 25});
    startLevel(player, "level_25");
    winLevel(player);
    CHECK(player.proxy<PuzzleProxy>().vecOpenedPuz.begin()->starts_with("puzzle_2_"));
    player.tap("btnContinue");
    player.waitUntil([&] { return player.facade.view.has<PuzzleRelocationMediator>(); });
    // The flight is first seen to start and then to end, because its absence alone would also be
    // true before it began.
    player.waitUntil([&] { return !player.facade.view.has<PuzzleRelocationMediator>(); });
    CHECK(player.proxy<PuzzleProxy>().vecOpenedPuz.empty());
    player.wait(4);
    player.picture("passage");
    for (const char* gone : {"hero", "player"}) CHECK_FALSE(player.visible(gone));
    player.tap("btnWorld");
    player.tap("episode_3");
    // Level 25 closes the second episode, so the first launcher of the third is number 26.
    player.waitUntil([&] { return player.visible("launcher_26") != nullptr; });
}

TEST_CASE("who wins his last level once more, for another star, wins no second piece") {
    // The player already stands at 17, so level_16 is a replay: two stars replace the one he had,
    // but no piece is due.
    Player player({.level = 17, .stars = 1});
    startLevel(player, "level_16");
    winLevel(player, 2);
    CHECK(player.state().starsOf("level_16") == 2);
    CHECK_FALSE(player.visible("puzzlePart"));
}

TEST_CASE("who leafs back to a whole picture is told so") {
    Player player({.level = 22});
    openWindow<Puzzle1Mediator>("", true);
    auto& window = player.waitFor<Puzzle1Mediator>();
    player.wait(2);
    CHECK(player.text("hint.txtDescription2") == "Every level brings one.");
    // The picture for level 22 still lacks pieces, and one step to the left shows one that lacks
    // none, so the hint must change with it.
    window.clickLeft();
    player.wait(1);
    CHECK(player.text("txtEpisodeName") == "Daisy Meadow");
    CHECK(player.text("hint.txtDescription2") == "The picture is complete.");
}

TEST_CASE("the picture's last piece completes the episode") {
    Player player({.level = lastLevel()});
    player.waitFor<PlanetMediator>();
    Value won;
    // The last level's score arrives as progress data, which completes the episode without a shot
    // being played.
    won.edit("progress").edit("world_progress").edit("score").set(levelAlias(lastLevel()), 1000);
    transferData(won);
    openWindow<Puzzle1Mediator>();
    player.waitFor<Puzzle1Mediator>();
    player.wait(1);
    player.tap(platform::Point{20, 1140});  // beside the window, while it lands
    // The first window has to give way to Puzzle3Mediator by itself, in spite of the tap beside
    // it.
    CHECK(player.waitFor<Puzzle3Mediator>().episodeAlias() == player.state().curentWorldEpisode);
    player.wait(3);
    player.picture("puzzle-last");
    player.tap("btnClose");
    player.waitUntil([&] { return player.windows().empty(); });
}

TEST_CASE("the first episode leads straight on to the map of the second, without a piece") {
    Player player({.level = 10});
    startLevel(player, "level_10");
    winLevel(player);
    CHECK_FALSE(player.visible("puzzlePart"));
    player.tap("btnContinue");
    player.waitUntil([&] { return player.visible("launcher_11") != nullptr; });
    CHECK(reachedLevelOrder() == 11);
}

TEST_CASE("a picture that does not load stands in nobody's way") {
    for (const char* file : {"bitmaps/puzzles/puzzle_episode_3.jpg", "compositions/puzzle/piece.json"}) {
        INFO(std::string(file));
        const DamagedContent content({file, "", file});
        // The player is declared after the damaged content, so he is destroyed first and never
        // outlives it.
        Player player(content.forPlayerAt(40));
        startLevel(player, "level_40");
        winLevel(player);
        player.tap("btnContinue");
        player.waitFor<Puzzle2Mediator>();
        // The gate window comes up all the same, but the failure must leave the file's name in the
        // log.
        CHECK(player.logged(file));
        player.tap("btnGet");
        passGate(player);
    }
}

TEST_CASE("a puzzle window that goes in the middle of a motion leaves nothing behind") {
    Player player({.level = 40, .also = waitAtGate});
    player.tap("btnClose");
    player.waitUntilGone<Puzzle2Mediator>();
    const std::string won = player.proxy<PuzzleDataProxy>().getPuzzleBy("level", 39)->alias;
    const auto leaveAtEveryMoment = [&]<class Window>() {
        // Filled after the first round and compared from then on, so whatever a window's first
        // opening keeps for good is not taken for a leak.
        std::optional<test::Living> first;
        // Sparks, the opening, a piece in the air, a piece that has landed.
        for (const double seconds : {2.6, 0.05, 0.5, 1.4, 2.0}) {
            // Five moments with two ways of leaving make ten rounds for a window type.
            for (const bool atOnce : {false, true}) {
                INFO(std::string(Window::NAME), " after ", seconds, atOnce ? ", removed" : ", closed");
                // The piece is entered as won again before the window opens, so that there is one
                // to set in motion in this round too.
                player.proxy<PuzzleProxy>().vecOpenedPuz.insert(won);
                openWindow<Window>();
                player.wait(seconds);
                atOnce ? player.facade.view.get<tarvex::WindowsManager>()->removeWindow<Window>()
                       : player.facade.view.get<Window>()->close();
                // Gives timers and motions that outlived the window time to fire, before the
                // checks look for what is left.
                player.wait(3);
                CHECK(player.windows().empty());
                CHECK(CommonProxy::userControlEnable());
                if (!first) first.emplace();
                CHECK(first->grown() == "");
            }
        }
    };
    // The window type cannot be deduced from an argument, so the lambda's call operator is named
    // with it.
    leaveAtEveryMoment.operator()<Puzzle1Mediator>();
    leaveAtEveryMoment.operator()<Puzzle2Mediator>();
    leaveAtEveryMoment.operator()<Puzzle3Mediator>();
}

TEST_CASE("a piece in flight gives way to a reload, and does not wait for a lobby that has gone") {
    Player player({.level = 16});
    startLevel(player, "level_16");
    winLevel(player);
    player.tap("btnContinue");
    const auto flies = [&] { return player.facade.view.has<PuzzleRelocationMediator>(); };
    player.waitUntil(flies);
    // doctest runs the whole case anew for each subcase, so both start with a fresh player and a
    // piece in the air.
    SUBCASE("a reload") {
        openWindow<Puzzle1Mediator>();
        player.wait(0.8);
        reloadGame(player);
        CHECK_FALSE(flies());
        player.tap("launcher_17");
        player.waitUntil([&] { return !player.windows().empty(); });
    }
    SUBCASE("no lobby") {
        player.facade.view.del<LobbyGUI>();
        // The flight has to end on its own although its target is gone; the short limit makes one
        // that keeps waiting fail.
        player.waitUntil([&] { return !flies(); }, 1);
    }
}
