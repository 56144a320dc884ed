// What each deed takes out of the player's stock and puts into it: exactly that, and nothing else. The whole
// stock is compared, so that a good that goes astray is noticed wherever it lands.

#include <doctest/doctest.h>

#include "album/steps.h"
#include "game/dataBase/boosters/boosters.h"
#include "game/httpProtocol/requests/auth.h"
#include "game/httpProtocol/requests/chests.h"
#include "game/httpProtocol/requests/gifts.h"
#include "game/httpProtocol/requests/meta_game.h"
#include "game/httpProtocol/requests/quests.h"
#include "game/httpProtocol/requests/shop.h"
#include "game/views/windows/boosters/buy_booster_windows.h"
#include "game/views/windows/shop/shop_window.h"
#include "support/ledger.h"
#include "support/levels.h"
#include "support/locks.h"

using namespace game;
using album::endlessLives;
using album::open;
using album::play;
using album::startWindow;
using test::Goods;

namespace {

// Without a free spin the roll has to be paid for in coins.
void noFreeSpin(LocalState& state) { state.fortunaSpins = 0; }

/// Then chance decides nothing.
void everySectorPaysSevenCoins(Player& player) {
    // Every slot gets the same prize, so it does not matter where the wheel stops. As a step it
    // stands before the one that opens the wheel, so that the window finds the changed rules.
    platform::Value& slots = player.state().cms.edit("fortuna").edit("slots");
    for (std::size_t i = 0; i < slots.size(); ++i)
        slots.edit(i).set("rewards", platform::parseJson(R"([{"type": "coins", "count": 7}])"));
}

// Goes with noFreeSpin: the paid spin is tested with neither a free one nor a video at hand, so
// that only coins can pay for it.
void noVideos(Player& player) {
    for (auto& views : player.state().advOfflineArray) views.countUse = 0;
}

// Only the deed is measured. Whatever the way costs or brings is in the stock before the first
// count, so a table row lists nothing of it. The wait at the end lets late payments land before
// the second count.
Goods changeBy(Player& player, const std::vector<album::Step>& way, const std::vector<album::Step>& deed) {
    for (const album::Step& step : way) step.take(player);
    const Goods before = Goods::heldIn(player.state());
    for (const album::Step& step : deed) step.take(player);
    player.wait(1);
    return Goods::heldIn(player.state()) - before;
}

}  // namespace

TEST_CASE("each ware is sold for the last coins, and for one coin less the bank opens") {
    struct Ware {
        std::string what;
        Saved saved;
        // A step is either the name of a button to tap or a function that gets the player.
        std::vector<album::Step> way;
        const char* button;
        int price;
        // What the ware adds, without its price; the price is taken off when the expected change
        // is worked out.
        Goods brings;
    };
    const Saved player{.level = 24};
    // Lives and balloons start at 1 and gain 4, so what is sold there is a refill to 5. More shots
    // bring nothing to the stock, so that row expects only the loss of 12 coins.
    const Ware wares[]{
        {"lives", {.level = 9, .lives = 1}, {"btnAddLife"}, "btnBuyFull", 12, {{"life", 4}}},
        {"balloons",
         {.level = 45, .balloons = 1},
         {album::toMoon(), "btnAddLife"},
         "btnBuyFull",
         12,
         {{"balloon", 4}}},
        {"more shots", player, {play("level_24"), runOutOfShots}, "btnGoOn", 12, {}},
        {"the gate", {.level = 40, .also = waitAtGate}, {}, "btnGet", 45, {{"open level", 1}}},
        {"the crow",
         {.level = 50, .moonLevel = 5, .also = waitAtMoonLock},
         {album::toMoon()},
         "btnBuy",
         20,
         {{"open level of the moon", 1}}},
        {"feathers", player, {"metaGameIcon", "feathersPanel"}, "btnBuy", 20, {{"feather", 10}}},
        {"a spin",
         {.level = 11, .also = noFreeSpin, .online = true},
         {everySectorPaysSevenCoins, noVideos, "btnFortune"},
         "btnRoll",
         10,
         {{"coins", 7}}},
        {"a helper before the level",
         player,
         {open<BuyBoosterStartLevelMediator>(BoosterAlias::PENGUIN)},
         "panel.btn",
         15,
         {{std::string(BoosterAlias::PENGUIN), 3}}},
        {"a helper in the level",
         player,
         {play("level_24"), open<BuyBoosterInGameMediator>(BoosterAlias::TURTLE)},
         "panel.btn_1",
         36,
         {{std::string(BoosterAlias::TURTLE), 5}}},
    };
    for (const Ware& ware : wares) {
        // With 12 coins for a price of 12 the purchase leaves none; with 11 it must change nothing
        // and open the bank.
        for (const int missing : {0, 1}) {
            CAPTURE(ware.what);
            CAPTURE(missing);
            // Each run needs its own copy, since the coins differ and the row is used twice.
            Saved saved = ware.saved;
            saved.coins = ware.price - missing;
            Player buyer(saved);
            const Goods change = changeBy(buyer, ware.way, {ware.button});
            // The paid spin wins coins as well: 7 - 10 leaves an expected change of -3.
            const Goods expected = missing > 0 ? Goods() : ware.brings - Goods{{"coins", ware.price}};
            CHECK(toJson(change.toValue()) == toJson(expected.toValue()));
            buyer.wait(1);
            // Checked in both runs, so a purchase that succeeds must not open the bank either.
            CHECK(buyer.sees<ShopMediator>() == (missing > 0));
        }
    }
}

