/*
 * Plays small boards, written as rows of text, and checks what balls do when a shot, the ice or
 * another ball reaches them. A GameField is built from the rows, shoot puts a ball into a given
 * cell, run lets frames pass, and then picture(), events, counted or the entities themselves are
 * asked. The number of frames is part of a test, for many effects take time. Entities that may
 * vanish are held by a Weak, which turns empty with them. Two tables near the end give each row a
 * subcase and a field of its own.
 */
#include <doctest/doctest.h>

#include "game/mechanics/balls/bees.h"
#include "game/mechanics/balls/boss.h"
#include "game/mechanics/balls/chicks.h"
#include "game/mechanics/balls/dragon.h"
#include "game/mechanics/balls/key_bubble.h"
#include "game/mechanics/balls/simple_bubble.h"
#include "game/mechanics/balls/snowball.h"
#include "game/mechanics/painter.h"
#include "game/mechanics/scoring.h"
#include "game/sounds/sounds.h"
#include "support/folder.h"
#include "support/game_field.h"
#include "tarvex/framework/audio/audio.h"

using namespace game;
using tarvex::Entity;

namespace {

// The seven t3 cells form a hexagon around cell {1, 1}. The tests read its colour at {2, 1}, one
// of its two lowest cells. Beside it stand the colours 1, 2 and 3, with 1 twice.
constexpr std::string_view hex = R"(
    . t3 t3 . 1 2 3
   t3 t3 t3 1 .
    . t3 t3 . .
)";

}  // namespace

TEST_CASE("a match counts for the quests") {
    GameField field("0 0 1");
    field.shoot(1, 0, 0);
    CHECK(field.picture() == ". . 1\n");
    // Two balls of the board and the shot itself.
    CHECK(field.counted["collect_all_ball"] == 3);
    CHECK(field.counted["ricochet"] == 0);
}

TEST_CASE("one lost cell opens a whole cage, and the last chick completes the goal") {
    GameField field({.rows = "t0 . . 1 . t3\n . . . . t3 t3", .mode = "save"},
                    {MechanicsEvents::CHICK_ADDED_TO_GOAL, MechanicsEvents::CHICKS_GROUP_RELEASED,
                     MechanicsEvents::ONE_OF_CHICKS_RELEASED, MechanicsEvents::RELEASE_CHICKS_GOAL_COMPLETE});
    // The single t0 and the three cells of t3 hold a chick each.
    CHECK(field.events["ReleaseChicksGoalInit"] == 4);

    const platform::Weak<Entity> chick(field.ball(1, 5));
    chick->destroy();
    field.run(5);
    CHECK(field.picture() == "t0 . . 1\n");
    // A destroyed chick leaves the grid but stays alive as an entity, so the Weak must still hold
    // it.
    CHECK(chick);
    CHECK(field.events["ChicksGroupReleased"] == 1);
    CHECK(field.events["OneOfChicksReleased"] == 3);
    // Three of four are free; the t0 that is left keeps the goal open until it is taken off the
    // grid below.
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
    // destroy() does not end a key: it stays while the ball at {1, 1} touches it, and only the
    // loss of that ball lets it go.
    CHECK(key->living());
    field.run(60);
    CHECK(field.events["RevokeFail"] == 0);

    field.ball(1, 1)->destroy();
    field.run(200);
    CHECK_FALSE(key);
    CHECK(field.events["RevokeFail"] == 1);
    CHECK(field.events["KeyUnlocked"] == 1);
    CHECK(field.counted["collect_key"] == 1);
}

TEST_CASE("the ice spares the key, and sets it free") {
    GameField field({.rows = ". . .\n . 1 *\n . .", .mode = "wheel"}, {MechanicsEvents::KEY_UNLOCKED});
    const platform::Weak<Entity> key(field.ball(1, 2));
    field.shoot(1, 0, -1, BubbleType::SNOWBALL);
    field.run(100);
    // Whether the key is still alive is asked first, because the other two conditions look into
    // it.
    CHECK((key && key->has<KeyBubbleComponent>() && !SnowballProcess::isFrozen(key.get())));
    field.run(400);
    CHECK(field.events["KeyUnlocked"] == 1);
}

