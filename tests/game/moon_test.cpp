#include <doctest/doctest.h>

#include "game/dataBase/common/user_control.h"
#include "game/dataBase/moon/moon_proxy.h"
#include "game/dataBase/moon/moon_unlock.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/update_data_vo.h"
#include "game/views/content_names.h"
#include "game/views/lobby/travel_buttons.h"
#include "game/views/map/map_screen.h"
#include "game/views/moon/moon_camera.h"
#include "game/views/moon/moon_screen.h"
#include "game/views/planet/planet_screen.h"
#include "game/views/splash_screen.h"
#include "game/views/windows/ask/ask_window.h"
#include "game/views/windows/chests/chest_reward_window.h"
#include "game/views/windows/level/won_windows.h"
#include "game/views/windows/messages/messages_window.h"
#include "game/views/windows/moon/moon_treasure_window.h"
#include "game/views/windows/moon/unlock_moon_window.h"
#include "game/views/windows/shop/shop_window.h"
#include "support/crowd.h"
#include "support/levels.h"

using namespace game;
using platform::Point;
using platform::Value;
using Names = GameNotifications;

namespace {

template <class Screen>
void arriveOn(Player& player) {
    player.waitFor<Screen>();
    player.waitUntilGone<SplashScreenMediator>();
    player.wait(0.5);
}

void flyToMoon(Player& player) {
    player.tap("btnMoon");
    arriveOn<MoonMediator>(player);
}

void waitAtLock(LocalState& state) {
    state.moonResults["moon_5"] = 100'000;
    state.lockedMoonEpisode = "moon_episode_2";
}

void lookAt(Player& player, Point place) {
    player.facade.view.get<MoonControlMediator>()->focus(place);
    player.wait(0.1);
}

/// The advance has ended with the window of this level.
void waitForAdvance(Player& player, const std::string& level) {
    player.waitUntil([&] { return player.windows().find("StartLevel") != std::string::npos; });
    CHECK(player.proxy<MoonMediatorProxy>().heroLevelPosition == level);
    CHECK(player.visible("hero")->x() == doctest::Approx(player.visible(level)->x()));
    CHECK(CommonProxy::userControlEnable());
}

}  // namespace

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
    player.tap("btnContinue");
    arriveOn<MoonMediator>(player);
    CHECK_FALSE(CommonProxy::userControlEnable());
    player.wait(4.4);
    player.picture("moon-advance");
    waitForAdvance(player, "moon_2");

    player.tap("btnClose");
    player.waitUntil([&] { return player.windows().empty(); });
    player.tap("btnWorld");
    arriveOn<PlanetMediator>(player);
    CHECK_FALSE(player.facade.view.has<MoonMediator>());
}

TEST_CASE("on the moon more shots are bought for coins, and giving up costs a balloon") {
    Player player({.level = 41, .moonLevel = 2});
    flyToMoon(player);
    player.tap("moon_2");
    startLevel(player, "moon_2");
    runOutOfShots(player);
    player.picture("moon-out-of-shots");
    player.tap("btnGoOn");
    player.waitUntil([&] { return player.windows().empty(); });
    CHECK(player.state().coins < 100);

    player.tap("btnExit");
    player.wait(1);
    player.picture("moon-quit");
    player.tap("btnEndGame");
    arriveOn<MoonMediator>(player);
    CHECK(player.state().balloons == 4);
    CHECK(player.state().lives == 5);
}

