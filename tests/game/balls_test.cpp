#include <doctest/doctest.h>

#include "game/mechanics/balls/boss.h"
#include "game/mechanics/balls/chicks.h"
#include "game/mechanics/balls/key_bubble.h"
#include "game/mechanics/balls/simple_bubble.h"
#include "support/game_field.h"

using namespace game;
using tarvex::Entity;

namespace {

constexpr std::string_view hex = R"(
    . t3 t3 . 1 2 3
   t3 t3 t3 1 .
    . t3 t3 . .
)";

}  // namespace

TEST_CASE("a match counts for the quests") {
    GameField field("0 0 1");
    field.shoot(0, 1, 0);
    CHECK(field.picture() == ". . 1\n");
    CHECK(Quest::counts["collect_all_ball"] == 3);
    CHECK(Quest::counts["ricochet"] == 0);
}

TEST_CASE("one lost cell opens a whole cage, and the last chick completes the goal") {
    GameField field({.rows = "t0 . . 1 . t3 t3\n . . . . . t3", .mode = "save"},
                    {MechanicsEvents::CHICK_ADDED_TO_GOAL, MechanicsEvents::CHICKS_GROUP_RELEASED,
                     MechanicsEvents::ONE_OF_CHICKS_RELEASED, MechanicsEvents::RELEASE_CHICKS_GOAL_COMPLETE});
    CHECK(field.events["ReleaseChicksGoalInit"] == 4);

    const platform::Weak<Entity> chick(field.ball(1, 5));
    chick->destroy();
    field.run(5);
    CHECK(field.picture() == "t0 . . 1\n");
    CHECK(chick);
    CHECK(field.events["ChicksGroupReleased"] == 1);
    CHECK(field.events["OneOfChicksReleased"] == 3);
    CHECK(field.events["ReleaseChicksGoalComplete"] == 0);

    field.game->gridProcess()->removeBubbleFromGrid(field.grid, field.ball(0, 0));
    CHECK(field.events["ReleaseChicksGoalComplete"] == 1);
    field.run(600);
    CHECK(chick);  // it stands beside the room until the level ends
}

TEST_CASE("the key flies off once nothing touches it") {
    GameField field(
        {.rows = ". . .\n . 1 *\n . .", .mode = "wheel"},
        {MechanicsEvents::KEY_GOAL_INIT, MechanicsEvents::KEY_UNLOCKED, MechanicsEvents::REVOKE_FAIL});
    CHECK(field.events["KeyGoalInitialize"] == 1);
    const platform::Weak<Entity> key(field.ball(1, 2));
    key->destroy();
    CHECK(key->living());
    field.run(60);
    CHECK(field.events["RevokeFail"] == 0);

    field.ball(1, 1)->destroy();
    field.run(200);
    CHECK_FALSE(key);
    CHECK(field.events["RevokeFail"] == 1);
    CHECK(field.events["KeyUnlocked"] == 1);
    CHECK(Quest::counts["collect_key"] == 1);
}

TEST_CASE("the raven leaves his bubble when a shot has its colour") {
    GameField field({.rows = std::string(hex), .mode = "hit"},
                    {MechanicsEvents::BOSS_GOAL_INIT, MechanicsEvents::BOSS_BUBBLE_DESTROYED,
                     MechanicsEvents::BOSS_DEFEATED});
    field.run(200);
    CHECK(field.events["RavenGoalInit"] == 1);
    const int own = field.grid->getItem(2, 1)->color() - 100;
    REQUIRE(own >= 0);

    field.shoot(2, 1, own == 1 ? 2 : 1);
    const int next = field.grid->getItem(2, 1)->color() - 100;
    CHECK(next != own);
    CHECK(field.events["BossBubbleDestroyed"] == 0);

    field.shoot(2, 2, next);
    CHECK(field.picture() == ". . . . 1 2 3\n");  // what touched the bubble is knocked off
    CHECK(field.events["BossBubbleDestroyed"] == 1);
    field.run(300);
    CHECK(field.events["BossDefeated"] == 2);  // when he sets off, and when he has gone
}