TEST_CASE("the raven leaves his bubble when a shot has its colour") {
    GameField field({.rows = std::string(hex), .mode = "hit"},
                    {MechanicsEvents::BOSS_GOAL_INIT, MechanicsEvents::BOSS_BUBBLE_DESTROYED,
                     MechanicsEvents::BOSS_DEFEATED});
    field.run(200);
    CHECK(field.events["RavenGoalInit"] == 1);
    // A bubble that the raven sits in has 100 added to its colour: 103 means that he wears 3. A
    // result below 0 means that he is not there.
    const int own = field.grid->getItem(2, 1)->color() - 100;
    REQUIRE(own >= 0);

    // Any colour but his own will do: if he wears 1 the shot is a 2, and otherwise a 1.
    field.shoot(3, 1, own == 1 ? 2 : 1);
    int next = field.grid->getItem(2, 1)->color() - 100;
    CHECK(next != own);
    for (int more = 0; more < 10; ++more) {
        field.game->getProcess<BossProcess>()->switchColor();
        // exchange puts the new colour into next and hands back the old one, so each switch is
        // compared with the one just before it, and next is right for the final shot.
        const int former = std::exchange(next, field.grid->getItem(2, 1)->color() - 100);
        CHECK(next != former);
    }
    CHECK(field.events["BossBubbleDestroyed"] == 0);

    field.shoot(3, 0, next);
    CHECK(field.picture() == ". . . . 1 2 3\n");  // what touched the bubble is knocked off
    CHECK(field.events["BossBubbleDestroyed"] == 1);
    field.run(300);
    CHECK(field.events["BossDefeated"] == 2);  // when he sets off, and when he has gone
}

TEST_CASE("a wrong shot drives the raven into the bubble that he flies to, and he keeps that colour") {
    GameField field({.rows = std::string(hex), .mode = "hit"});
    // After 30 frames the raven is still on his way; the other tests wait 200 for him to settle.
    field.run(30);
    bool isSeen = false;
    const auto look = [&](Entity* raven, BossComponent*) {
        // He is visible as a figure of his own only in flight. Once he sits in a bubble he is
        // hidden, and the colour of the bubble shows him instead.
        isSeen = raven->get<tarvex::TransformComponent>()->visible;
    };
    const auto isWorn = [&] { return field.grid->getItem(2, 1)->color() >= 100; };
    field.shoot(3, 1, 1);
    field.game->getProcess<BossProcess>()->forEach(look);
    CHECK(isSeen);
    CHECK_FALSE(isWorn());

    field.run(20);
    field.game->getProcess<BossProcess>()->forEach(look);
    CHECK_FALSE(isSeen);
    CHECK(isWorn());
    // The wrong shot fell during the flight, so its change of colour is already in this value; no
    // second one may follow it.
    const int worn = field.grid->getItem(2, 1)->color();
    field.run(200);
    CHECK(field.grid->getItem(2, 1)->color() == worn);
}

TEST_CASE("the raven takes the lowest of his bubbles first") {
    GameField field({.rows = R"(
        . t3 t3 . . . 1
       t3 t3 t3 . . 1 1
        . t3 t3 . . . t3 t3
         . . . . . t3 t3 t3
        . . . . . . t3 t3)",
                     .mode = "hit"});
    field.run(200);
    // The second hexagon has its middle at {3, 6}, lower than the first with {1, 1}, and only the
    // lower one may wear a colour with 100 added.
    CHECK(field.grid->getItem(3, 6)->color() >= 100);
    CHECK(field.grid->getItem(1, 1)->color() < 100);
}

