/*
 * Plays levels through touches, keys and notifications, and at times by setting the cannon
 * directly, then checks the sling, the grid, the counters and the drawn pictures. Every case gets
 * a fresh GameRoom; it builds a level with play or begin, acts, and steps frames with run, because
 * shots, swaps and aim lines finish only as frames pass. The helpers record where the aim line is
 * drawn and where the ball flies, and measure one against the other.
 */
#include <doctest/doctest.h>

#include <algorithm>
#include <numbers>
#include <optional>

#include "game/dataBase/boosters/use_booster.h"
#include "game/game_notifications.h"
#include "game/mechanics/aim_line.h"
#include "game/mechanics/balls/base_bubble_process.h"
#include "game/mechanics/scoring.h"
#include "support/game_room.h"
#include "support/living.h"

using namespace game;
using platform::Value;
using tarvex::BubbleVarsComponent;
using tarvex::Entity;

namespace {

// The y axis points down, so a negative angle aims upwards; offsets added to it swing the aim to
// the sides.
constexpr double up = -std::numbers::pi / 2;
constexpr platform::Point girl{520, 980};

const LevelPicture small{R"(
    0 0 0 1 1 1 1 2 2 2 2
     0 0 1 1 1 2 2 2 0 0
    1 1 2 2 0 0 0 1 1 2 2)"};

// -2 stands for no ball, so that a missing ball fails a comparison of colours instead of being
// read through null.
int colorOf(const Entity* ball) { return ball ? ball->get<BubbleVarsComponent>()->color : -2; }

/// Where a point lies beside a way that was flown.
struct Beside {
    double aside = 1e9;
    double along = 0;
};
// Drops the point onto each leg, clamped to the leg's ends, and keeps the closest hit together
// with the length flown up to it. For the way (0,0), (0,10), (10,10) and the point (4,12), the
// first leg is about 4.5 away and the second 2, so aside is 2 and along is 10 + 4 = 14.
Beside besideWay(const std::vector<platform::Point>& way, platform::Point point) {
    Beside nearest;
    double flown = 0;
    for (std::size_t i = 1; i < way.size(); ++i) {
        const platform::Point leg = way[i] - way[i - 1];
        const double length = leg.length();
        // A ball that stood still between two frames gives a leg of no length, which would divide
        // by zero below.
        if (length <= 0) continue;
        const double along = std::clamp(dot(point - way[i - 1], leg) / length, 0.0, length);
        const double aside = distance(point, way[i - 1] + leg * (along / length));
        if (aside < nearest.aside) nearest = {aside, flown + along};
        flown += length;
    }
    return nearest;
}

/// Every place in which the player sees a leaf of the aim line, while they travel from one to the next.
std::vector<platform::Point> drawnLine(GameRoom& room) {
    std::vector<platform::Point> places;
    // The leaves move, so one frame shows only a few spots of the line; 25 frames together fill
    // the gaps between them.
    for (int frame = 0; frame < 25; ++frame, room.run(1)) {
        for (const auto& leaf : room.game()->cannon()->get<TravelersLineComponent>()->travelers) {
            const auto* place = leaf.entity->get<tarvex::TransformComponent>();
            if (place->visible) places.push_back(place->getPoint());
        }
    }
    return places;
}

/// Where the loaded ball is, frame by frame, until it has landed.
std::vector<platform::Point> flownWay(GameRoom& room, platform::Point aim) {
    // Held weakly, since the ball can be destroyed while frames run; the loop then ends instead of
    // reading a dead entity.
    const platform::Weak<Entity> ball(room.cannon()->target());
    std::vector<platform::Point> way;
    room.tap(aim);
    for (int frame = 0; frame < 300 && ball && !ball->has<tarvex::GridItemComponent>(); ++frame) {
        // Frames before the shot leaves are skipped, or the way would begin with the ball still
        // waiting in the sling.
        if (ball->has<tarvex::BulletComponent>())
            way.push_back(ball->get<tarvex::TransformComponent>()->getPoint());
        room.run(1);
    }
    return way;
}

}  // namespace

