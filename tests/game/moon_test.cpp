/*
 * Plays through the moon world as a scripted player: the flight there, levels, crow locks,
 * treasures, chests, friends and the end of the game. Each case builds its own Player from a start
 * state, so no progress passes from one case to the next. Taps alternate with waits, because
 * windows, flights and the hero's walk take game time. The checks read what is on screen, the
 * player's state or the requests that arrived outside, and waitForAdvance follows where a lock
 * opens or the hero moves on to a level.
 */
#include <doctest/doctest.h>

#include "game/dataBase/common/user_control.h"
#include "game/dataBase/moon/moon_proxy.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/texts/localized.h"
#include "game/dataBase/update_data_vo.h"
#include "game/game_notifications.h"
#include "game/views/lobby/travel_buttons.h"
#include "game/views/map/map_screen.h"
#include "game/views/moon/moon_camera.h"
#include "game/views/moon/moon_screen.h"
#include "game/views/planet/planet_screen.h"
#include "game/views/windows/ask/ask_window.h"
#include "game/views/windows/chests/chest_reward_window.h"
#include "game/views/windows/level/won_windows.h"
#include "game/views/windows/messages/messages_window.h"
#include "game/views/windows/moon/moon_treasure_window.h"
#include "game/views/windows/moon/unlock_moon_window.h"
#include "game/views/windows/shop/shop_window.h"
#include "support/levels.h"
#include "support/moon.h"

using namespace game;
using platform::Point;
using platform::Value;
using Names = GameNotifications;

namespace {

// Works only while the moon is on screen, since the camera is reached through its mediator. The
// short wait lets game time pass, so that a tap that follows finds things at their new place.
void lookAt(Player& player, Point place) {
    player.facade.view.get<MoonControlMediator>()->focus(place);
    player.wait(0.1);
}

/// Of a player or a friend, in its frame.
platform::Rect faceAt(Point middle) { return {middle.x - 28, middle.y - 28, 56, 56}; }

}  // namespace

// No moonLevel is given, so the moon starts untouched: moon_1 can be tapped and moon_2 is still
// shut. The case makes the whole round trip, and after each change of screen it checks that the
// mediator of the screen left behind is gone.
TEST_CASE("from the planet to the moon, into a level, on to the next, and home again") {
    Player player({.level = 41});
    flyToMoon(player);
    player.picture("moon-new");
    CHECK(player.windows().empty());
    CHECK_FALSE(player.canTap("moon_2"));

    player.tap("moon_1");
    startLevel(player, "moon_1");
    CHECK_FALSE(player.facade.view.has<MoonControlMediator>());
    player.picture("moon-level");
    winLevel(player);
    // Builds the text key from a suffix, so says("1") looks for the localized text of
    // level_complete_window_kessu_say_moon_1.
    const auto says = [&](const char* saying) {
        return player.reads(localized(std::string("level_complete_window_kessu_say_moon_") + saying));
    };
    // One of three sayings may appear, and each is accepted. The second pair of parentheses is
    // needed because doctest cannot take an || apart inside CHECK.
    CHECK((says("0") || says("1") || says("2")));
    player.tap("btnContinue");
    arriveOn<MoonMediator>(player);
    // On arrival the player has no control yet: the hero still has to walk to moon_2, and a tap in
    // that time must not interfere.
    CHECK_FALSE(CommonProxy::userControlEnable());
    player.wait(4.4);
    player.picture("moon-advance");
    waitForAdvance(player, "moon_2");

    // The advance ends with a window open. It has to be gone before btnWorld is tapped.
    player.tap("btnClose");
    player.waitUntil([&] { return player.windows().empty(); });
    player.tap("btnWorld");
    arriveOn<PlanetMediator>(player);
    CHECK_FALSE(player.facade.view.has<MoonMediator>());
}

// Two ways out of a level without more shots are tried in one run: paying to go on, and then
// leaving the same level.
TEST_CASE("on the moon more shots are bought for coins, and giving up costs a balloon") {
    Player player({.level = 41, .moonLevel = 2});
    flyToMoon(player);
    player.tap("moon_2");
    startLevel(player, "moon_2");
    runOutOfShots(player);
    player.picture("moon-out-of-shots");
    player.tap("btnGoOn");
    player.waitUntil([&] { return player.windows().empty(); });
    // The player starts with 100 coins when no other number is given. Only the fact of a payment
    // is checked here, not the price.
    CHECK(player.state().coins < 100);

    player.tap("btnExit");
    player.wait(1);
    CHECK(player.reads("You will lose a balloon."));
    player.picture("moon-quit");
    player.tap("btnEndGame");
    arriveOn<MoonMediator>(player);
    // Both counts are checked, since a quit on the moon takes a balloon and must leave all five
    // lives alone.
    CHECK(player.state().balloons == 4);
    CHECK(player.state().lives == 5);
}