TEST_CASE("the raven takes another colour when his own has left the board") {
    GameField field({.rows = std::string(hex), .mode = "hit"});
    field.run(200);
    const auto worn = [&] { return field.grid->getItem(2, 1)->color() - 100; };
    // Three colours are on the board and each round clears the one he wears, so after two rounds
    // one is left and he has to have moved to it.
    for (int gone = 0; gone < 2; ++gone) {
        for (const tarvex::GridCell cell : {tarvex::GridCell{0, 4}, {0, 5}, {0, 6}, {1, 3}}) {
            Entity* ball = field.ball(cell.line, cell.order);
            // A cell may be empty already, from the round before or because its ball fell, so the
            // ball is tested before its colour is read.
            if (ball && ball->get<tarvex::BubbleVarsComponent>()->color == worn()) ball->destroy();
        }
        field.run(2);
        // A colour that is out of play has an empty name.
        CHECK(field.game->colors()->getColorName(worn()) != "");
    }
    CHECK(field.game->colors()->count() == 1);
}

TEST_CASE("a dragon in whose flight his colour has left the board lands in another") {
    // The dragon's ball is the only one of colour 2. The shot takes both 0s above it, the ball is
    // carried off, and with it the last 2 leaves the board.
    GameField field("0 0 1 1 1\n 2+1 . 1 1 1");
    field.shoot(1, 1, 0);
    field.run(1000);
    int landed = 0;
    field.grid->forEachItem([&](const tarvex::GridItemComponent* item) {
        // Each ball must have a colour that is still in play, the one that the dragon brought back
        // included.
        CHECK(field.game->colors()->getColorName(item->color()) != "");
        landed += item->owner()->has<DragonBlockerComponent>();
    });
    CHECK(landed == 1);
}

TEST_CASE("the last balls of a colour count, and pay in it, also when they fall") {
    GameField field("0 0 . 2 3\n 1 1");
    int colorless = 0;
    field.game->addListener(MechanicsEvents::SCORE_COLLECTED,
                            tarvex::EventBus::Listener::unowned([&](const Entity* record) {
                                // Counts the scores whose font does not belong to a colour. A
                                // colour must still be known when its last ball pays, even if that
                                // ball is only falling.
                                colorless += !record->get<ScoreComponent>()->font.starts_with("Points_");
                            }));
    field.shoot(0, 2, 0);
    field.run(300);
    // Without a colour that has left play, the test would not have reached the case it is about.
    REQUIRE(field.game->colors()->count() < 4);
    int counted = 0;
    for (const auto& [quest, times] : field.counted)
        if (quest.starts_with("collect_balls_") || quest == "collect_violet_ball") counted += times;
    // The shot and the two 0s match, and the two 1s below them fall: 3 + 2 = 5.
    CHECK(counted == 5);
    CHECK(colorless == 0);
}

TEST_CASE("a cage of three may have any shape") {
    CHECK(GameField({.rows = "t3 t3 t3 1", .mode = "save"}).picture() == "t3 t3 t3 1\n");
}

TEST_CASE("a crystal takes another colour after each shot") {
    GameField field("0+2 . 1 2 3 4");
    // The shots are 0, 1 and 0, placed one after another at the far end of the line. They make no
    // match and do not touch the crystal, so its change comes from the shot alone.
    for (const int order : {6, 7, 8}) {
        field.run(90);
        const int former = field.grid->getItem(0, 0)->color();
        field.shoot(0, order, order % 2);
        field.run(40);
        CHECK(field.grid->getItem(0, 0)->color() != former);
    }
}

TEST_CASE("a colour that has left play stays away, and lends its place to no ball") {
    GameField field("0 1 0 1");
    field.run(5);
    REQUIRE(field.game->colors()->count() == 2);
    // A snowball has no colour of its own. The -1 must not be taken for a free place among the
    // colours.
    CHECK(field.game->addBubble(BubbleType::SNOWBALL)->get<tarvex::BubbleVarsComponent>()->color == -1);
    field.game->startRiotOfColors({});
    CHECK(field.game->colors()->count() == 2);
}

TEST_CASE("a frozen ball that a mouse carries waits until it is put down") {
    GameField field("1 0 1 0 1\n 2 t21 2");
    const platform::Weak<Entity> ball(field.ball(1, 2));
    field.shoot(0, 5, 3);
    field.run(30);
    // The mouse has lifted the ball off the grid, which is the state that the ice has to cope
    // with.
    REQUIRE_FALSE(ball->has<tarvex::GridItemComponent>());
    // The ball is frozen by hand, so the moment falls exactly within the carrying.
    field.game->getProcess<SnowballProcess>()->handle(ball->add<SnowballVictimComponent>(), ball.get());
    field.run(2);
    // The ice must not finish a ball that is still being carried. It is put down later, and only
    // then does it fall.
    REQUIRE(ball);
    field.run(30);
    CHECK((ball && ball->has<tarvex::BubbleInTheFall>()));
}

