/*
 * Plays small levels and watches which colours the cannon's queue holds as the board changes. A
 * test draws a level as text, starts it with play, changes the board directly and runs a few
 * frames, since the queue follows the board only as the game runs. Places 0 and 1 of the queue
 * keep their colours where later ones may be changed. The last two tests leave the queue and cover
 * the debug cursor and the repair of unusable settings.
 */
#include <doctest/doctest.h>

#include <numbers>
#include <set>

#include "game/dataBase/update_data_vo.h"
#include "game/game_notifications.h"
#include "game/mechanics/balls/base_bubble_process.h"
#include "game/mechanics/colors_monitor.h"
#include "game/mechanics/debug_cursor.h"
#include "game/mechanics/settings.h"
#include "support/game_room.h"

using namespace game;
using platform::Value;
using tarvex::BubbleVarsComponent;
using tarvex::Entity;

namespace {

// Lets the tests read the queue by place, counted from 0, the next ball to be shot.
struct Cannon : GameRoom {
    int colorAt(int place) const { return cannon()->getBubbleAt(place)->get<BubbleVarsComponent>()->color; }
    // A set, so it tells which colours occur in the queue and not how often.
    std::set<int> queued() const {
        std::set<int> colors;
        for (int i = 0; i < cannon()->queueLength(); ++i) colors.insert(colorAt(i));
        return colors;
    }
};

}  // namespace

TEST_CASE_FIXTURE(Cannon, "levels choose how the colours of the ammunition follow each other") {
    LevelPicture level{"0 0 1 1 2 2 3 3 4 4 0"};
    level.shots = 60;
    for (const std::string_view sort : {AmmoSortMode::UNREPEATABLE, AmmoSortMode::ROYGBIV}) {
        CAPTURE(sort);
        level.sort = sort;
        play(level);
        int repeats = 0, jumps = 0;
        for (int i = 1; i < level.shots; ++i) {
            repeats += colorAt(i) == colorAt(i - 1);
            // The colours go round: after 4 comes (4 + 1) % 5 = 0. Anything else counts as a jump.
            jumps += colorAt(i) != (colorAt(i - 1) + 1) % 5;
        }
        CHECK(repeats == 0);
        // Checked both ways: the ordered mode has no jump, and the other must have at least one,
        // or the two modes could not be told apart.
        CHECK((jumps == 0) == (sort == AmmoSortMode::ROYGBIV));
    }
}

TEST_CASE_FIXTURE(Cannon, "the colours keep their turn when one of them has left the board") {
    LevelPicture level{"0 1 2 3 4 0 1 2 3 4 0"};
    level.shots = 30;
    level.sort = AmmoSortMode::ROYGBIV;
    play(level);
    // Places 2 and 7 hold the only balls of colour 2.
    for (const int order : {2, 7}) grid()->getItem(0, order)->owner()->destroy();
    run(2);
    for (int i = 2; i < level.shots; ++i) {
        const int following = (colorAt(i - 1) + 1) % 5;
        // The missing colour is stepped over: after 1 would come 2, so 3 is expected, and the rest
        // of the round stays as it was.
        CHECK(colorAt(i) == (following == 2 ? 3 : following));
    }
}

TEST_CASE_FIXTURE(Cannon, "nobody is handed a colour that has left the board") {
    play({"0 1 2 2 2 2 2 2 2 2 2"});
    CHECK(game()->colors()->count() == 3);
    CHECK(queued() == std::set{0, 1, 2});
    // Empties the line of one colour. The frames afterwards give the game the chance to notice and
    // recolour the queue.
    const auto clear = [this](int color) {
        for (int order = 0; order < 11; ++order) {
            const auto* item = grid()->getItem(0, order);
            if (item && item->color() == color) item->owner()->destroy();
        }
        run(2);
    };
    // The name is taken while the colour is still in play, for use after it has gone.
    const std::string gone = game()->colors()->getColorName(0);
    clear(0);
    CHECK(queued() == std::set{1, 2});
    // A ball of the lost colour that is added afterwards must not bring it back into the queue.
    game()->addBubble(BubbleType::SIMPLE, gone);
    CHECK(queued() == std::set{1, 2});
    clear(1);
    clear(2);  // the last colour stays, and the level goes on
    CHECK(game()->colors()->count() == 1);
    CHECK(queued().size() == 1);
}