// A check of the layout by rectangles: the 56 by 56 square around the middle of the frame must not
// touch the chest's text panel. A middle at {100, 200} gives the square {72, 172, 56, 56}.
TEST_CASE("the player's portrait hides no count on the moon") {
    Player player({.level = 60, .moonLevel = 3});
    flyToMoon(player);
    const platform::Rect count = player.visible("chest.textPanel")->getBounds(nullptr);
    CHECK_FALSE(count.intersects(faceAt(player.visible("player.frame")->localToGlobal({}))));
}

TEST_CASE("the hero makes room for a friend on his own marker") {
    const auto thanked = [](LocalState& state) { state.isFBRewardRecived = true; };
    Player player({.level = 60, .moonLevel = 1, .also = thanked, .connected = true});
    flyToMoon(player);
    const Point hero = player.visible("hero")->localToGlobal({});
    const Point beside = player.visible("btnHeart")->parent()->localToGlobal({});
    // The hero's body is taken as a box 50 wide, from hero.y - 130 to hero.y - 30. For a hero at
    // {300, 400} it covers x 275 to 325 and y 270 to 370, and the friend's face beside the heart
    // must stay outside it.
    CHECK_FALSE(faceAt(beside).intersects({hero.x - 25, hero.y - 130, 50, 100}));
}