TEST_CASE("what its holder lets go of falls, and no level waits for it") {
    for (const char* held : {"1+1", "t17", "t15", "t23"}) {  // dragon, fish urchin, line blast, queen
        CAPTURE(held);
        GameField field("0 0 1 1 1\n " + std::string(held) + " . 1 1 1");
        const platform::Weak<Entity> ball(field.ball(1, 0));
        field.shoot(1, 1, 0);  // what it hangs from goes
        field.run(10);
        REQUIRE((ball && !ball->has<tarvex::GridItemComponent>()));
        // The ball is off the grid, but a holder has it, so it does not fall and the level has to
        // wait for it.
        CHECK(tarvex::holderOf(ball.get()));
        CHECK_FALSE(ball->has<tarvex::BubbleInTheFall>());
        CHECK(field.game->ballsAtWork());

        auto* vars = ball->get<tarvex::BubbleVarsComponent>();
        // Turned into a plain wooden ball, it no longer has what its holder needs, and the event
        // makes the game set it up anew. The holder must let go within a frame, or the level would
        // wait without end.
        vars->type = BubbleType::WOODEN;
        vars->modifiers.clear();
        field.game->dispatch(tarvex::EngineEvents::ON_BUBBLE_GENERATION, ball.get());
        field.run(1);
        CHECK((!ball || ball->has<tarvex::BubbleInTheFall>()));  // one without a body is gone
        CHECK_FALSE(field.game->ballsAtWork());
        field.run(200);
        CHECK_FALSE(ball);
    }
}

TEST_CASE("what hangs from nothing falls, whoever took its hold away") {
    GameField field("0 1\n 1");
    // Both balls are destroyed directly and without a shot, so the fall may not depend on one
    // having landed.
    field.ball(0, 0)->destroy();
    field.ball(0, 1)->destroy();
    field.run(1);
    CHECK(field.picture() == "");
}

TEST_CASE("nothing changes in the ice") {
    GameField field("1+3 0 2\n . 2");
    const platform::Weak<Entity> ball(field.ball(0, 1));
    auto* ice = ball->add<SnowballVictimComponent>();
    // The ice lasts 100 frames. The first checks come after 60, while it still holds, and the last
    // after 120, when it has ended.
    ice->timeout = 100;
    field.game->getProcess<SnowballProcess>()->handle(ice, ball.get());
    // An undefined type offers the ball to whoever hands out types and modifiers, and in the ice
    // no one may take up the offer.
    ball->get<tarvex::BubbleVarsComponent>()->type = BubbleType::UNDEFINED;
    SUBCASE("no web creeps onto it") { field.shoot(1, 0, 1); }
    SUBCASE("whoever offers it leaves it as it is") {
        field.game->dispatch(tarvex::EngineEvents::ON_BUBBLE_GENERATION, ball.get());
    }
    field.run(60);
    CHECK(ball->get<tarvex::BubbleVarsComponent>()->modifiers.empty());
    CHECK(ball->has<SimpleBubbleComponent>());
    field.run(60);
    CHECK((!ball || !ball->has<SimpleBubbleComponent>()));  // it has dropped
}

TEST_CASE("a queen wakes three times, and then she leaves") {
    GameField field("0 1 2 3 4 0 1 2 3 4 0\n 1 2 3 4 0 t23 2 3 4 0\n0 1 2 3 4 0 1 2 3 4 0");
    const platform::Weak<Entity> queen(field.ball(1, 5));
    for (int wakes = 1; wakes <= 3; ++wakes) {
        CAPTURE(wakes);
        const auto* place = queen->get<tarvex::GridItemComponent>();
        REQUIRE(place);
        // The item is held by a Ref and its cell is copied first, because both are needed after
        // its ball has been destroyed.
        const platform::Ref<tarvex::GridItemComponent> held(place->getNeighbor(-1));
        const tarvex::GridCell beside{held->line(), held->order()};
        // Line -1 is the roof, which is left alone. Elsewhere the neighbour makes way for a shot
        // of colour 9, which is not on the board and so matches nothing when it lands beside her.
        if (beside.line >= 0) held->owner()->destroy();
        field.run(1);
        if (!field.grid->existItem(beside.line, beside.order)) field.shoot(beside.line, beside.order, 9);
        field.run(600);
        // She has to be alive after the first and the second waking, and gone after the third.
        CHECK(!!queen == (wakes < 3));
    }
}

