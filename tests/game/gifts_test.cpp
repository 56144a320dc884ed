/*
 * Tests the gifts of the game: the wheel of fortune, the toucan's reward and the daily bonuses. A
 * gift is paid into the saved state at once, while the lobby's texts follow when the prize
 * arrives, so many checks compare the two at different moments. Draws are made certain by
 * rewriting the rates in the player's own data, and days pass by restarting the game with a span
 * of seconds. Several tests also send the offline requests directly, to see that the rules hold
 * without the windows.
 */
#include "game/httpProtocol/requests/gifts.h"

#include <doctest/doctest.h>

#include <map>

#include "game/dataBase/advertising/advertising.h"
#include "game/dataBase/common/ceremony.h"
#include "game/dataBase/fortune/fortune.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/update_data_vo.h"
#include "game/game_notifications.h"
#include "game/views/windows/connection/connection_windows.h"
#include "game/views/windows/dailyBonus/daily_bonus_window.h"
#include "game/views/windows/fortune/fortune_wheel.h"
#include "game/views/windows/fortune/fortune_window.h"
#include "game/views/windows/rewards/reward_windows.h"
#include "game/views/windows/shop/shop_window.h"
#include "game/views/windows/tucan/tucan_reward_window.h"
#include "support/living.h"
#include "support/player.h"

using namespace game;
using platform::make;
using platform::parseJson;
using platform::Value;

namespace {

constexpr int day = 24 * 60 * 60, spinCost = 10;

// Goes through the Value form of the items to find the booster by name. The tests compare two
// results, so the stock at the start does not matter.
int stockOf(const LocalState& state, std::string_view booster) {
    return findEntry(toValue(state.items), booster).integer("count");
}

// One slot gets 100 and the others 0, which makes the draw certain. The change stays in the
// player's data until the wheel is rigged again.
void rigWheel(Player& player, std::size_t winner) {
    Value& slots = player.state().cms.edit("fortuna").edit("slots");
    for (std::size_t i = 0; i < slots.size(); ++i) slots.edit(i).set("rate", i == winner ? 100 : 0);
}

FortuneMediator& visitWheel(Player& player) {
    player.tap("btnFortune");
    return player.waitFor<FortuneMediator>();
}

// Returns when the window is gone, while the prize may still be on its way to the lobby. Whoever
// reads the lobby's texts has to wait for the ceremonies too.
void takePrize(Player& player) {
    player.waitFor<GoodJobMediator>();
    player.tap("btnGet");
    player.waitUntilGone<GoodJobMediator>();
}

}  // namespace

TEST_CASE("the wheel stops on the sector that is paid, and the lobby counts the prize when it arrives") {
    // The order is that of the slots in the data, since the index both rigs the wheel and is
    // compared with the sector at the pointer. Prizes that are neither coins nor spins leave both
    // numbers at zero.
    const struct {
        const char* words;
        int coins = 0, spins = 0;
    } prizes[] = {{"5 coins", 5},        {"a frog"},     {"10 coins", 10}, {"30\u00a0min of endless lives"},
                  {"a free spin", 0, 1}, {"a fireball"}, {"20 coins", 20}, {"100 coins", 100}};
    // Eight turns use eight of the 20 spins and win one back, so neither videos nor coins come
    // into play.
    Player player({.level = 11, .also = [](LocalState& state) { state.fortunaSpins = 20; }, .online = true});
    const FortuneMediator& window = visitWheel(player);
    player.picture("fortune");
    // A copy, not a reference: it must keep the stock from before the first turn.
    const LocalState before = player.state();
    for (std::size_t sector = 0; sector < std::size(prizes); ++sector) {
        CAPTURE(sector);
        const int coins = player.state().coins, spins = player.state().fortunaSpins;
        const std::string lives = player.text("txtLife");
        rigWheel(player, sector);
        player.tap("btnRoll");
        // The wheel is still turning at this moment, and the lobby must not give the prize away.
        player.wait(1.1);
        CHECK(player.text("txtMoney") == std::to_string(coins));
        CHECK(player.text("txtLife") == lives);
        if (sector == 0) player.picture("fortune-racing");
        // Both taps come during the turn and must do nothing. A second roll would cost another
        // spin, and closing would destroy the window that is used below.
        player.tap("btnRoll");
        player.tap("btnClose");
        player.waitFor<GoodJobMediator>();
        CHECK(window.wheel().sectorAtPointer() == static_cast<int>(sector));
        CHECK(player.reads(std::string("You win ") + prizes[sector].words + '!'));
        // The coins are already paid while the text still shows the old sum: in sector 0 the proxy
        // has 5 more than the lobby.
        CHECK(player.proxy<PlayerProxy>().coins() == coins + prizes[sector].coins);
        CHECK(player.text("txtMoney") == std::to_string(coins));
        CHECK(player.text("txtLife") == lives);
        // One spin is paid for the turn. In sector 4 the prize gives it back, and the count stays
        // as it was.
        CHECK(player.proxy<FortuneProxy>().getFreeSpinsCount() == spins - 1 + prizes[sector].spins);
        takePrize(player);
        player.waitUntil([&] { return !ceremonies().on(); });
        CHECK(player.text("txtMoney") == std::to_string(coins + prizes[sector].coins));
        // Sector 3 brings the endless lives, and they outlast the remaining turns, so the sign
        // stays for the sectors after it.
        CHECK((player.text("txtLife") == "∞") == (sector >= 3));
    }
    player.picture("fortune-won");
    CHECK(stockOf(player.state(), "Frog_Bubble") == stockOf(before, "Frog_Bubble") + 1);
    CHECK(player.state().unlimitLivesCount > 0);
}

