// Children tap twice.

#include <doctest/doctest.h>

#include "album/steps.h"
#include "game/dataBase/boosters/boosters.h"
#include "game/dataBase/gameplay/current_level.h"
#include "game/dataBase/gameplay/level_vo.h"
#include "game/views/tutorial/comics_screen.h"
#include "game/views/tutorial/tutorial_window.h"
#include "game/views/windows/boosters/buy_booster_windows.h"
#include "game/views/windows/level/quit_window.h"
#include "game/views/windows/level/start_windows.h"
#include "game/views/windows/shop/shop_window.h"
#include "support/game_room.h"
#include "support/levels.h"

using namespace game;

namespace {

constexpr RoomInsides room;

/// Taps the first of these buttons that a finger can reach twice, at the pace of a child's finger.
bool tapTwice(Player& player, std::initializer_list<std::string_view> names) {
    // Lives across calls and test cases, so the pause runs through 8, 13, 18, 23 and 3 frames and
    // then starts again. A test run alone may therefore get other pauses than in the full run.
    static int taps = 0;
    for (const std::string_view name : names) {
        const auto place = Player::placeToTap(name);
        if (!place) continue;
        // The place is found once: the second tap lands there even if the button has gone by then,
        // on whatever lies behind.
        player.tap(*place);
        player.run(3 + 5 * (++taps % 5));
        player.tap(*place);
        return true;
    }
    return false;
}

/// Until he may shoot.
void goOn(Player& player) {
    // The condition acts as well as asks: while the level is not ready it double-taps one button
    // per call, trying the names in order, and returns false so that the state is asked afresh.
    player.waitUntil(
        [&] {
            if (player.proxy<CurrentLevelProxy>().completeEnable && room.ready() && !room.room()->paused())
                return true;
            if (tapTwice(player, {"card.btnContinue", "goal.txt", "btnPlay", "btnContinue", "btnGet",
                                  "btnClose", "btn"}))
                player.wait(0.5);
            return false;
        },
        60);
    // Gives a stray second tap time to become a shot before the callers read the counters.
    player.wait(1);
}

}  // namespace

TEST_CASE("whoever taps every button twice comes through the first fifteen levels without losing a shot") {
    Player player({.level = 0, .online = true});
    for (int level = 1; level <= 15; ++level) {
        // Also leads from the result of the last level over to the next, as winLevel below leaves
        // the player there.
        goOn(player);
        CHECK(player.proxy<CurrentLevelProxy>().alias() == "level_" + std::to_string(level));
        CHECK(room.counters().shots == 0);
        tapTwice(player, {"btnExit"});
        player.waitFor<LevelQuitMediator>();
        tapTwice(player, {"btnClose"});
        player.wait(1);
        CHECK(room.counters().shots == 0);
        winLevel(player);
    }
}

TEST_CASE("whoever buys a frog with two taps has it in the sling, or in stock, and not in the air") {
    // Without stock the tap on the booster opens the purchase window.
    Player player({.level = 12, .coins = 500, .also = [](LocalState& state) { state.items.clear(); }});
    startLevel(player, "level_12");
    tapTwice(player, {"booster2"});
    player.waitFor<BuyBoosterInGameMediator>();
    REQUIRE(tapTwice(player, {"panel.btn_1"}));
    player.wait(1);
    CHECK(!player.facade.view.has<BuyBoosterInGameMediator>());
    CHECK(player.state().coins < 500);
    CHECK(room.counters().shots == 0);
}

TEST_CASE("two taps in a level do what one does") {
    Player player({.level = 12});
    startLevel(player, "level_12");
    tapTwice(player, {"booster1"});
    player.wait(1);
    // If both taps counted, the turtle would be chosen and put back, and this would be empty.
    CHECK(room.counters().activeBulletBooster() == BoosterAlias::TURTLE);
    tapTwice(player, {"booster1"});
    player.wait(1);
    CHECK(room.counters().activeBulletBooster().empty());

    const platform::Weak<tarvex::Entity> next(room.cannon()->next());
    const platform::Rect place = room.game()->graphics()->child("swapTouchZone").getBounds(nullptr);
    for (int taps = 0; taps < 2; ++taps) {
        player.tap({place.x + place.width / 2, place.y + place.height / 2});
        player.run(10);
    }
    // One swap brings the next ball to the front; a second would have brought the old one back.
    CHECK(room.cannon()->target() == next.lock().get());
}

