/*
 * Plays small drawn fields through GameField and checks what the goal and scoring mechanics pay or
 * announce. A case destroys or shoots balls, lets the field run where something has to move or
 * time has to pass, and then reads the total that a Purse has heard, the counters of events, or
 * the grid and its processes. A Purse has to be there before the move that pays, because it learns
 * of points by listening.
 */
#include <doctest/doctest.h>

#include "game/mechanics/goals.h"
#include "game/mechanics/scoring.h"
#include "platform/tween/tween.h"
#include "support/game_field.h"

using namespace game;
using tarvex::Entity;

namespace {

/// What a level has paid so far.
struct Purse {
    explicit Purse(GameField& field) {
        field.game->addListener(MechanicsEvents::SCORE_COLLECTED,
                                tarvex::EventBus::Listener::unowned([this](Entity* record) {
                                    // The record carries the running sum, so it replaces the old
                                    // value; what one move paid is the difference between two
                                    // readings.
                                    total = record->get<ScoreComponent>()->total;
                                }));
    }
    int total = 0;
};

}  // namespace

TEST_CASE("matches in a row pay more, a miss begins anew, and a riot doubles") {
    GameField field("0 0 1 1 2 2\n 4 3 4 3 4 3");
    Purse purse(field);
    const auto matched = [&](int order, int color) {
        const int before = purse.total;
        field.shoot(1, order, color);
        return purse.total - before;
    };
    // The gap lies under the two balls of colour 0, so a third one completes a match: three balls
    // for 30 points.
    field.ball(1, 0)->destroy();
    CHECK(matched(0, 0) == 30);
    field.game->dispatch(tarvex::EngineEvents::MISSED);
    field.ball(1, 2)->destroy();
    CHECK(matched(2, 1) == 30);
    field.game->dispatch(MechanicsEvents::START_RIOT_OF_COLORS);
    field.ball(1, 4)->destroy();
    // No miss came after the last match, so this is the second in a row: 45 by itself, doubled by
    // the riot to 90.
    CHECK(matched(4, 2) == 90);
}

TEST_CASE("a fallen ball pays by its kind") {
    for (const auto& [hanging, points] : {std::pair{"1", 20}, std::pair{"t6", 40}}) {
        GameField field(std::string("0 2\n . ") + hanging);
        Purse purse(field);
        // The lower ball touches no other ball than this one, so the check below finds it without
        // a hold.
        field.ball(0, 1)->destroy();
        field.game->dispatch(tarvex::EngineEvents::CHECK_ANCHOR_CONNECTION, field.game->grid());
        field.run(300);
        CHECK(purse.total == points);
    }
}

TEST_CASE("a cage, the raven's bubble and the key pay by their kind") {
    const std::string bubble = ". t3 t3 . 1\n t3 t3 t3\n. t3 t3";
    for (const auto& [level, points] :
         {std::pair{LevelPicture{.rows = "t0 1 t3 t3\n . . t3", .mode = "save"}, 2 * 500},
          {LevelPicture{.rows = bubble, .mode = "hit"}, 400},
          {LevelPicture{.rows = ". . .\n . 1 *\n . .", .mode = "wheel"}, 1000}}) {
        CAPTURE(level.mode);
        GameField field(level);
        Purse purse(field);
        field.run(200);
        // One list of places serves all three pictures, and places that are empty are skipped:
        // "save" loses 0,0 and 0,2, "hit" loses 0,2 and the middle of its ring at 1,1, "wheel"
        // only 1,1.
        for (const auto& [line, order] : {std::pair{0, 0}, {0, 2}, {1, 1}}) {
            if (Entity* ball = field.ball(line, order)) ball->destroy();
        }
        field.run(300);
        CHECK(purse.total == points);
    }
}

TEST_CASE("a mouse under the top line frees only what it leaves empty") {
    const char* rows = "";
    int wins = 0;
    SUBCASE("a full ring") { rows = "0 1 2 0 1 2\n 1 t21 0 1 2\n. 2 0"; }
    SUBCASE("a ring with a gap, which comes to the top") {
        rows = "0 1 2 0 1 2\n . t21 0 1 2\n. 2 0";
        wins = 1;
    }
    GameField field({.rows = rows, .attributes = platform::Value::object({{"direction", "1.0"}})},
                    {MechanicsEvents::ERASE_TOP_LINE_GOAL_READY});
    // Colour 4 is nowhere in the rows, so the shot matches nothing and a change in the top line
    // can only be the mouse's doing.
    field.shoot(2, 4, 4);
    field.run(120);
    CHECK(field.grid->itemsOnLine(0) == 6 - wins);
    CHECK(field.events["EraseTopLineGoalReady"] == wins);
    CHECK(field.counted["collect_flowers"] == 0);
}