TEST_CASE_FIXTURE(GameRoom, "a player's touches aim, shoot, swap and rest") {
    play(small);
    REQUIRE(ready());

    SUBCASE("a shot leaves soon after the finger, pops its group, and the next ball comes") {
        const int balls = grid()->itemsCount(), shots = cannon()->ammo;
        // The middle of the lowest row is colour 0, so a straight shot with this colour completes
        // a group there.
        cannon()->target()->get<BubbleVarsComponent>()->color = 0;
        tap(towards(up));
        CHECK(sling()->rotation() == doctest::Approx(up).epsilon(0.01));
        int frames = 0;
        for (; cannon()->ammo == shots && frames < 60; ++frames) run(1);
        CHECK(frames <= 6);
        run(120);
        CHECK(grid()->itemsCount() < balls);
        CHECK(counters().shots == 1);
        CHECK(counters().ballsInCannon().current() == shots - 1);
        CHECK(ready());
    }
    SUBCASE("the girl's ball and the loaded one change places") {
        cannon()->target()->get<BubbleVarsComponent>()->color = 0;
        cannon()->next()->get<BubbleVarsComponent>()->color = 1;
        const auto colorOfTheLine = [this] {
            touch(platform::TouchPhase::hover, towards(up));
            run(2);
            return game()->cannon()->get<TravelersLineComponent>()->travelers.front().color;
        };
        tap(girl);
        CHECK(colorOf(cannon()->target()) == 1);
        CHECK(colorOfTheLine() == game()->colors()->getColorName(1));
        run(60);
        CHECK(cannon()->ammo == small.shots);
        application.stage().keyDown.dispatch({' ', U' '});
        CHECK(colorOf(cannon()->target()) == 0);
        CHECK(colorOfTheLine() == game()->colors()->getColorName(0));
        tap(girl);
        // Special balls stay where they are.
        cannon()->target()->get<BubbleVarsComponent>()->type = BubbleType::FROG;
        // The third swap has put colour 1 back into the sling, so a fourth that went through would
        // show 0 below.
        tap(girl);
        CHECK(colorOf(cannon()->target()) == 1);
    }
    SUBCASE("two quick touches are one shot") {
        for (int touch = 0; touch < 2; ++touch) tap(towards(up));
        run(60);
        CHECK(cannon()->ammo == small.shots - 1);
    }
    SUBCASE("a hand that taps beside the aiming finger shoots nothing, and does not turn the sling") {
        const platform::Point aim = towards(up - 0.5);
        touch(platform::TouchPhase::began, towards(up));
        touch(platform::TouchPhase::moved, aim);
        // The second finger goes down and up while the first still aims; its release must not
        // fire.
        touch(platform::TouchPhase::began, towards(up + 0.8), 2);
        touch(platform::TouchPhase::ended, towards(up + 0.8), 2);
        run(60);
        CHECK(cannon()->ammo == small.shots);
        // Now the second finger is still down when the first lifts: that shoots once, at the first
        // finger's angle.
        touch(platform::TouchPhase::began, towards(up + 0.8), 2);
        touch(platform::TouchPhase::ended, aim);
        touch(platform::TouchPhase::ended, towards(up + 0.8), 2);
        CHECK(sling()->rotation() == doctest::Approx(up - 0.5).epsilon(0.01));
        run(60);
        CHECK(cannon()->ammo == small.shots - 1);
    }
    SUBCASE("the panda lets three balls take turns, as long as there are three") {
        facade.send(InGameNotifications::USE_PANDA_BOOSTER);
        const auto swapped = [this](int shots) {
            while (cannon()->ammo > shots) game()->removeFirstBubble();
            // Colours equal to places make the order readable: 0123 becomes 1203, since the first
            // three move round by one and the fourth stays.
            for (int place = 0; place < shots; ++place)
                cannon()->getBubbleAt(place)->get<BubbleVarsComponent>()->color = place;
            tap(girl);
            std::string colors;
            for (int place = 0; place < shots; ++place)
                colors += std::to_string(colorOf(cannon()->getBubbleAt(place)));
            return colors;
        };
        CHECK(swapped(4) == "1203");
        CHECK(swapped(3) == "120");
        CHECK(swapped(2) == "10");
        CHECK(swapped(1) == "0");
    }
    SUBCASE("the slingshot does not turn down to the ground") {
        touch(platform::TouchPhase::hover, towards(0.1 - std::numbers::pi));
        run(2);
        CHECK(sling()->rotation() == doctest::Approx(up).epsilon(0.01));
    }
    SUBCASE("the panels above and below take no shots") {
        for (const platform::Point place : {platform::Point{300, 50}, {300, 1130}}) tap(place);
        run(60);
        CHECK(cannon()->ammo == small.shots);
    }
    SUBCASE("every reason against shooting has to go") {
        room()->pause();
        // Control is taken away during the pause, so that resuming lifts one of two reasons and
        // the other must still hold.
        game()->setControl(false);
        room()->resume();
        tap(towards(up));
        run(30);
        CHECK(cannon()->ammo == small.shots);
        CHECK_FALSE(game()->getProcess<TravelersProcess>()->working());
        game()->setControl(true);
        tap(towards(up));
        run(30);
        CHECK(cannon()->ammo == small.shots - 1);
    }
}

