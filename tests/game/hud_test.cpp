// The panels over a level, and the raven beside it.

#include <doctest/doctest.h>

#include "game/dataBase/player/player_proxy.h"
#include "game/mechanics/balls/ball_ids.h"
#include "game/views/windows/boosters/buy_booster_windows.h"
#include "game/views/windows/level/lost_windows.h"
#include "game/views/windows/shop/shop_window.h"
#include "support/game_room.h"
#include "support/levels.h"

using namespace game;
using platform::TouchPhase;
using Names = InGameNotifications;

namespace {

constexpr RoomInsides room;

int stock(Player& player, std::string_view alias) {
    return player.proxy<BoostersProxy>().getItemByAlias(alias)->count();
}

int ballInSling() { return room.cannon()->target()->get<tarvex::BubbleVarsComponent>()->type; }

void shoot(Player& player) {
    player.waitUntil([] { return room.ready(); });
    const int before = room.game()->ammo();
    player.tap(platform::Point{330, 500});
    player.waitUntil([&] { return room.game()->ammo() < before; });
}

int count(Player& player, std::string_view name, const std::function<void()>& during) {
    int times = 0;
    const auto ear = platform::make<platform::Object>();
    player.facade.addListener(name, {ear.get(), [&times] { ++times; }});
    during();
    return times;
}

}  // namespace

TEST_CASE("shot boosters are armed, exchanged and taken back, and paid for only when they fly") {
    Player player({.level = 12, .also = [](LocalState& state) {
                       state.items = {{"Turtle_Bubble", 1}, {"Frog_Bubble", 2}, {"Panda_bubble", 2}};
                   }});
    startLevel(player, "level_12");
    const int shots = room.game()->ammo();
    player.picture("hud-level");

    player.tap("booster1");
    CHECK(ballInSling() == BubbleType::TURTLE);
    player.tap("booster2");
    CHECK(ballInSling() == BubbleType::FROG);
    CHECK(player.visible("booster2.used"));
    CHECK_FALSE(player.visible("booster1.used"));
    player.tap("booster2");
    CHECK(room.game()->ammo() == shots);
    CHECK(player.text("booster2.count") == "2");

    player.tap("booster1");
    player.tap("booster3");
    player.tap("booster3");
    CHECK(stock(player, BoosterAlias::PANDA) == 1);
    CHECK(player.visible("booster1.used"));
    CHECK(stock(player, BoosterAlias::TURTLE) == 1);
    player.wait(1);
    shoot(player);
    CHECK(stock(player, BoosterAlias::TURTLE) == 0);
    CHECK(player.visible("booster1.plus"));
    CHECK(player.visible("booster3.used"));

    player.facade.send(Names::ADD_BUBBLE, platform::make<AddBubbleVO>(BubbleType::FROG, "", false));
    const int withGift = room.game()->ammo();
    player.tap("booster2");
    player.tap("booster2");
    CHECK(room.game()->ammo() == withGift);

    player.facade.send(Names::BLOCK_CONTROL);
    player.facade.send(GameNotifications::DATA_UPDATED);
    player.facade.send(GameNotifications::POPUP_CLOSED);
    CHECK_FALSE(player.canTap("booster2"));
    CHECK_FALSE(player.canTap("btnExit"));
    player.facade.send(Names::UNBLOCK_CONTROL);
    player.tap("booster1");
    player.waitFor<BuyBoosterInGameMediator>();
}

TEST_CASE("a booster that has just been won is unveiled and used") {
    Player player({.level = 4});
    startLevel(player, "level_4");
    CHECK_FALSE(player.canTap("booster3"));
    winLevel(player);
    player.tap("btnContinue");
    player.waitUntil([&] { return player.canTap("btnPlay"); }, 30);
    const int given = stock(player, BoosterAlias::PANDA);
    player.tap("btnPlay");
    CHECK(count(player, Names::BOOSTER_SHOW_COMPLETE, [&] {
              player.waitUntil([&] { return player.visible("booster3.used"); });
              player.wait(1);
          }) == 1);
    CHECK(stock(player, BoosterAlias::PANDA) == given - 1);
    player.picture("hud-unveiled");
}