TEST_CASE("a crow waits for a level on the earth, and its window leads there") {
    Player player({.level = 42, .moonLevel = 4});
    flyToMoon(player);
    // Nothing is tapped before this: the lock's window opens by itself on arrival. Later in the
    // case a tap on the crows brings it back.
    player.waitFor<UnlockMoonLevelMediator>();
    player.picture("moon-one-task");
    CHECK(player.reads("Finish level 44 on earth"));
    // This lock has one task only, the level on the earth, so there is nothing to buy.
    CHECK_FALSE(player.visible("btnBuy"));
    player.tap("btnClose");
    player.waitUntilGone<UnlockMoonLevelMediator>();
    player.picture("moon-crow");

    player.tap("crows_4");
    player.tap("btnSearch");
    arriveOn<MapMediator>(player);
    // The search ends at the level the player has reached, 42, and not at level 44 that the lock
    // asks for.
    CHECK(player.visible("launcher_42"));

    // Levels 42 to 44 are not played here. A score for level_44 is handed over as data, which is
    // enough for the lock to count it as won.
    Value won;
    won.edit("progress").edit("world_progress").edit("score").set("level_44", 100'000);
    transferData(won);
    player.facade.send(Names::OPEN_MOON);
    // The flight is followed step by step instead of through flyToMoon, to catch the moment when
    // the crows are still there although their task is done.
    player.waitUntil([&] { return player.visible("splash.night"); });
    player.waitUntil([&] { return player.visible("crows_4"); });
    // In a lock with two tasks crow_1 is the one that leaves when the coins are paid. This lock
    // has no price, so that crow must not appear.
    CHECK_FALSE(player.visible("crows_4.crow_1"));
    player.wait(1);
    player.picture("moon-crow-leaves");
    waitForAdvance(player, "moon_4");
    CHECK_FALSE(player.visible("crows_4"));
}

// Follows the order at the end of an episode: win, treasure, lock, payment, advance. Then it
// restarts to see that all of it was kept.
TEST_CASE("the last level of an episode brings its treasure and the lock, which coins open") {
    Player player({.level = 50, .moonLevel = 5});
    flyToMoon(player);
    player.tap("treasure");
    player.waitForText("A treasure for the last level here");
    player.wait(0.5);
    player.picture("moon-halfway");
    player.tap("moon_5");
    startLevel(player, "moon_5");
    winLevel(player);
    player.tap("btnContinue");

    player.waitFor<MoonTreasureMediator>();
    player.wait(0.5);
    player.picture("moon-treasure");
    // The first figure is coins: 100 + 25 makes the 125 that is checked after btnTake.
    CHECK(player.text("rewards") == "x25 x2");
    CHECK(player.text("txtMoney") == "100");  // they fly to the lobby, which counts them then
    player.tap("btnTake");
    player.waitFor<UnlockMoonLevelMediator>();
    player.picture("moon-two-tasks");
    CHECK_FALSE(player.visible("treasure"));
    // The lock's earthly task is level 48, and this player is already at level 50. Only the
    // payment is left, so the search is shut and crow_1 still sits there.
    CHECK_FALSE(player.canTap("btnSearch"));
    CHECK(player.state().coins == 125);
    // The state has the coins at once, while the number in the lobby catches up later and has to
    // be waited for.
    player.waitUntil([&] { return player.text("txtMoney") == "125"; });
    CHECK(player.visible("clouds"));
    CHECK(player.visible("crows_6.crow_1"));
    // If this stayed set, the treasure just taken would still count as one to show.
    CHECK_FALSE(player.proxy<MoonMediatorProxy>().needShowTreasure);

    player.tap("btnBuy");
    player.wait(3.2);
    player.picture("moon-clouds-part");
    waitForAdvance(player, "moon_6");
    // The lock costs 20 coins: 125 - 20 = 105.
    CHECK(player.state().coins == 105);
    CHECK_FALSE(player.visible("crows_6"));

    // The opened lock must outlive the end of the game: after the new start there is no window, no
    // cloud, and moon_6 can be tapped.
    player.killAndRestart();
    flyToMoon(player);
    player.picture("moon-second");
    CHECK(player.windows().empty());
    CHECK(player.canTap("moon_6"));
    CHECK_FALSE(player.visible("clouds"));

    // Played again, the level brings no second one.
    startLevel(player, "moon_5");
    winLevel(player);
    player.tap("btnContinue");
    player.waitFor<MoonMediator>();
    // Gives a second treasure the time to appear. Checked at once, its absence would prove
    // nothing.
    player.wait(2);
    CHECK_FALSE(player.sees<MoonTreasureMediator>());
}

// The third way through a lock: the request goes out from the lock's window, and the help comes
// back as a message after a restart ten minutes later.
TEST_CASE("friends stand on the moon, and one of them can chase the crow away") {
    Player player({.level = 50, .moonLevel = 5, .also = waitAtMoonLock, .connected = true});
    flyToMoon(player);
    player.tap("btnAsk");
    player.waitFor<AskMediator>();
    player.tap("row_0");
    player.tap("btnSend");
    player.waitUntilGone<AskMediator>();
    player.picture("moon-friends");
    CHECK(player.visible("btnHeart"));

    player.restart(10 * 60);
    player.waitFor<MessagesMediator>();
    player.tap("btnAccept");
    player.waitUntilGone<MessagesMediator>();
    flyToMoon(player);
    waitForAdvance(player, "moon_6");
    // The friend's help replaces the payment, so the 100 coins from the start must still be there.
    CHECK(player.state().coins >= 100);
}

// Starts one coin short of the price of 20. The first tap on btnBuy therefore leads to the shop
// and takes nothing; with exactly 20 the payment goes through and leaves 0.
TEST_CASE("a lock needs both of its tasks") {
    Player player({.level = 46, .moonLevel = 5, .coins = 19, .language = "de", .also = waitAtMoonLock});
    flyToMoon(player);
    player.tap("btnBuy");
    player.waitFor<ShopMediator>().close();
    player.waitUntilGone<ShopMediator>();
    CHECK(player.state().coins == 19);

    // The coins are set in two places: in the stored state, and through transferData for the game
    // that is already running.
    player.state().coins = 20;
    transferData(Value::object({{"playerData", Value::object({{"coins", 20}})}}));
    player.tap("btnBuy");
    player.wait(1);
    player.picture("moon-paid-de");
    CHECK(player.state().coins == 0);
    CHECK_FALSE(player.canTap("btnBuy"));
    CHECK(player.canTap("btnSearch"));
    // Each crow answers for one task. The paid one has left, while crow_0 waits for the level on
    // the earth, as 46 is still short of 48.
    CHECK(player.visible("crows_6.crow_0"));
    CHECK_FALSE(player.visible("crows_6.crow_1"));
    // Half a lock opens nothing: moon_5 stays the last unlocked level although the coins are
    // spent.
    CHECK(player.proxy<ProgressProxy>().moon().lastUnlockedLevel()->alias() == "moon_5");
}

// The same two tasks in the other order of completion, with level_48 really played. Back on the
// moon the lock opens without one more tap.
TEST_CASE("a lock that is paid first opens with the win on the earth") {
    Player player({.level = 48, .moonLevel = 5, .also = waitAtMoonLock});
    flyToMoon(player);
    player.tap("btnBuy");
    player.tap("btnSearch");
    arriveOn<MapMediator>(player);
    player.tap("launcher_48");
    startLevel(player, "level_48");
    winLevel(player);
    player.tap("btnContinue");
    arriveOn<MapMediator>(player);
    player.tap("btnClose");  // of the next level's window
    player.tap("btnWorld");
    flyToMoon(player);
    waitForAdvance(player, "moon_6");
}

TEST_CASE("the help of a friend that comes while the lock's window is open leaves nothing to pay for") {
    Player player({.level = 46, .moonLevel = 5, .also = waitAtMoonLock});
    flyToMoon(player);
    player.waitFor<UnlockMoonLevelMediator>();
    transferData(Value::object({{"moon_helper", Value::object({{"helper", "1002"}})}}));
    // No wait stands before these checks, so the open window has to change within transferData
    // itself. A button that lagged behind would let the player pay for a lock that is already
    // open.
    CHECK(player.visible("panel_2.check"));
    CHECK_FALSE(player.canTap("btnBuy"));
}

// doctest runs the body once for each SUBCASE, so both start from a fresh player.
TEST_CASE("a heart on the moon sends one life, and friends who are slow to answer keep nobody waiting") {
    Player player({.level = 50, .moonLevel = 4, .connected = true});
    SUBCASE("the heart") {
        flyToMoon(player);
        // The place is found once and touched directly, so the second tap lands there even if the
        // button has changed after the first.
        const Point heart = *Player::placeToTap("btnHeart");
        for (int tap = 0; tap < 2; ++tap) {  // both before the network can answer
            player.point(platform::TouchPhase::began, heart);
            player.point(platform::TouchPhase::ended, heart);
        }
        player.waitUntil([&] { return player.visible("mark") != nullptr; });
        // Leaves time for a second message to arrive before counting. REQUIRE then guards the
        // index into the list below.
        player.wait(2);
        REQUIRE(player.outside.received("sendMessage").size() == 1);
        CHECK(player.outside.received("sendMessage")[0]["alias"] == "send_life");
    }
    SUBCASE("the silence") {
        player.outside.fault("moonLeaderBoard", "silence");
        player.tap("btnMoon");
        // The leader board gives no answer, yet the level must be open to a tap within the limit
        // of 4. The count below shows that the request was not repeated meanwhile.
        player.waitUntil([&] { return player.canTap("moon_4"); }, 4);
        CHECK(player.outside.received("moonLeaderBoard").size() == 1);
    }
}

TEST_CASE("the moon follows a finger as far as its edges, and its chests open") {
    Player player({.level = 60, .moonLevel = 10});
    flyToMoon(player);
    const platform::DisplayObject& land = *player.visible("moonLand");
    // Swipes three times across the middle {325, 578}, each time over twice the given distance,
    // and waits for the land to come to rest. With {200, 300} that is up to 1200 by 1800 in all,
    // more than the 784 by 798 the land can move, so it surely reaches the edge.
    const auto fling = [&](Point by) {
        for (int i = 0; i < 3; ++i) player.swipe(Point{325, 578} - by, Point{325, 578} + by, 0.2);
        player.wait(2);
        return land.position();
    };
    CHECK(fling({200, 300}) == Point{0, 946});
    player.picture("moon-top-left");
    CHECK(fling({-200, -300}) == Point{-784, 148});
    CHECK(player.windows().empty());

    player.wait(6);
    player.facade.send(Names::NAVIGATION, LobbyNavigation::SCROLL_MOON_UP);
    player.wait(1.1);
    // Only the height changes: x stays at the edge where the last fling left it.
    CHECK(land.position() == Point{-784, 946});

    lookAt(player, {690, 636});
    player.tap("moon_episode_1.chest");
    player.tap("btnGet");
    player.waitUntilGone<ChestRewardMediator>();
    CHECK(player.state().coins > 100);
    CHECK_FALSE(player.visible("moon_episode_1.chest"));
}

// The level is started without a flight, and the win itself leads to the moon. What follows must
// come one at a time: the end of the game, the treasure, then the login.
TEST_CASE("after the moon's last level come the end of the game, its treasure, and only then a login") {
    Player player({.level = 60, .moonLevel = 10, .online = true});
    startLevel(player, "moon_10");
    winLevel(player);
    player.tap("btnContinue");
    arriveOn<MoonMediator>(player);
    player.waitFor<GameEndMediator>();
    CHECK(player.reads("The whole moon shines! Connect"));
    player.picture("moon-game-end");
    player.tap("btnReload");
    player.waitFor<MoonTreasureMediator>();
    // This text belongs to the login, which must not show while the treasure is open.
    CHECK_FALSE(player.reads("Play with the birds."));
    player.tap("btnTake");
    player.waitUntilGone<MoonTreasureMediator>();
    // 100 coins from the start and 35 from this treasure. The next check sees an empty screen, so
    // the login must come after the treasure window has gone, not together with it.
    CHECK(player.state().coins == 135);
    CHECK(player.windows().empty());
    player.picture("moon-finished");
    player.waitForText("Play with the birds.");
}
