/*
 * Plays small levels drawn as text and checks what the engine makes of them. A `Field` builds its
 * level as soon as it is made; a test then shoots or drops balls, runs the engine for some steps,
 * and compares the picture, the counts or the order of the events. The later tests turn to
 * lifetime: they reset or rebuild the engine from inside its own events, also in the middle of
 * building, and look for anything left over. Listeners are unowned and hold references to locals,
 * so those must live as long as events may come.
 */
#include <doctest/doctest.h>

#include <optional>

#include "support/field.h"
#include "support/folder.h"
#include "support/living.h"

using namespace tarvex;

namespace {

// Minus a quarter turn: y grows downwards, so up is negative.
constexpr double up = -1.5707963267948966;

// Writes down which events come, in their order.
struct Heard {
    // The listeners keep `this`, so an object of this type must stay where it was made while the
    // engine may still send events.
    std::string names;
    Heard(Field& field, std::initializer_list<std::string_view> events) {
        for (const std::string_view name : events) {
            field.engine->addListener(name, Callback<Entity*>::unowned([this, name](Entity*) {
                                          names += (names.empty() ? "" : " ") + std::string(name);
                                      }));
        }
    }
};

}  // namespace

TEST_CASE("a shot pops its colour, and what hung from it falls") {
    struct Case {
        const char* name;
        const char* before;
        int color;
        const char* after;
        int falling;
    };
    // In the first field the shot meets the two 3s in the middle of the second line. The three
    // vanish, and the 1 below them has lost its hold, so it alone counts as falling; popped balls
    // do not. In the second field there is only one 3, and two of a colour stay. In the third the
    // shot meets no ball and takes the place under the roof where it arrives.
    const Case cases[] = {
        {"three of a colour, with a tail",
         "0 1 2 0 1 2 0 1 2 0 1\n"
         " 0 1 2 0 1 3 3 1 2 0\n"
         ". . . . . . 1 . . . .\n",
         3,
         "0 1 2 0 1 2 0 1 2 0 1\n"
         " 0 1 2 0 1 . . 1 2 0\n",
         1},
        {"two are too few",
         "0 1 2 0 1 2 0 1 2 0 1\n"
         " 0 1 2 0 3 1 0 1 2 0\n",
         3,
         "0 1 2 0 1 2 0 1 2 0 1\n"
         " 0 1 2 0 3 1 0 1 2 0\n"
         ". . . . . 3 . . . . .\n",
         0},
        {"an empty field: it sticks to the roof", "0 . . . . . . . . . .\n", 3, "0 . . . . 3 . . . . .\n", 0},
    };
    for (const Case& one : cases) {
        CAPTURE(std::string(one.name));
        Field field({one.before});
        field.shoot(up, one.color);
        CHECK(field.picture() == std::string(one.after));
        const auto* falling = field.engine->getProcess<FallBubblesProcess>();
        CHECK(falling->fallCount() == one.falling);
        // Long enough for what falls to be gone; the count must come down to nothing, not just
        // stop growing.
        field.run(300);
        CHECK(falling->fallCount() == 0);
    }
}

// The order of this list means nothing, since names are written down as the events come: AMMO
// stands last here but is heard second. Each subcase starts from the top with a new field.
TEST_CASE("the events of a landing come in their order") {
    const std::initializer_list<std::string_view> events = {
        EngineEvents::FIRE,
        EngineEvents::GRID_COLLIDE_START,
        EngineEvents::GRID_ITEM_CONNECTED,
        EngineEvents::GRID_MODIFIED,
        EngineEvents::GRID_COLLIDE_END,
        EngineEvents::GRID_COMBINED_BUBBLE,
        EngineEvents::BUBBLE_JOIN_TO_GRID,
        EngineEvents::FIND_SIMILAR_COLORS,
        EngineEvents::CHECK_ANCHOR_CONNECTION,
        EngineEvents::MISSED,
        EngineEvents::BULLETS_OVER,
        EngineEvents::AMMO,
    };
    Field field({"0 1 2 0 1 2 0 1 2 0 1"});
    Heard heard(field, events);
    SUBCASE("a miss") {
        field.shoot(up, 3);
        CHECK(heard.names ==
              "fire ChangesInAmmo collideStart gridItemConnected gridModified collideEnd GridCombinedBubble "
              "BubbleJoinToGrid findSimilarColors checkAnchorConnection missed bulletsOver");
    }
    SUBCASE("a miss that somebody takes back") {
        field.engine->addListener(EngineEvents::GRID_COMBINED_BUBBLE,
                                  Callback<Entity*>::unowned([&](Entity* grid) {
                                      // GRID_COMBINED_BUBBLE comes before the miss is announced,
                                      // so there is still time to take it back; then neither the
                                      // event nor the counter knows of it.
                                      field.engine->dispatch(EngineEvents::REVOKE_MISS, grid);
                                  }));
        field.shoot(up, 3);
        CHECK(heard.names != doctest::Contains("missed"));
        CHECK(field.grid->missed() == 0);
    }
    SUBCASE("a refused landing: the shot goes on and comes back from the floor") {
        int refusals = 0;
        field.engine->addListener(EngineEvents::GRID_COLLIDE_START,
                                  Callback<Entity*>::unowned([&](Entity* record) {
                                      // True for the first landing and false for the second. The
                                      // shot therefore passes on, returns from the floor, and
                                      // settles under the only line, which makes two lines and two
                                      // calls.
                                      record->get<CollisionComponent>()->breakConnection = refusals++ == 0;
                                  }));
        field.shoot(up, 3);
        CHECK(refusals == 2);
        CHECK(field.grid->linesCount() == 2);
    }
}