TEST_CASE("a queen whom the same shot wakes and cuts off leaves her line's layer until she sleeps") {
    GameField field("0 1 2 3\n . 4\n. 4 t23");
    const platform::Weak<Entity> queen(field.ball(2, 2));
    // The shot touches the queen, which wakes her, and completes three 4s, one of which she hung
    // from. Both happen at once.
    field.shoot(3, 1, 4);
    field.run(1);
    CHECK(!queen->has<ViewLayerComponent>());
    field.run(600);
    REQUIRE(queen);
    CHECK(queen->has<ViewLayerComponent>());
}

TEST_CASE("a bee whose ball a shot takes goes on from where she is") {
    GameField field("1 2 1 2\n t23 1 2 1\n1 2 1 2\n 1 2 1");
    field.game->getProcess<BeeQueenProcess>()->activateQueen(field.ball(1, 0));
    std::map<int, platform::Point> places;
    double longestStep = 0;
    const auto fly = [&](int frames) {
        for (int i = 0; i < frames; ++i) {
            field.run(1);
            field.game->getProcess<BeeProcess>()->forEach([&](const Entity* bee, BeeComponent*) {
                const platform::Point place = bee->get<tarvex::TransformComponent>()->getPoint();
                // The first sight of a bee stores her place, so her first step is 0. After that
                // try_emplace leaves the stored place as it is and gives it back for the
                // comparison.
                platform::Point& former = places.try_emplace(bee->id(), place).first->second;
                longestStep = std::max(longestStep, distance(former, place));
                former = place;
            });
        }
    };
    while (places.empty()) fly(1);
    fly(25);
    // The whole line goes, whichever ball a bee has chosen in it. A bee that is put somewhere else
    // instead of flying on would show as one long step.
    for (int order = 0; order < 4; ++order) field.ball(2, order)->destroy();
    fly(60);
    CHECK(longestStep < 50);
}

TEST_CASE("a ball that takes its time tells once when it is done") {
    const std::pair<const char*, std::string_view> balls[]{{"t15", MechanicsEvents::BLAST_WORK_COMPLETE},
                                                           {"t19", MechanicsEvents::POISON_BURST_COMPLETE},
                                                           {"t23", MechanicsEvents::BEE_WORK_COMPLETE}};
    for (const auto& [ball, event] : balls) {
        CAPTURE(event);
        GameField field({.rows = "0 1 " + std::string(ball) + " 3 4 0 1 2 3 4 0\n 1 . . 4 0 1 2 3 4 0"},
                        {event});
        // The frog lands at {1, 1}, which touches the ball at {0, 2} and sets it off without a
        // matching colour.
        field.shoot(1, 1, -1, BubbleType::FROG);
        field.run(10);
        CHECK(field.game->ballsAtWork());
        CHECK(field.events[std::string(event)] == 0);
        field.run(600);
        // Exactly one: a ball that reports twice fails as surely as one that stays silent.
        CHECK(field.events[std::string(event)] == 1);
    }
}

TEST_CASE("a cell that two mice want goes to the one that started last") {
    GameField field({.rows = "0 1 2 0 1 2\n . . 3 . 2\n. . t21 . t21\n . . . 4",
                     .attributes = platform::Value::object({{"direction", "1.0"}})});
    field.shoot(0, 6, 0);
    field.run(120);
    // Turning clockwise, the left mouse would push the 3 from {1, 2} into {2, 3}, and the right
    // one the 4 from {3, 3} into the same cell. The 4 gets it, the 3 keeps its place, and the
    // right mouse's 2 moves on to {2, 5}.
    CHECK(field.picture() == "0 1 2 0 1 2 0\n . . 3\n. . t21 4 t21 2\n");
}