TEST_CASE("after the free spins come videos, then coins, then the bank") {
    Player player(
        {.level = 11, .coins = 0, .also = [](LocalState& state) { state.fortunaSpins = 0; }, .online = true});
    visitWheel(player);
    rigWheel(player, 0);
    player.picture("fortune-video");
    // A failed video must not leave him without a way to turn. Closing and opening the window then
    // offers the videos again.
    player.facade.send(GameNotifications::ADV_VIDEO_FAILED);
    CHECK(player.canTap("btnRoll"));
    player.tap("btnClose");
    player.waitUntilGone<FortuneMediator>();
    visitWheel(player);
    player.outside.agrees = true;
    // Each video wins the 5 coins of sector 0. The loop ends when no more are offered, after two
    // of them: 2 * 5 = 10, exactly the price of one turn.
    while (player.state().checkActiveByAlias(AdvType::FORTUNE)) {
        CHECK_FALSE(player.visible("btnRoll"));
        player.tap("btnAd");
        takePrize(player);
    }
    REQUIRE(player.state().coins == spinCost);
    player.picture("fortune-coins");
    player.tap("btnRoll");
    player.wait(0.5);
    // The price leaves the lobby's text at once, unlike a prize, which waits for its arrival.
    CHECK(player.text("txtMoney") == "0");
    takePrize(player);
    CHECK(player.state().coins == 5);
    // Five coins are left and a turn costs ten, so the button leads to the shop. The request
    // itself refuses too, and takes nothing.
    player.tap("btnRoll");
    player.waitFor<ShopMediator>();
    CHECK(errorCodeOf(make<RequestFortuneOffline>()->loadData(Value::object())) == ServerErrorCode::NO_MONEY);
    CHECK(player.state().coins == 5);
    CHECK(player.state().fortunaSpins == 0);
}

TEST_CASE("many spins give the rates of the data") {
    constexpr int spins = 4000;
    Player player({.level = 11});
    std::map<int, int> drawn;
    for (int i = 0; i < spins; ++i)
        ++drawn[make<RequestFortuneOffline>()->loadData(parseJson(R"({"Adv": true})")).integer("rolled")];
    for (const Value& slot : player.state().cms["fortuna"]["slots"].items()) {
        // Rates are percentages: a rate of 10 expects 400 of 4000 draws and may miss by less than
        // 4 * 20 = 80. A slot with rate 0 would fail here, as 0 is not less than 0, so the data
        // needs a rate above zero in each slot.
        const double expected = spins * slot.number("rate") / 100;
        CHECK(std::abs(drawn[slot.integer("num")] - expected) < 4 * std::sqrt(expected));
    }
}

TEST_CASE("the wheel needs its level, its eight slots and the network") {
    CHECK_FALSE(Player({.level = 10}).visible("btnFortune"));

    Player player({.level = 11});
    // This player is not online. The window is opened directly, and it must give way to the
    // message about the network.
    openWindow<FortuneMediator>();
    player.waitFor<NoInternetMediator>();
    player.waitUntilGone<FortuneMediator>();
    CHECK(rewardsInWords({make<CoinsProduct>(22), make<ItemProduct>(1, "Frog_Bubble"),
                          make<FortuneProduct>(2)}) == "22 coins, a frog and 2 free spins");
    CHECK(rewardsInWords({make<CoinsProduct>(21)}) == "21 coins");

    // One slot instead of eight must switch the wheel off and leave a line in the log.
    transferData(parseJson(R"({"fortuna": {"slots": [{"num": 1}]}})"));
    CHECK_FALSE(player.proxy<FortuneProxy>().isEnable());
    CHECK(player.logged("it needs eight slots"));
}

TEST_CASE("the toucan dozes until his level is won, pays once, and is gone") {
    {
        // Level 9 is reached here but not yet won; the player below, at level 10, has won it. The
        // block ends this game before the next one starts.
        Player early({.level = 9});
        early.tap("tucan");
        early.waitForText("Opens after level 9");
        CHECK_FALSE(early.sees<TucanRewardMediator>());
    }
    Player player({.level = 10});
    player.tap("tucan");
    player.waitFor<TucanRewardMediator>();
    player.picture("toucan");
    player.tap("btnGet");
    player.wait(0.5);
    player.picture("toucan-flight");
    // Paid before the flight ends: the proxy has 110 while the text still says 100.
    CHECK(player.proxy<PlayerProxy>().coins() == 110);
    CHECK(player.text("txtMoney") == "100");
    player.waitUntil([&] { return player.text("txtMoney") == "110"; });
    player.waitUntil([&] { return !player.visible("tucan"); });

    player.killAndRestart();
    CHECK_FALSE(player.visible("tucan"));
    // Asks for the same reward again past the window; the saved state must refuse to pay it twice.
    make<RequestTucanRewardGetOffline>()->loadData(parseJson(R"({"alias": "level_9"})"));
    CHECK(player.state().coins == 110);
}