TEST_CASE_FIXTURE(GameRoom, "a shot flies along the leaves that are drawn, and bounces where they do") {
    play(small);
    // The small angle reaches the balls directly; 0.7 to either side goes by way of a wall.
    for (const double side : {0.1, 0.7, -0.7}) {
        CAPTURE(side);
        const platform::Point aim = towards(up + side);
        touch(platform::TouchPhase::hover, aim);
        run(30);
        const std::vector<platform::Point> line = drawnLine(*this), way = flownWay(*this, aim);
        REQUIRE_FALSE(way.empty());
        // aside keeps the worst distance of a leaf from the flown way, shown the farthest point
        // along it that the line reaches.
        double aside = 0, shown = 0;
        for (const platform::Point leaf : line) {
            const Beside it = besideWay(way, leaf);
            aside = std::max(aside, it.aside);
            shown = std::max(shown, it.along);
        }
        CHECK(aside < 6);
        // The line goes to the ball that is hit, or shows how the shot leaves the wall.
        const platform::Point outermost = std::ranges::max(
            way, {}, [&](platform::Point place) { return std::abs(place.x - way.front().x); });
        // With a bounce the outermost point is at the wall, and the line must go 40 past it;
        // without one that point lies near the landing, and 10 short of it is enough.
        const bool bounces = std::abs(side) > 0.5;
        CHECK(shown > besideWay(way, outermost).along + (bounces ? 40 : -10));
        stepUntil([this] { return ready(); });
    }
}

TEST_CASE_FIXTURE(GameRoom, "sling and girl show their balls, however fast the player changes them") {
    LevelPicture level = small;
    level.rows += "\n 3 4 3 4 3 4 3 4 3 4";
    play(level);
    facade.send(InGameNotifications::USE_PANDA_BOOSTER);
    run(1);
    // Equal counts and the right parent for each view together mean that the holder has all of
    // this ball's pictures and none left from another.
    const auto shows = [](platform::Container& holder, const Entity* ball) {
        const auto& views = ball->get<tarvex::ViewComponent>()->views();
        return holder.numChildren() == static_cast<int>(views.size()) &&
               std::ranges::all_of(views, [&](const auto& each) { return each.view->parent() == &holder; });
    };
    const auto add = [this] {
        facade.send(InGameNotifications::ADD_BUBBLE,
                    platform::make<AddBubbleVO>(BubbleType::TURTLE, "undefined"));
    };
    SUBCASE("a booster comes") { add(); }
    SUBCASE("a booster comes and goes") {
        add();
        facade.send(InGameNotifications::REMOVE_BUBBLE);
    }
    SUBCASE("a swap while the girl carries the next one") {
        tap(towards(up));
        // Eight frames are enough for the shot to leave but not for the next ball to arrive.
        run(8);
        CHECK(cannon()->ammo == level.shots - 1);
        tap(girl);
    }
    run(200);
    auto& room = *game()->graphics();
    CHECK(shows(*sling()->ballHolder(), cannon()->target()));
    CHECK(shows(room.child<tarvex::Composition2D>("cmpNextBubble.targetBubble"), cannon()->next()));
    CHECK(shows(room.child<tarvex::Composition2D>("thirdBubble"), cannon()->nextNext()));
}