TEST_CASE("a line blast is heard, also when another ball sets it off") {
    GameField field("1 t15 2");
    int heard = 0;
    platform::Facade::instance().addListener(tarvex::AudioNotifications::INIT_SOUND,
                                             {field.game.get(), [&](const platform::Notification& sound) {
                                                  heard += sound.body<tarvex::InitSoundVO>()->soundURN ==
                                                           Sounds::SOUND_BOOSTER_BALLPLAZMA;
                                              }});
    // Destroyed directly, as another ball would do it, so the sound may not depend on a shot.
    field.ball(0, 1)->destroy();
    field.run(60);
    CHECK(heard == 1);
}

TEST_CASE("a shot that sets something off is no miss") {
    for (const std::string ball : {"t15", "t17", "t18"}) {  // line blast, fish urchin, mill
        CAPTURE(ball);
        GameField field({.rows = "1 " + ball}, {tarvex::EngineEvents::MISSED});
        // The 0 matches nothing on the board; only the special ball beside it keeps the shot from
        // being counted as missed.
        field.shoot(0, 2, 0);
        CHECK(field.events["missed"] == 0);
    }
}

TEST_CASE("a shot slides into a wheel from where it hit") {
    GameField field({.rows = ". . .\n . . .\n. . . . . . 1\n . . . . 0 * 2", .mode = "wheel"});
    const Entity* shot = field.shoot(3, 7, 3);
    const platform::Point hit = shot->get<tarvex::TransformComponent>()->getPoint();
    field.run(2);
    // Two frames later the ball may have moved a little, but it must not have jumped to the middle
    // of its cell.
    CHECK(distance(shot->get<tarvex::TransformComponent>()->getPoint(), hit) < 10);
}

TEST_CASE("any ball may wear anything, and the field comes to rest all the same") {
    for (const char* type :
         {"t6", "t9", "t10", "t14", "t15", "t17", "t18", "t19", "t21", "t23", "t26", "t0"}) {
        // Twelve types and four modifiers give 48 boards, also with pairs that no other test uses.
        for (const char* modifier : {"+1", "+2", "+3", "+4"}) {
            const std::string rows = std::string("0 1 2 0 1\n 1 2 ") + type + modifier + " 0";
            CAPTURE(rows);
            GameField field({.rows = rows, .mode = "save"});
            const test::QuietLog log;
            field.shoot(2, 2, 0);
            field.run(100);
            // Whatever the shot left is dropped as well, so each ball has to end its work in the
            // fall, within 600 frames and without a line in the log.
            field.game->gridProcess()->dropAllBubbles();
            field.run(600);
            CHECK_FALSE(field.game->ballsAtWork());
            CHECK(log.last == "");
        }
    }
}

namespace {

struct Shot {
    int line, order, color, type = BubbleType::SIMPLE;  // where it lands
};

/// One ball, what happens to it, and how the field looks after it: a picture, how many balls it has, or how
/// many shots are in the cannon.
struct Case {
    const char* name;
    const char* rows;
    std::vector<Shot> shots;
    // Counted from the last shot, after the single frame that follows each shot.
    int frames;
    const char* after;
    // Left empty, the count of the quest is not checked.
    const char* quest = "";
    int count = 0;
    platform::Value attributes{};
};

const platform::Value clockwise = platform::Value::object({{"direction", "1.0"}});
// With 2 the flask goes off at the second shot.
const platform::Value twoShots = platform::Value::object({{"bombTimer", 2}});

}  // namespace

