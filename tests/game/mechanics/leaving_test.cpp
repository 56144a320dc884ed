// What becomes of each ball, whatever happens to it.

#include <doctest/doctest.h>

#include "game/mechanics/scoring.h"
#include "support/game_field.h"

using namespace game;

namespace {

// The name is shown when a check fails. A plain function pointer is enough because the lambdas
// capture nothing, which also lets the table be constexpr.
struct Way {
    const char* name;
    void (*go)(GameField&);
};
constexpr Way ways[]{
    {"a shot beside it", [](GameField& field) { field.shoot(1, 3, 4); }},
    {"a match beside it", [](GameField& field) { field.shoot(1, 3, 2); }},
    {"the frog beside it", [](GameField& field) { field.shoot(1, 3, -1, BubbleType::FROG); }},
    {"the ice beside it", [](GameField& field) { field.shoot(1, 3, -1, BubbleType::SNOWBALL); }},
    {"a fireball through it", [](GameField& field) { field.shootUp(2, -1, BubbleType::TURTLE); }},
    {"something destroys it", [](GameField& field) { field.ball(1, 2)->destroy(); }},
    {"its hold goes",
     [](GameField& field) {
         // These two are all that holds the ball, so it comes loose together with the two below
         // it. A plain ball then brings 60, which is 20 for each of the three.
         for (const int order : {2, 3}) field.ball(0, order)->destroy();
     }},
};

// The seven results are kept as one string in the order of the ways, so a new way needs a new
// entry in every row. An empty quest means that no count is checked.
struct Row {
    const char* name;
    const char* ball;
    const char* quest;  // counts it when it leaves
    const char* ends;   // what it is after each of the ways, and what all that has brought
};

}  // namespace

TEST_CASE("what becomes of a ball, and what hangs on it, whatever happens to it") {
    // It hangs under two others, and two hang from it.
    const std::string above = "3 3 1 2 2 3\n . . ", below = "\n. . 3 1";
    //       a shot    a match   the frog  the ice     fireball  destroyed  no hold
    const Row rows[]{
        {"plain", "0", "", "0 0, 0 30, goes 60, falls 360, goes 20, goes 40, falls 60"},
        {"wood", "t6", "collect_wooden_ball", "t6 0, t6 30, t6 30, falls 360, goes 20, goes 40, falls 80"},
        {"feathers", "t9", "collect_featherlock",
         "2 0, goes 80, goes 60, falls 360, goes 20, goes 40, falls 80"},
        {"a black hole", "t10", "collect_portal",
         "t10 0, t10 30, t10 30, falls 360, goes 20, goes 40, falls 80"},
        {"a mask", "t14", "collect_shaman", "t14 0, t14 30, t14 30, falls 360, goes 20, goes 40, falls 80"},
        {"a line blast", "t15", "collect_plasma_ball",
         "goes 40, goes 40, goes 50, goes 40, goes 20, goes 40, goes 40"},
        {"a fish urchin", "t17", "collect_fish_ball",
         "goes 0, goes 30, goes 30, goes 160, goes 0, goes 0, goes 40"},
        {"a mill", "t18", "collect_3extra_ball",
         "goes 0 and 3 shots, goes 70 and 3 shots, goes 50 and 3 shots, goes 280 and 3 shots, "
         "goes 20 and 3 shots, goes 40 and 3 shots, falls 80"},
        {"poison", "t19", "", "t19 0, t19 30, goes 50, falls 360, goes 20, goes 40, falls 80"},
        {"a mouse", "t21", "", "t21 0, t21 30, t21 30, falls 320, goes 20, goes 40, falls 80"},
        {"a queen", "t23", "", "t23 0, t23 70, t23 50, t23 280, t23 20, t23 40, goes 40"},
        {"a flask", "t26", "", "t26 0, t26 30, goes 50, falls 360, goes 20, goes 40, falls 80"},
        {"a dragon's", "0+1", "collect_dragons",
         "0+1 0, 0+1 30, goes 60, falls 360, goes 20, goes 40, goes 40"},
        {"in a web", "0+3", "", "0+3 0, 0 30, 0 30, falls 360, goes 20, goes 40, falls 60"},
        {"in a snake", "0+4", "", "0+4 0, 0+4 30, goes 60, falls 360, goes 20, goes 40, falls 60"},
        {"an empty coil", "t30+4", "", "t30+4 0, t30+4 30, t30+4 30, falls 360, goes 20, goes 40, falls 80"},
    };
    for (const Row& row : rows) {
        std::string ends;
        for (const Way& way : ways) {
            // Each pair of ball and way gets its own field, so points, shots and quest counts
            // start afresh.
            GameField field(
                {.rows = above + row.ball + below,
                 .attributes = platform::Value::object({{"direction", "1.0"}, {"bombTimer", 9}})});
            int points = 0;
            field.game->addListener(MechanicsEvents::SCORE_COLLECTED,
                                    tarvex::EventBus::Listener::unowned([&](const tarvex::Entity* record) {
                                        points += record->get<ScoreComponent>()->score;
                                    }));
            // A weak reference turns empty when the ball is destroyed, which is how its end is
            // noticed without keeping it alive.
            const platform::Weak<tarvex::Entity> ball(field.ball(1, 2));
            bool fell = false;
            const int shots = field.game->ammo();
            way.go(field);
            // The frames are run one at a time because a falling ball can be recognised only while
            // it exists; fell keeps that knowledge after it is gone.
            for (int frame = 0; frame < 600; ++frame) {
                field.run(1);
                fell = fell || (ball && ball->has<tarvex::BubbleInTheFall>());
            }
            // A ball that is still there is written in the notation of the rows. Feathers hit by a
            // shot give "2", a plain ball, while wood stays "t6".
            const std::string end = ball   ? GameField::cellText(ball->get<tarvex::GridItemComponent>())
                                    : fell ? "falls"
                                           : "goes";
            ends += (ends.empty() ? "" : ", ") + end + " " + std::to_string(points);
            // Shots are mentioned only if their number has changed, as with the mill, which brings
            // 3.
            if (const int more = field.game->ammo() - shots)
                ends += " and " + std::to_string(more) + " shots";
            CAPTURE(row.name);
            CAPTURE(way.name);
            // The quest must count exactly when the ball is no longer what it was. Being changed
            // is enough: the feathers that became "2" are counted, the wood that is still "t6" is
            // not.
            if (*row.quest) CHECK(field.counted[row.quest] == (end != row.ball));
        }
        CAPTURE(row.name);
        CHECK(ends == row.ends);
    }
}