TEST_CASE("a crow waits for a level on the earth, and its window leads there") {
    Player player({.level = 42, .moonLevel = 4});
    flyToMoon(player);
    player.waitFor<UnlockMoonLevelMediator>();
    player.picture("moon-one-task");
    CHECK(player.reads("Finish level 44 on earth"));
    CHECK_FALSE(player.visible("btnBuy"));
    player.tap("btnClose");
    player.waitUntilGone<UnlockMoonLevelMediator>();
    player.picture("moon-crow");

    player.tap("crows_4");
    player.tap("btnSearch");
    arriveOn<MapMediator>(player);
    CHECK(player.visible("launcher_42"));

    Value won;
    won.edit("progress").edit("world_progress").edit("score").set("level_44", 100'000);
    transferData(won);
    player.facade.send(Names::OPEN_MOON);
    arriveOn<MoonMediator>(player);
    CHECK_FALSE(player.visible("crows_4"));
    waitForAdvance(player, "moon_4");
}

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
    CHECK(player.text("rewards") == "x25 x2");
    player.tap("btnTake");
    player.waitFor<UnlockMoonLevelMediator>();
    player.picture("moon-two-tasks");
    CHECK_FALSE(player.visible("treasure"));
    CHECK_FALSE(player.canTap("btnSearch"));
    CHECK(player.state().coins == 125);

    player.tap("btnBuy");
    player.wait(3.2);
    player.picture("moon-clouds-part");
    waitForAdvance(player, "moon_6");
    CHECK(player.state().coins == 105);
    CHECK_FALSE(player.visible("crows_6"));

    player.killAndRestart();
    flyToMoon(player);
    player.picture("moon-second");
    CHECK(player.windows().empty());
    CHECK(player.canTap("moon_6"));
    CHECK_FALSE(player.visible("clouds"));
}

TEST_CASE("friends stand on the moon, and one of them can chase the crow away") {
    Player player({.level = 50, .moonLevel = 5, .also = waitAtLock, .connected = true});
    takeGreetings(player);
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
    CHECK(player.state().coins >= 100);
}

TEST_CASE("a lock needs both of its tasks") {
    Player player({.level = 46, .moonLevel = 5, .coins = 19, .language = "de", .also = waitAtLock});
    flyToMoon(player);
    player.tap("btnBuy");
    player.waitFor<ShopMediator>().close();
    player.waitUntilGone<ShopMediator>();
    CHECK(player.state().coins == 19);

    player.state().coins = 20;
    transferData(Value::object({{"playerData", Value::object({{"coins", 20}})}}));
    player.tap("btnBuy");
    player.wait(1);
    player.picture("moon-paid-de");
    CHECK(player.state().coins == 0);
    CHECK_FALSE(player.canTap("btnBuy"));
    CHECK(player.canTap("btnSearch"));
    CHECK(player.visible("crows_6.crow_0"));
    CHECK_FALSE(player.visible("crows_6.crow_1"));
    CHECK(player.proxy<ProgressProxy>().moon().lastUnlockedLevel()->alias() == "moon_5");
}

TEST_CASE("leaving the moon in the middle of the advance leaves input on, and the hero where he was going") {
    Player player({.level = 50, .moonLevel = 5, .also = waitAtLock});
    flyToMoon(player);
    player.tap("btnBuy");
    player.wait(3);
    player.facade.send(Names::OPEN_PLANET);
    arriveOn<PlanetMediator>(player);
    CHECK(CommonProxy::userControlEnable());
    player.wait(8);
    flyToMoon(player);
    CHECK(player.windows().empty());
    CHECK(player.canTap("moon_6"));
}

TEST_CASE("the moon follows a finger as far as its edges, and its chests open") {
    Player player({.level = 60, .moonLevel = 10});
    flyToMoon(player);
    player.picture("moon-finished");
    const platform::DisplayObject& land = *player.visible("moonLand");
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
    CHECK(land.position() == Point{-784, 946});

    lookAt(player, {690, 636});
    player.tap("moon_episode_1.chest");
    player.tap("btnGet");
    player.waitUntilGone<ChestRewardMediator>();
    CHECK(player.state().coins > 100);
    CHECK_FALSE(player.visible("moon_episode_1.chest"));
}

TEST_CASE("after the moon's last level come its treasure and the end of the game") {
    Player player({.level = 60, .moonLevel = 10});
    startLevel(player, "moon_10");
    winLevel(player);
    player.tap("btnContinue");
    arriveOn<MoonMediator>(player);
    player.waitFor<GameEndMediator>();
    player.picture("moon-game-end");
    player.facade.view.get<GameEndMediator>()->close();
    player.tap("btnTake");
    player.waitUntilGone<MoonTreasureMediator>();
    CHECK(player.state().coins == 135);
    CHECK(player.windows().empty());
}