TEST_CASE("special balls") {
    // Some results are sums. The hole counts 4: three shots and itself. The dragon's board has 9
    // balls and the shot; three 0s go and its own ball comes back, which leaves 7. The queen's has
    // 14 and the shot, and four bees leave 11. Round the mouse each neighbour moves one cell
    // clockwise: the 6 goes to where the 1 was, and the 1 to where the 2 was.
    const Case cases[]{
        {"wood stays when its neighbours go", "0 0 t6", {{1, 0, 0}}, 5, ". . t6\n"},
        {"wood falls when nothing holds it",
         "0 0 1\n t6",
         {{0, 3, 1}, {1, 1, 0}},
         200,
         ". . 1 1\n",
         "collect_wooden_ball",
         1},
        {"feathers open beside a shot", "1 t9", {{0, 2, 1}}, 5, "1 0 1\n", "collect_featherlock", 1},
        {"an opened ball is part of the match", "0 t9", {{1, 0, 0}}, 5, "", "collect_featherlock", 1},
        {"a web keeps its ball from a match", "0 0+3 1", {{1, 0, 0}}, 5, "0 0+3 1\n 0\n"},
        {"a match beside it tears a web", "0 0 1+3", {{1, 0, 0}}, 60, ". . 1\n"},
        {"a web spreads after a shot that tears none", "1+3 0", {{1, 1, 1}}, 60, "1+3 0+3\n . 1\n"},
        {"a fish urchin sleeps until a shot lands beside it",
         "1 t17 2 0\n 3 2 0",
         {{1, 3, 1}, {2, 1, 1}},
         60,
         "1 t17 2 0\n 3 2 0 1\n. 1\n"},
        {"a fish urchin takes its neighbours along, and what hung on them",
         "1 t17 2 0\n 3\n2",
         {{1, 1, 0}},
         60,
         ". . . 0\n",
         "collect_fish_ball",
         1},
        {"two fish urchins set each other off once",
         "1 t17 t17 1 1",
         {{1, 0, 0}},
         120,
         ". . . . 1\n",
         "collect_fish_ball",
         2},
        {"a line blast clears its line",
         "1 0 1 0 1\n t15 1 1 1",
         {{2, 0, 0}},
         60,
         "1 0 1 0 1\n",
         "collect_plasma_ball",
         1},
        {"a mill sends balls", "1 t18", {{0, 2, 0}}, 300, "23 shots", "collect_3extra_ball", 1},
        {"a mill goes when it is hit, and what hung on it falls",
         "1 . t18\n . 2",
         {{0, 3, 0}},
         5,
         "1 . . 0\n"},
        {"a black hole swallows three shots and goes",
         "1 t10 1",
         {{1, 1, 0}, {1, 1, 0}, {1, 1, 0}},
         130,
         "1 . 1\n",
         "collect_portal",
         4},
        {"a mask adds balls at the third shot", "t14 1 0", {{0, 3, 1}, {0, 4, 0}, {0, 5, 1}}, 10, "10 balls"},
        {"a dragon carries its ball back", "0 0 1 1 1\n 1+1 . 1 1 1", {{1, 1, 0}}, 1000, "7 balls"},
        {"poison infects the shot beside it", "t19 1", {{1, 0, 0}}, 60, "t19 1\n t19\n"},
        {"poison bursts as a group of four, and what hung on it falls",
         "t19 t19 t19 . 1\n . . 2",
         {{1, 0, 0}},
         120,
         ". . . . 1\n"},
        {"a flask darkens its line at the second shot",
         "t26 0 1 t6",
         {{0, 4, 0}, {1, 3, 1}},
         60,
         ". t10 t10 t10 t10\n . . . 1\n",
         "collect_portal",
         1,
         twoShots},
        {"a mouse turns its neighbours",
         "9 1 2 9\n 6 t21 3 9\n . 5 4",
         {{0, 4, 8}},
         80,
         "9 6 1 9 8\n 5 t21 2 9\n. 4 3\n",
         "",
         0,
         clockwise},
        {"a snake without its only head lets go",
         "0+4 0+5 1\n . 1",
         {{1, 0, 0}, {2, 0, 0}},
         5,
         ". 0 1\n . 1\n"},
        {"a snake keeps what it holds", "0+4 0+5 0+5 1", {{1, 1, 0}}, 5, "0+4 0+5 0+5 1\n . 0\n"},
        {"a queen wakes beside a shot", "1 2 1 2\n 2 t23 1 2", {{2, 1, 3}}, 10, "1 2 1 2\n 2 . 1 2\n. 3\n"},
        {"her four bees take a ball each", "1 2 1 2 1 2 1 2\n t23 . 1 2 1 2 1", {{1, 1, 3}}, 400, "11 balls"},
        {"a flask at 0 never goes off", "t26 0 1", {{0, 3, 0}, {0, 4, 1}}, 60, "t26 0 1 0 1\n"},
        {"a special ball keeps what it wears", "t6+3 1", {}, 5, "t6+3 1\n"},
        {"a fish urchin is one victim of the ice, however often the frost comes by",
         "t17 1 1 1 1 1 1 1 1",
         {{1, 0, -1, 103}},
         300,
         ""},
        {"ice drops a chain", "1 1 1 1\n 1 1 1", {{2, 1, -1, 103}}, 300, ""},
        {"the frog pops every colour that it touches", "0 0 1 1\n t6 . 1 1", {{1, 1, -1, 102}}, 10, ""},
    };
    for (const Case& one : cases) {
        // All rows share this one line, so doctest tells their subcases apart by name, and each
        // name has to be different.
        SUBCASE(one.name) {
            GameField field({.rows = one.rows, .colors = 1, .attributes = one.attributes});
            for (const Shot& shot : one.shots) {
                field.shoot(shot.line, shot.order, shot.color, shot.type);
                field.run(1);
            }
            field.run(one.frames);
            const std::string after(one.after);
            // The end of the text chooses what is compared: " balls" the number on the grid, "
            // shots" the ammunition, and anything else the picture.
            if (after.ends_with(" balls")) {
                // The roof has items of its own on line -1, and they are in the count of the grid.
                const int roof = field.grid->itemsOnLine(-1);
                CHECK(std::to_string(field.grid->itemsCount() - roof) + " balls" == after);
            } else if (after.ends_with(" shots")) {
                CHECK(std::to_string(field.game->ammo()) + " shots" == after);
            } else {
                CHECK(field.picture() == after);
            }
            if (*one.quest) CHECK(field.counted[one.quest] == one.count);
        }
    }
}