TEST_CASE("score, stars and goal follow the level, and a star tells its points") {
    Player player({.level = 26});
    startLevel(player, "level_25");
    const GameRoomProxy& level = room.counters();
    CHECK(player.text("goalsPanel") == "0/" + std::to_string(level.goal));
    level.goalProgress().set(level.goal + 2);
    CHECK(player.text("goalsPanel") == std::to_string(level.goal) + '/' + std::to_string(level.goal));

    level.score().set(level.silverScoreGoal);
    CHECK(player.text("scoreTxt") == groupedNumber(level.silverScoreGoal));
    player.wait(1);
    CHECK(player.visible("star2"));
    CHECK_FALSE(player.visible("star3"));

    const int shots = room.game()->ammo();
    const platform::Point third{387, 92};
    player.touch(TouchPhase::began, third);
    player.wait(0.7);
    CHECK(player.reads(groupedNumber(level.goldScoreGoal)));
    player.picture("hud-star");
    player.touch(TouchPhase::ended, third);
    player.wait(0.5);
    CHECK_FALSE(player.reads(groupedNumber(level.goldScoreGoal)));
    CHECK(room.game()->ammo() == shots);

    CHECK(count(player, Names::EXCLAMATION_COMPLETE, [&] {
              player.facade.send(Names::SHOW_BIG_TEXT, BigText::GREAT);
              player.wait(0.5);
              player.facade.send(Names::SHOW_BIG_TEXT, BigText::INCREDIBLE);
              player.wait(3);
          }) == 1);
}

TEST_CASE("when the shots run low the raven has a word, and more are offered once") {
    Player player({.level = 36, .language = "de"});
    startLevel(player, "level_33");
    throwShotsAway(player, 6);
    CHECK_FALSE(player.visible("outOfBubblesPopUp"));
    shoot(player);
    player.wait(2);
    CHECK(player.visible("enemyTooltip"));
    player.touch(TouchPhase::began, {420, 600});
    player.wait(0.3);
    player.picture("hud-offer");
    player.touch(TouchPhase::ended, {420, 600});
    player.wait(1);

    const int price = std::stoi(player.text("btnContinue.price")), shots = room.game()->ammo();
    player.tap("outOfBubblesPopUp.btnContinue");
    CHECK(player.proxy<PlayerProxy>().coins() == 100 - price);
    CHECK(room.game()->ammo() == shots + 5);
    CHECK_FALSE(player.canTap("outOfBubblesPopUp.btnContinue"));
    throwShotsAway(player, 2);
    player.wait(4);
    CHECK_FALSE(player.visible("outOfBubblesPopUp"));
    CHECK_FALSE(player.visible("enemyTooltip"));

    runOutOfShots(player);
    player.tap("btnClose");
    player.wait(1.9);
    CHECK(player.visible("raven.happy"));
    player.waitFor<LevelFailedMediator>();
}

TEST_CASE("the offer leads to the bank without coins, and goes when the level is won") {
    Player player({.level = 50, .coins = 0});
    startLevel(player, "level_48");
    throwShotsAway(player, 4);
    player.tap("outOfBubblesPopUp.btnContinue");
    player.waitFor<ShopMediator>();
    player.tap("btnClose");
    player.waitUntilGone<ShopMediator>();
    CHECK(room.game()->ammo() == 4);

    room.game()->dispatch(MechanicsEvents::KEY_UNLOCKED);
    CHECK_FALSE(player.canTap("outOfBubblesPopUp.btnContinue"));
    player.wait(0.55);
    CHECK(player.visible("raven.block"));
    CHECK(player.visible("throwingPaints.blue"));
    player.picture("hud-won");
}

TEST_CASE("only on the moon the raven wears a helmet") {
    for (const std::string alias : {"level_57", "moon_7"}) {
        Player player({.level = 60, .moonLevel = 8});
        startLevel(player, alias);
        CHECK((player.visible("raven_lianas.air_mask") != nullptr) == (alias == "moon_7"));
        player.picture("hud-" + alias);
    }
}