TEST_CASE("a second tap beside the cross of a window that has gone is no shot, unless it aims") {
    Player player({.level = 12});
    startLevel(player, "level_12");
    player.tap("btnExit");
    player.waitFor<LevelQuitMediator>();
    // Has to be read while the window stands, for value() throws if no button can be tapped.
    const platform::Point cross = Player::placeToTap("btnClose").value();
    player.tap(cross);
    player.wait(0.3);
    player.tap(cross - platform::Point{40, 0});
    player.wait(2);
    CHECK(room.counters().shots == 0);

    player.tap("btnExit");
    player.waitFor<LevelQuitMediator>();
    player.tap(cross);
    player.wait(0.3);
    // A drag of 80 counts as aiming, unlike the tap above, though both come 0.3 after the cross.
    player.swipe(cross, cross - platform::Point{80, 0});
    player.wait(2);
    CHECK(room.counters().shots == 1);
}

TEST_CASE("a second tap on the goal is no shot, unless it aims elsewhere") {
    for (const double beside : {0, 60, 200}) {
        CAPTURE(beside);
        Player player({.level = 12});
        player.facade.send(GameNotifications::PREPARE_LEVEL, platform::make<PrepareLevelVO>("level_12"));
        player.tap("btnPlay");
        player.waitUntil([&] { return player.visible("goal.txt"); });
        player.wait(1);
        const platform::Point goal{325, 530};
        player.tap(goal);
        player.wait(0.3);
        // Without this, a level not yet open to shots would pass the cases that expect none.
        REQUIRE(room.ready());
        player.tap(goal - platform::Point{0, beside});
        player.wait(1);
        // The comparison yields 0 or 1: at 0 and 60 no shot is expected, at 200 one.
        CHECK(room.counters().shots == (beside > 120));
    }
}

TEST_CASE("who taps a helper twice before the level takes it along") {
    Player player({.level = 24});
    player.facade.send(GameNotifications::PREPARE_LEVEL, platform::make<PrepareLevelVO>("level_22"));
    player.waitFor<StartLevelMediator>();
    player.wait(1);
    tapTwice(player, {"box1"});
    player.run(1);
    // A tick still there means that the second tap did not take the helper out again.
    CHECK(player.visible("box1.tick"));
}

TEST_CASE("two taps turn one page of a lesson") {
    Player player(album::lacking(7, {"turtle_booster"}));
    player.facade.send(GameNotifications::PREPARE_LEVEL, platform::make<PrepareLevelVO>("level_7"));
    player.waitFor<StartLevelMediator>();
    tapTwice(player, {"btnPlay"});
    auto& lesson = player.waitFor<TutorialMediator>();
    tapTwice(player, {"card.body.wellBack"});
    player.wait(1);
    // Required first, because lesson is a reference to the window and page() needs it alive.
    REQUIRE(player.sees<TutorialMediator>());
    CHECK(lesson.page() == "turtle_booster_2");
    tapTwice(player, {"card.btnContinue"});
    player.waitUntilGone<TutorialMediator>();
}

TEST_CASE("a second tap presses nothing that lies behind the window which the first has closed") {
    Player player(album::lacking(7, {"comics_2"}));
    startLevel(player, "level_7");
    winLevel(player);
    tapTwice(player, {"btnContinue"});
    player.waitFor<TutorialComicsMediator>();
    player.wait(8);  // it plays to its end
    tapTwice(player, {"btn"});
    player.waitUntilGone<TutorialComicsMediator>();
    player.wait(2);
    CHECK(player.sees<StartLevelMediator>());  // its button for friends lay there
}

TEST_CASE("a second tap below a window that the first has closed opens nothing of the lobby") {
    Player player({.level = 24});
    // Taken before the shop covers the button. The first tap there closes the shop, and the second
    // would open the wheel if it went through.
    const platform::Point wheel = Player::placeToTap("btnFortune").value();
    player.tap("btnAddMoney");
    player.waitFor<ShopMediator>();
    player.wait(1);
    player.tap(wheel);
    player.wait(0.3);
    player.tap(wheel);
    player.wait(2);
    CHECK(player.windows().empty());
}