TEST_CASE_FIXTURE(GameRoom, "a long level is shown from its top, and a touch skips that") {
    std::string rows;
    for (int line = 0; line < 20; ++line)
        rows += line % 2 ? " 0 0 1 1 2 2 0 0 1 1\n" : "2 2 0 0 1 1 2 2 0 0 1\n";
    for (const bool skip : {false, true}) {
        CAPTURE(skip);
        begin({rows});
        run(30);
        // A popup that comes and goes in the middle must not end the tour or hand over the sling
        // early.
        facade.send(GameNotifications::POPUP_OPENED);
        facade.send(GameNotifications::POPUP_CLOSED);
        CHECK(grid()->y > 400);
        CHECK_FALSE(sling()->active());
        if (skip) {
            // As a touch pad taps: down and up between two frames.
            point(platform::TouchPhase::began, {300, 500});
            point(platform::TouchPhase::ended, {300, 500});
        }
        // Counts on from the 30 frames already run.
        int frames = 30;
        for (; !ready() && frames < 1000; ++frames) run(1);
        CHECK(frames < (skip ? 150 : 400));
        CHECK(grid()->y == 0);
        CHECK(game()->graphics()->child("slingshot").y() > 800);
        const int shots = cannon()->ammo;
        shoot(up);
        CHECK(cannon()->ammo == shots - 1);
    }
}

TEST_CASE_FIXTURE(GameRoom, "shot boosters from the stock are paid when they are shot, bought ones are not") {
    play(small);
    std::vector<std::string> paid;
    facade.addListener(
        GameNotifications::USE_BOOSTER,
        platform::Callback<const platform::Notification&>::unowned([&](const platform::Notification& use) {
            paid.push_back(use.body<UseBoosterVO>()->boosterItem->alias());
        }));
    const auto add = [this](int type, bool stock) {
        facade.send(InGameNotifications::ADD_BUBBLE, platform::make<AddBubbleVO>(type, "undefined", stock));
    };
    const int shots = cannon()->ammo;

    // Each new booster goes into the sling in front of the earlier ones, so the turtle comes
    // before the frog.
    add(BubbleType::FROG, false);
    add(BubbleType::TURTLE, true);
    CHECK(counters().activeBulletBooster() == "Turtle_Bubble");
    CHECK(counters().ballsInCannon().current() == shots + 2);
    // Now the bought ball is in the sling and the turtle behind it. The removal must find the
    // turtle there and leave the frog as the next ball.
    add(BubbleType::SIMPLE_RANDOM, false);  // bought meanwhile
    facade.send(InGameNotifications::REMOVE_BUBBLE);
    CHECK(counters().activeBulletBooster().empty());
    CHECK(cannon()->target()->get<BubbleVarsComponent>()->type != BubbleType::TURTLE);
    CHECK(cannon()->next()->get<BubbleVarsComponent>()->type == BubbleType::FROG);
    CHECK(paid.empty());

    const auto fire = [this] {
        cannon()->direction = {0, -1};
        cannon()->fire = true;
        run(60);
    };
    // These two shots are the random ball and the frog, both bought, so nothing is paid.
    for (int i = 0; i < 2; ++i) fire();
    CHECK(paid.empty());
    add(BubbleType::FROG, true);
    fire();
    CHECK(paid == std::vector<std::string>{"Frog_Bubble"});
}