TEST_CASE("five daily bonuses come in turn, and a missed day starts the row again") {
    Player player({.level = 6,
                   .also = [](LocalState& state) { state.isFBRewardRecived = true; },
                   .connected = true,
                   .dailyBonus = true});
    // Takes the bonus of the given day by the named button or, when way is null, by a tap beside
    // the panel. The count of living objects is taken before closing, so that a command of the
    // buttons left alive afterwards would show.
    const auto take = [&](int today, const char* way) {
        CAPTURE(today);
        player.waitFor<DailyBonusMediator>();
        CHECK(player.text("today") == "Day " + std::to_string(today));
        if (today == 3) player.picture("daily");
        const test::Living before;
        way ? player.tap(way) : player.tap({20, 1130});
        player.waitUntilGone<DailyBonusMediator>();
        player.wait(1);
        CHECK(before.grown() != doctest::Contains("DailyBonusButtonsCommand"));
    };
    const LocalState before = player.state();
    player.outside.agrees = true;
    player.tap("selectAll");
    take(1, "btnTake");
    CHECK(player.outside.sheets.size() == 1);
    CHECK(player.proxy<PlayerProxy>().coins() == before.coins + 5);
    // A minute later it is still the same day, and no second bonus may come.
    player.restart(60);
    player.wait(2);
    CHECK_FALSE(player.sees<DailyBonusMediator>());

    // The map is walked in the order of its keys, so the days come as 2, 3, 4, 5. Closing the
    // window also counts as taking: the next day's number still goes up.
    for (const auto& [today, way] :
         std::map<int, const char*>{{2, "btnClose"}, {3, nullptr}, {4, "btnTake"}, {5, "btnTake"}}) {
        player.restart(day);
        take(today, way);
        // The endless lives come on day 4 and have run out by the restart a day later.
        CHECK((player.state().unlimitLivesCount > 0) == (today == 4));
    }
    // The sum over the five days; day 1 gave 5 of the 30.
    CHECK(player.state().coins == before.coins + 30);
    CHECK(player.state().fortunaSpins == before.fortunaSpins + 1);
    CHECK(stockOf(player.state(), "Panda_bubble") == stockOf(before, "Panda_bubble") + 1);

    // After the fifth day the row begins again. The restart after two days skips the second bonus,
    // so day 1 comes once more.
    player.restart(day);
    take(1, "btnTake");
    player.restart(2 * day);
    take(1, "btnTake");
}

TEST_CASE("daily bonuses begin when level 5 is won") {
    // At level 5 that level is still to be won; at level 6 it has been.
    for (const int level : {5, 6}) {
        CAPTURE(level);
        Player player({.level = level,
                       .also = [](LocalState& state) { state.isFBRewardRecived = true; },
                       .connected = true,
                       .dailyBonus = true});
        player.wait(2);
        CHECK(player.sees<DailyBonusMediator>() == (level == 6));
    }
}

TEST_CASE("a daily bonus that is taken after midnight is that day's") {
    Player player;
    // The second bonus, not yet taken and dated a day before the first date of the game. Dates are
    // in milliseconds, hence the factor.
    player.state().dailyGift = {2, false, Player::firstDate - day * 1000LL};
    make<RequestDailyOffline>()->loadData(Value::object());
    REQUIRE(player.state().dailyGift->status);
    CHECK(player.state().dailyGift->date >= Player::firstDate);
}

TEST_CASE("a daily bonus is paid once, whatever becomes of the push that tells of it") {
    for (const std::string fault : {"dropBefore", "dropAfter"}) {
        CAPTURE(fault);
        Player player({.level = 6,
                       .also = [](LocalState& state) { state.isFBRewardRecived = true; },
                       .connected = true,
                       .dailyBonus = true});
        player.waitFor<DailyBonusMediator>();
        // Announced before the tap that brings the error about.
        player.expectError("The connection was closed");
        player.outside.fault("mergeProgress", fault, 2);
        player.tap("btnTake");
        player.wait(1);
        // A minute later, on the same day: the bonus must neither be offered again nor be paid
        // twice, so the coins are up by 5 and not by 10.
        player.killAndRestart(60);
        player.wait(2);
        CHECK_FALSE(player.sees<DailyBonusMediator>());
        CHECK(player.state().coins == Saved().coins + 5);

        player.restart(day);
        player.waitFor<DailyBonusMediator>();
        // The bonus counted in spite of the fault; otherwise day 1 would come again.
        CHECK(player.text("today") == "Day 2");
    }
}