TEST_CASE_FIXTURE(Cannon, "when a colour leaves the board, balls of other colours stay what they are") {
    play({"0 1 2 3 4 1 2 3 4 1 2"});
    // Both balls get colour 1 by hand, so the loss of colour 0 is no reason to touch them. The
    // count drops from five to four, and they must not be recoloured along with it.
    for (const int place : {0, 1}) cannon()->getBubbleAt(place)->get<BubbleVarsComponent>()->color = 1;
    grid()->getItem(0, 0)->owner()->destroy();
    run(2);
    CHECK(game()->colors()->count() == 4);
    for (const int place : {0, 1}) CHECK(colorAt(place) == 1);
}

TEST_CASE_FIXTURE(Cannon, "a colour stays in play while its last ball flies") {
    play({"0 1 1 2 2 1 1 2 2 1 1"});
    cannon()->target()->get<BubbleVarsComponent>()->color = 0;
    tap(towards(-std::numbers::pi / 2));
    while (game()->bulletsProcess()->bulletsCount() == 0) run(1);
    // The only ball of colour 0 on the board goes, so the flying one is now the last of its
    // colour.
    grid()->getItem(0, 0)->owner()->destroy();
    for (int frame = 0; frame < 120; ++frame) {
        run(1);
        // Checked in each frame, because the colour could be lost for a moment and return on
        // landing.
        REQUIRE(game()->colors()->count() == 3);
    }
    CHECK(grid()->itemsOnLine(1) == 1);
}

TEST_CASE_FIXTURE(Cannon, "the server's wish colours the balls that are not seen yet") {
    Value rows = Value::list();
    rows.push(Value::object({{"rate", "soon"}, {"s1", 1}}));  // makes no sense
    rows.push(Value::object({{"rate", 100}, {"s1", 0}, {"s2", 0}, {"s3", 100}}));
    facade.send(
        GameNotifications::DATA_TRANSFER,
        platform::make<UpdateDataVO>(Value::object({{GameScenarioProxy::GAME_SCENARIO.data(), rows}})));
    auto& proxy = *facade.model.get<GameScenarioProxy>();
    // The row whose rate is not a number has been dropped, and the other is kept.
    REQUIRE(proxy.scenario.size() == 1);

    LevelPicture level{"0 0 0 0 0 1 1 1 1 2 2"};
    level.colors = 3;
    play(level);
    CHECK(proxy.scenario.empty());
    // Colour 2 has two balls against five and four. Place 2 is the first that the wish may colour,
    // as the two before it are already seen.
    CHECK(colorAt(2) == 2);  // the rarest
    level.rows = "0 0 0 0 0 0 0 0 1 1 1";
    // The wish was used up by the first level, so the next one starts without any.
    play(level);
    CHECK(game()->scenario.empty());
}

TEST_CASE_FIXTURE(Cannon, "the debug cursor kills what it touches, and whatever hangs from that") {
    play({"1 . 0 0 0 1 1 1 1 2 2\n 2 . . . . . . . . 1"});
    game()->addProcess<CursorKillerProcess>();
    const int balls = grid()->itemsCount();
    run(2);
    // Touches the first ball of the top line. The one below hangs from it alone, so two balls go.
    tap({35, 180});
    run(2);
    CHECK(grid()->itemsCount() == balls - 2);
    // The tap killed but did not shoot: the ammunition is still whole.
    CHECK(cannon()->ammo == 20);
    room()->updateDebugEnabling();
    CHECK(sling()->active());
}

TEST_CASE("settings with which a level would never end are replaced") {
    test::QuietLog log;
    // Five values here are unusable, among them a word where an object belongs. The bubble's
    // radius and gap are sound, so the log must name the scroll speed but not the radius.
    const Value config = checkedMechanics(platform::parseJson(
        R"({"preview": {"scrollSpeed": 0, "notifyPosition": -500}, "hedgehog": {"recharge": 1},
            "aimLine": {"travelers": {"distance": 0}}, "penguin": "none", "bubble": {"radius": 28, "gap": 1}})"));
    CHECK(config["preview"].number("scrollSpeed") > 0);
    CHECK(config["preview"].number("notifyPosition") >= -100);
    CHECK(config["hedgehog"].integer("recharge") == 2);
    CHECK(config["aimLine"]["travelers"].number("distance") >= 1);
    CHECK(config["penguin"].integer("bubbles") > 0);
    CHECK(log.has("preview.scrollSpeed"));
    CHECK_FALSE(log.has("bubble.radius"));
}