TEST_CASE("what is free takes nothing, and what is spent goes once") {
    struct Deed {
        std::string what;
        Saved saved;
        std::vector<album::Step> way, deed;
        Goods change;
    };
    const std::string penguin(BoosterAlias::PENGUIN);
    // The rows tell when a thing is spent. A helper goes once the level is played, but not if a
    // second tap on its box takes the tick away. A life goes when the level is lost, not when it
    // starts: the helper rows start a level and list no life. Endless lives spare the life but not
    // the helper.
    const Deed deeds[]{
        {"the last free spin",
         {.level = 11, .online = true},
         {everySectorPaysSevenCoins, "btnFortune"},
         {"btnRoll"},
         {{"fortuna_spins", -1}, {"coins", 7}}},
        {"a helper comes along",
         {.level = 24},
         {startWindow("level_24"), "box1"},
         {"btnPlay", waitForFirstShot},
         {{penguin, -1}}},
        {"with endless lives, too",
         {.level = 24, .also = endlessLives},
         {startWindow("level_24"), "box1"},
         {"btnPlay", waitForFirstShot},
         {{penguin, -1}}},
        {"a helper is ticked, and left behind",
         {.level = 24},
         {startWindow("level_24"), "box1"},
         {"box1", "btnPlay", waitForFirstShot},
         {}},
        {"a lost level", {.level = 24}, {play("level_24")}, {loseLevel}, {{"life", -1}}},
        {"a lost level with endless lives",
         {.level = 24, .also = endlessLives},
         {play("level_24")},
         {loseLevel},
         {}},
    };
    for (const Deed& each : deeds) {
        CAPTURE(each.what);
        // A new player for each row, so no deed finds the stock changed by the one before.
        Player player(each.saved);
        CHECK(toJson(changeBy(player, each.way, each.deed).toValue()) == toJson(each.change.toValue()));
    }
}

TEST_CASE("a prize that is won once is paid once, however often it is asked for") {
    Player player({.level = 30, .feathers = 50});
    const platform::Value& rules = player.state().cms;
    // Rule appears in none of the parameters and cannot be deduced, which is why the calls below
    // spell out operator(). The name is the key under which the rules hold the alias; the request
    // gets it as "alias" in any case, even where the key is "quest_alias".
    const auto ask = [&]<class Rule>(const platform::Value& entry, const char* name) {
        CAPTURE(std::string(name));
        const auto data = platform::Value::object({{"alias", entry[name]}});
        for (const bool first : {true, false}) {
            // Counted anew for each asking, since the first one has already changed the stock.
            const Goods before = Goods::heldIn(player.state());
            platform::make<Rule>()->loadData(data);
            // The first asking must change the stock and the second must not, so one comparison
            // covers both.
            CHECK((Goods::heldIn(player.state()) != before) == first);
        }
    };
    ask.operator()<RequestChestRewarGetOffline>(rules["episode_chests"]["episodes"].at(0), "alias");
    ask.operator()<RequestTucanRewardGetOffline>(rules["tucan"]["levels"].at(0), "alias");
    ask.operator()<RequestMetaQuestDoneOffline>(rules["meta"]["metas"].at(1), "alias");
    ask.operator()<RequestGlobalQuestDoneOffline>(rules["global_quests"]["quests"].at(0), "quest_alias");
}

TEST_CASE("each friend who has come is paid for once") {
    Player player;
    const int before = player.state().coins;
    // The second answer names "a" again beside "b". Paid in full, the two would make 15 coins;
    // with "a" paid for already, only 5 more are due, 10 in all.
    for (const char* invited : {R"({"coins": 5, "users": ["a"]})", R"({"coins": 10, "users": ["a", "b"]})"})
        platform::make<RequestAuthOffline>()->loadData(
            platform::Value::object({{"invited", platform::parseJson(invited)}}));
    CHECK(player.state().coins == before + 10);
}

TEST_CASE("an order of the store is paid out once, however often it is told") {
    Player player;
    const auto order =
        platform::parseJson(R"({"store_id": "zq_bank_group_1", "order_id": "order 1", "token": "token 1"})");
    for (int told = 0; told < 2; ++told) {
        platform::make<RequestPaymentMobileOffline>()->loadData(order);
        // The check stands inside the loop: the first telling has to bring the coins to 130, and
        // the second, with the same order and token, has to leave them there.
        CHECK(player.state().coins == 130);
    }
}