TEST_CASE("a field is hung so that its last lines show") {
    std::string rows;
    for (int i = 0; i < 12; ++i) rows += "0 1 2 0 1 2 0 1 2 0\n";
    Field field({rows});
    // Nine line distances and 20 more are meant to show. The offset is that height less the height
    // of the whole grid, so with twelve lines it is negative and the upper ones lie above the
    // view.
    const double visible = 9 * field.grid->lineDistance() + 20;
    CHECK(field.grid->viewOffsetY() == doctest::Approx(visible - field.grid->height()));
    // The roof is line -1 and has one item more than a line has cells. `linesCount` leaves it out,
    // but `itemsCount` does not.
    CHECK(field.grid->itemsOnLine(-1) == Field::cells + 1);
    CHECK(field.grid->linesCount() == 12);
}

TEST_CASE("dropping everything leaves the roof") {
    Field field({"0 1 2 0 1 2 0 1 2 0 1\n 0 1 2 0 1 2 0 1 2 0\n"});
    Heard heard(field, {EngineEvents::NOTHING_TO_DROP, EngineEvents::FALLING_BALLS_OVER});
    field.engine->gridProcess()->dropAllBubbles();
    // The balls leave the grid within one step, though they are still falling; only the items of
    // the roof remain.
    field.run(1);
    CHECK(field.grid->linesCount() == 0);
    CHECK(field.grid->itemsCount() == Field::cells + 1);
    field.run(300);
    // The second call finds the roof alone and reports that there is nothing to drop, instead of
    // announcing the end of a fall again.
    field.engine->gridProcess()->dropAllBubbles();
    field.run(2);
    CHECK(heard.names == "fallingBallsOver nothingToDrop");
}

TEST_CASE("a wheel turns at the push of a shot, and its hub stays") {
    Field field({R"(
        . . . . . . . . . . .
         . . . . . . . . . .
        . . . . 1 2 . . . . .
         . . . 1 * 2 . . . .
        . . . . 1 2 . . . . .
    )",
                 "wheel"});
    const Entity* hub = field.grid->wheelPivot();
    REQUIRE(hub);
    const Point at = hub->get<TransformComponent>()->getPoint();
    field.run(10);
    CHECK(hub->get<TransformComponent>()->getPoint() == at);
    CHECK(at.y == doctest::Approx(field.grid->cellCentre(3, 4).y - 50));
    // Aims from (325, 900) at a point 50 to the right of the hub and 60 below it. A shot through
    // the middle of the hub would have no lever to turn the wheel.
    field.shoot(std::atan2(at.y + 60 - 900, at.x + 50 - 325), 3);
    // Six balls, the hub and the shot: a wheel has no roof to be counted.
    CHECK(field.grid->itemsCount() == 8);
    field.run(30);
    // Only the size of the turn is checked, not its direction.
    CHECK(std::abs(field.grid->angle()) > 0.02);
    field.grid->forEachItem([&](GridItemComponent* item) {
        const Point drawn = item->owner()->get<TransformComponent>()->getPoint();
        // Takes the place where each ball is drawn after the turn and asks for the cell there. It
        // must be the ball's own, so the search for a cell has to follow the angle; otherwise
        // later shots would land in the wrong cells.
        const GridCell cell = field.engine->gridProcess()->getCell(field.grid, drawn.x, drawn.y);
        CHECK(cell == GridCell{item->line(), item->order()});
    });
}