TEST_CASE("a fireball bounces off one wall, and burns on") {
    GameField field("0 1 2 3 4 0 1 2 3 4 0");
    field.game->addBubble(BubbleType::TURTLE);
    auto* gun = field.game->cannon()->get<tarvex::CannonComponent>();
    gun->start = {319, 800};
    // The direction has length 1 and goes 3 to the left for every 4 up, so from x 319 it passes x
    // 0 after climbing about 425 of the 800. It has to bounce before it can reach the first line.
    gun->direction = {-0.6, -0.8};
    gun->fire = true;
    field.game->getProcess<tarvex::CannonsProcess>()->callFireImmediately();
    field.run(200);
    // The line was full with 11 balls, so fewer means that the fireball still burned after the
    // wall.
    CHECK(field.grid->itemsOnLine(0) < 11);
}

TEST_CASE("shots in flight") {
    struct Flight {
        const char* name;
        const char* rows;
        int order, color, type;
        const char* after;
    };
    // These shots fly up from below instead of being put into a cell, so what they meet on the way
    // counts. The empty coil t30+4 becomes 3+4 when a 3 flies into it, but the frog passes through
    // and leaves it empty.
    const Flight flights[]{
        {"a fireball burns its way to the roof", "1 2 1 2\n 2 3 3 1\n1 2 1 2", 1, -1, BubbleType::TURTLE,
         "1 . 1 2\n . . 3 1\n. . 1 2\n"},
        {"a hole swallows what touches it", "1 t10 1", 1, 1, BubbleType::SIMPLE, "1 t10 1\n"},
        {"an empty coil takes the shot in", "1 t30+4 2", 1, 3, BubbleType::SIMPLE, "1 3+4 2\n"},
        {"the frog leaps through an empty coil", "1 t30+4 1", 1, -1, BubbleType::FROG, "1 t30+4\n"},
    };
    for (const Flight& flight : flights) {
        SUBCASE(flight.name) {
            GameField field(flight.rows);
            field.shootUp(flight.order, flight.color, flight.type);
            CHECK(field.picture() == std::string(flight.after));
        }
    }
}