TEST_CASE("every free place in the top line blooms") {
    GameField field("0 . 1 1");
    const auto flowers = [&field] {
        int count = 0;
        field.game->getProcess<TopLineFiller>()->forEach([&count](const Entity*, auto*) { ++count; });
        return count;
    };
    // The picture draws four places, but the line has eleven: three balls leave eight to bloom.
    CHECK(flowers() == 8);
    field.shoot(0, 1, 2);
    CHECK(flowers() == 7);
    field.ball(0, 0)->destroy();
    CHECK(flowers() == 8);
}

TEST_CASE("the top line is won when enough of it is free") {
    GameField field({.rows = "0 0 1 1 1 1 1 2 2 3 3"},
                    {MechanicsEvents::ERASE_TOP_LINE_GOAL_READY, MechanicsEvents::TOP_CELL_REACHED,
                     MechanicsEvents::ALL_TOP_CELLS_IN_PANEL, MechanicsEvents::REVOKE_FAIL});
    CHECK(field.events["EraseTopLineGoalReady"] == 0);
    // The shot joins the five balls of colour 1, which frees five places of eleven. That is not
    // enough; the sixth, freed below, wins.
    field.shoot(1, 3, 1);
    CHECK(field.events["EraseTopLineGoalReady"] == 0);
    CHECK(field.counted["collect_flowers"] == 5);
    field.ball(0, 0)->destroy();
    CHECK(field.events["EraseTopLineGoalReady"] == 1);
    CHECK(field.events["RevokeFail"] == 1);
    for (int i = 0; i < 80; ++i) platform::Tween::advance(0.05);
    CHECK(field.events["TopCellCleared"] == 6);
    CHECK(field.events["AllTopCellsInPanel"] == 1);
}

TEST_CASE("a shot fills the top line only if it stays there") {
    // Colour 1 completes a match with its two neighbours and vanishes, colour 2 matches nothing
    // and stays.
    for (const auto& [color, filled] : {std::pair{1, 0}, {2, 1}}) {
        CAPTURE(color);
        GameField field("1 1 . 0 0");
        field.listen(MechanicsEvents::TOP_LINE_FILLED);
        field.shoot(0, 2, color);
        field.run(2);
        CHECK(field.events["TopLineFilled"] == filled);
    }
}

TEST_CASE("who asks for it hears when the hub of a wheel has lost its last neighbour") {
    for (const auto& [mode, hub] : {std::pair{"wheel", "*"}, {"classic", "2"}}) {
        CAPTURE(mode);
        GameField field({.rows = ". . .\n . . .\n. . . . 0 " + std::string(hub) + " 1", .mode = mode},
                        {AnchorAlone::NAME});
        field.game->addProcess<AnchorAlone>();
        field.ball(2, 4)->destroy();
        CHECK(field.events["AnchorAlone"] == 0);
        field.ball(2, 6)->destroy();
        CHECK(field.events["AnchorAlone"] == (std::string_view(mode) == "wheel" ? 1 : 0));
    }
}

TEST_CASE("the balls are over a second after the last thing has moved") {
    GameField field({.rows = "0 1 2", .shots = 1}, {MechanicsEvents::BUBBLES_OVER_GOAL});
    field.game->removeFirstBubble();
    field.run(54);
    field.game->gridProcess()->removeBubbleFromGrid(field.grid, field.ball(0, 0));
    const auto* falls = field.game->getProcess<tarvex::FallBubblesProcess>();
    // The fall has no fixed length, so it is watched step by step; the bound of 300 keeps the test
    // from hanging.
    for (int i = 0; i < 300 && falls->fallCount() > 0; ++i) field.run(1);
    // The wait starts anew when the fall ends: 54 steps are still too few, 66 are enough.
    field.run(54);
    CHECK(field.events["BubbleOverGoal"] == 0);
    field.run(12);
    CHECK(field.events["BubbleOverGoal"] == 1);
    field.run(120);
    CHECK(field.events["BubbleOverGoal"] == 1);
}