TEST_CASE("a level that cannot be built leaves the engine ready for the next one") {
    test::QuietLog log;
    const LevelPicture good{"0 1 2 3 4"};
    Field field(good);
    struct Case {
        const char* reason;
        std::function<void(LevelPicture&)> spoil;
    };
    const Case cases[] = {
        {"Level mode Classic not supported.", [](LevelPicture& level) { level.mode = "Classic"; }},
        {"Требуемое количество (6)", [](LevelPicture& level) { level.colors = 6; }},
    };
    for (const Case& one : cases) {
        field.engine->reset();
        // Spoils a copy, so that the good picture is still whole for the build at the end of the
        // round.
        LevelPicture bad = good;
        one.spoil(bad);
        std::string error;
        try {
            field.build(bad);
        } catch (const platform::ThrowError& thrown) {
            error = thrown.what();
        }
        // The reason must stand at the very beginning. If nothing is thrown, `error` stays empty
        // and this fails as well.
        CHECK(error.find(one.reason) == 0);
        // What the failed build had already made must be gone without another reset, because the
        // good level is built straight after this.
        CHECK(field.engine->entitiesCount() == 0);
        field.build(good);
        CHECK(field.picture() == "0 1 2 3 4 . . . . . .\n");
    }
}

TEST_CASE("a level may be reset at any moment, a thousand times, and leaves nothing behind") {
    test::QuietLog log;
    const std::string_view moments[] = {EngineEvents::FIRE,
                                        EngineEvents::AMMO,
                                        EngineEvents::BULLET_COLLISION,
                                        EngineEvents::GRID_COLLIDE_START,
                                        EngineEvents::GRID_ITEM_CONNECTED,
                                        EngineEvents::GRID_MODIFIED,
                                        EngineEvents::GRID_COLLIDE_END,
                                        EngineEvents::GRID_COMBINED_BUBBLE,
                                        EngineEvents::BUBBLE_JOIN_TO_GRID,
                                        EngineEvents::FIND_SIMILAR_COLORS,
                                        EngineEvents::HIT_TARGET,
                                        EngineEvents::CHECK_ANCHOR_CONNECTION,
                                        EngineEvents::UNCONNECTED_GROUP,
                                        EngineEvents::GRID_ITEM_DISCONNECTED,
                                        EngineEvents::BULLETS_OVER,
                                        EngineEvents::BUBBLE_JUMP,
                                        EngineEvents::FALLING_BALLS_OVER,
                                        EngineEvents::COLORS_COLLECTION_COMPLETE};
    const LevelPicture level{R"(
        0 1 2 0 1 2 0 1 2 0 1
         0 1 2 0 3 3 0 1 2 0
        . . . . 1 . 1 . . . .
    )"};
    Field field(level);
    std::optional<test::Living> first;
    for (int round = 0; round < 1000; ++round) {
        // There are 18 moments, and every fifth round runs long. As 18 and 5 have no common
        // factor, each moment gets both long and short runs: round 0 is a long one with FIRE,
        // round 18 a short one.
        const std::string_view moment = moments[static_cast<std::size_t>(round) % std::size(moments)];
        field.engine->addListener(moment,
                                  Callback<Entity*>::unowned([&](Entity*) { field.engine->reset(); }));
        field.shoot(up, 3);
        // After 200 steps the falling is over; after 5 the reset that follows catches things in
        // motion.
        field.run(round % 5 == 0 ? 200 : 5);
        field.engine->reset();
        // The measure is taken only after ten rounds, so that whatever is made once and kept does
        // not look like growth. It is compared ten times, from round 99 to round 999, and at the
        // same point of the round: after the reset and before the next build.
        if (round == 10) first.emplace();
        if (round > 10 && round % 100 == 99) REQUIRE(first->grown() == "");
        field.build(level);
    }
    // Without its first letter the word is found in both spellings, "Error" and "error".
    CHECK(log.all() != doctest::Contains("rror"));
}