TEST_CASE_FIXTURE(GameRoom, "a booster in the sling is remembered, whatever comes between") {
    play(small);
    const auto add = [this](int type, bool stock) {
        facade.send(InGameNotifications::ADD_BUBBLE, platform::make<AddBubbleVO>(type, "undefined", stock));
    };
    add(BubbleType::TURTLE, true);
    add(BubbleType::FROG, false);  // bought with more shots
    CHECK(counters().activeBulletBooster() == "Turtle_Bubble");
    cannon()->direction = {0, -1};
    cannon()->fire = true;
    run(60);
    // The shot was the bought frog; the turtle from the stock is still waiting and has to stay the
    // active booster.
    CHECK(counters().activeBulletBooster() == "Turtle_Bubble");
    const int shots = cannon()->ammo;
    facade.send(InGameNotifications::REMOVE_BUBBLE);
    CHECK(counters().activeBulletBooster().empty());
    CHECK(cannon()->ammo == shots - 1);
}

TEST_CASE_FIXTURE(GameRoom, "a level leaves nothing behind, whenever it is left") {
    std::optional<test::Living> first;
    for (int round = 0; round < 12; ++round) {
        begin(small);
        // Of every three rounds one leaves at once, one right after a shot, and one after 100
        // frames without a shot.
        if (round % 3 != 0) run(100);
        if (round % 3 == 1) tap(towards(up + 0.3));
        room()->resetRoom();
        CHECK(game()->entitiesCount() == 0);
        CHECK_FALSE(counters().isActive());
        run(60);
        // The count of living objects starts only after six rounds, so that what is made once and
        // kept is already in it; six more rounds must add nothing.
        if (round == 5) first.emplace();
    }
    CHECK(first->grown() == "");
}

TEST_CASE_FIXTURE(GameRoom, "a level that cannot be built is given up, and the next one is played") {
    test::QuietLog log;
    // The case runs anew for each subcase, so every run breaks the level in one way only.
    Value broken = small.level();
    SUBCASE("two balls in one cell") {
        Value& balls = broken.edit("level").edit("graph");
        balls.push(Value(balls.at(0)));
    }
    SUBCASE("no shot") { broken.edit("level").set("queue", 0); }
    SUBCASE("no colour") { broken.edit("level").set("randomColors", 0); }
    begin(platform::make<tarvex::HexLevelDefinition>("test", broken));
    CHECK(log.errors > 0);
    CHECK_FALSE(room()->active());
    CHECK(game()->entitiesCount() == 0);
    play(small);
    CHECK(ready());
}

TEST_CASE_FIXTURE(GameRoom, "each star comes with the very point that the level names") {
    play(small);
    // Each limit is tried one point below and exactly on it: 299 still gives two stars, 300 gives
    // three.
    for (const auto& [points, stars] : {std::pair{99, 0}, {100, 1}, {199, 1}, {200, 2}, {299, 2}, {300, 3}}) {
        facade.model.get<GameRoomProxy>()->score().set(points);
        CHECK(counters().stars() == stars);
    }
}

TEST_CASE_FIXTURE(GameRoom, "the numbers of a match fade, and no aim line outlasts the last ball") {
    LevelPicture level = small;
    level.shots = 1;
    play(level);
    cannon()->target()->get<BubbleVarsComponent>()->color = 0;
    tap(towards(up));
    // Stays 1 if no number ever appears, so the last check also fails when none is shown.
    double faintest = 1;
    for (int frame = 0; frame < 120; ++frame) {
        run(1);
        game()->getProcess<ViewScoreProcess>()->forEach([&](Entity* number, ScoreTextComponent*) {
            faintest =
                std::min(faintest, number->get<tarvex::ViewComponent>()->views().front().view->alpha());
        });
        if (cannon()->ammo == 0 && frame > 20)
            REQUIRE_FALSE(game()->getProcess<TravelersProcess>()->working());
    }
    CHECK(faintest < 0.7);
}

TEST_CASE_FIXTURE(GameRoom, "the picture of the physics lies over the level when it is asked for") {
    play(small);
    const auto picture = game()->physicWorld()->debugDisplay();
    CHECK_FALSE(picture->visible());
    game()->setDebug(true);
    run(1);
    // The width shows that something has been drawn, not just that the picture is visible.
    CHECK((picture->visible() && picture->stage() && picture->width() > 500));
    room()->resetRoom();
    CHECK_FALSE(picture->stage());
}