TEST_CASE("the next level may begin inside any event of the last one") {
    test::QuietLog log;
    // This level pops three balls and lets one fall, so that one shot brings the events of a hit
    // as well as those of a fall.
    const LevelPicture level{R"(
        0 1 2 0 1 2 0 1 2 0 1
         0 1 2 0 1 3 3 1 2 0
        . . . . . . 1 . . . .
    )"};
    for (const std::string_view moment :
         {EngineEvents::FIRE, EngineEvents::AMMO, EngineEvents::GRID_COLLIDE_START,
          EngineEvents::GRID_ITEM_CONNECTED, EngineEvents::GRID_COLLIDE_END,
          EngineEvents::BUBBLE_JOIN_TO_GRID, EngineEvents::HIT_TARGET, EngineEvents::GRID_ITEM_DISCONNECTED,
          EngineEvents::CHECK_ANCHOR_CONNECTION, EngineEvents::UNCONNECTED_GROUP, EngineEvents::BULLETS_OVER,
          EngineEvents::BUBBLE_JUMP, EngineEvents::FALLING_BALLS_OVER}) {
        CAPTURE(std::string(moment));
        Field field(level);
        int begun = 0;
        field.engine->addListener(moment, Callback<Entity*>::unowned([&](Entity*) {
                                      ++begun;
                                      field.engine->reset();
                                      field.build(level);
                                  }));
        field.shoot(up, 3);
        field.run(300);
        // The reset takes the listener away with the rest. Building connects items too, so with
        // GRID_ITEM_CONNECTED a listener that stayed would begin level after level.
        CHECK(begun == 1);
        REQUIRE(field.cannon->living());
        field.shoot(up, 3);
        // The second shot must play as in a fresh field: the 3s are gone and so is the 1 that hung
        // from them. A listener still at work would have put the full level back.
        CHECK(field.picture() == "0 1 2 0 1 2 0 1 2 0 1\n 0 1 2 0 1 . . 1 2 0\n");
    }
}

TEST_CASE("a level that is ended while it is built leaves nothing behind") {
    test::QuietLog log;
    const auto definition = make<HexLevelDefinition>("test", LevelPicture{"0 1 2 t3"}.level());
    for (const std::string_view moment : {EngineEvents::COLORS_MIXED, EngineEvents::GRID_ITEM_CONNECTED,
                                          EngineEvents::GRID_MODIFIED, EngineEvents::ON_BUBBLE_GENERATION,
                                          EngineEvents::BUILDING_COMPLETE, EngineEvents::GROUP_WAS_CREATED}) {
        // The roof has events of its own.
        for (const int when : {0, 3, 8}) {
            CAPTURE(std::string(moment));
            CAPTURE(when);
            // Made by hand and not through `Field`, which builds at once: the listener has to be
            // there before the first event of the building. The room and the length of a line are
            // set before the build.
            const auto engine = make<AimAndShoot>(make<BasePainter>());
            engine->prepareRoom({0, 0, Field::width, Field::height});
            engine->gridProcess()->setMaxLineLength(Field::cells);
            int times = 0;
            engine->addListener(moment, Callback<Entity*>::unowned([&](Entity*) {
                                    // Resets at the first, fourth or ninth time the event comes.
                                    // If it comes less often, the level is built to its end, and
                                    // `times` tells which of the two happened.
                                    if (times++ == when) engine->reset();
                                }));
            const GridComponent* grid = engine->buildLevel(*definition);
            // An ended build must return null and leave no entity; a finished one must do neither.
            // Both checks therefore compare with `times` and hold for either outcome.
            CHECK((grid == nullptr) == (times > when));
            CHECK((engine->entitiesCount() == 0) == (times > when));
            engine->dispose();
        }
    }
}

TEST_CASE("loose balls are announced once, also when their fall calls for the next check") {
    Field field({"0 . . . .\n 0 1 2 . .\n. 1 2 1 .\n"});
    std::vector<int> groups;
    field.engine->addListener(EngineEvents::UNCONNECTED_GROUP, Callback<Entity*>::unowned([&](Entity* group) {
                                  groups.push_back(group->get<UnconnectedGroupComponent>()->count());
                              }));
    // Asks for the next check while the group is still being taken apart, once for each ball that
    // comes loose. Balls already announced must not be found again as a second, smaller group.
    field.engine->addListener(EngineEvents::GRID_ITEM_DISCONNECTED, Callback<Entity*>::unowned([&](Entity*) {
                                  field.engine->dispatch(EngineEvents::CHECK_ANCHOR_CONNECTION,
                                                         field.grid->owner());
                              }));
    // This ball is the only one on the top line, so the three on each of the two lines below lose
    // their hold: one group of six. The check follows from the destruction itself, without a shot
    // or a step of the engine.
    field.grid->getItem(0, 0)->owner()->destroy();
    CHECK(groups == std::vector<int>{6});
}
