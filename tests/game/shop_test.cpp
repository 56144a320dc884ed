/*
 * Plays a customer of the shop and checks prices, purchases and discounts, both by what the screen
 * shows and by what the player owns afterwards. Content and rewards enter through transferData,
 * purchases through taps or notifications, and the proxies and labels then show the result. Each
 * case has a Player of its own, with 100 coins where no other number is given. In the online bank
 * the practice sheet stands for the store: its yes or no decides between the success and the
 * failure window, which has to be closed before the bank is opened again.
 */
#include "game/dataBase/shop/shop.h"
#include "game/game_notifications.h"

#include <doctest/doctest.h>

#include "game/controller/shop/buy_booster.h"
#include "game/dataBase/boosters/boosters.h"
#include "game/dataBase/discount/discount.h"
#include "game/dataBase/hearts/hearts.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/update_data_vo.h"
#include "game/httpProtocol/requests/shop.h"
#include "game/httpProtocol/rewards.h"
#include "game/screens.h"
#include "game/views/windows/discount/discount_window.h"
#include "game/views/windows/shop/purchase_result_windows.h"
#include "game/views/windows/shop/shop_window.h"
#include "support/levels.h"

using namespace game;
using platform::parseJson;
using platform::Value;

namespace {

void openBank(Player& player) {
    player.tap("btnAddMoney");
    player.waitFor<ShopMediator>();
}

}  // namespace

TEST_CASE("the catalogue prices every attempt, and keeps the usual bank beside the present one") {
    Player player;
    const auto& shop = player.proxy<ShopProxy>();
    CHECK(shop.lifesRefill().cost == refillCost());
    // Beyond the last attempt that has a price, that one stays.
    const Value attempts = contentFile("offline/cms.json")["level_failend"]["modes"].at(0)["attempts"];
    // Attempts count from 1 and the list from 0, so attempt 2 has the price at index 1. Attempt 7
    // falls back to index 3. The expected costs are read from the content, so new prices there do
    // not break the test.
    for (const auto& [attempt, priced] : {std::pair{2, 1}, {7, 3}})
        CHECK(shop.failEnd().getShopItem("classic", attempt)->cost ==
              attempts.at(priced)["object"].integer("cost"));
    CHECK(shop.failEnd().getShopItem("offer", 0));
    CHECK_FALSE(shop.failEnd().getShopItem("no such mode", 1));

    // The lot lists two items around a currency that the shop does not know. The unknown one is
    // dropped, and of the two items the later replaces the earlier, which leaves a single product,
    // second.
    transferData(parseJson(R"({"bank": {"options": {"active": [{"alias": "new", "receive": [
        {"type_currency": "item", "count": 1, "item_alias": "first"}, {"type_currency": "moon dust", "count": 1},
        {"type_currency": "item", "count": 2, "item_alias": "second"}]}]}}})"));
    const auto item = shop.bankActive().getItemByAlias("bank;new");
    REQUIRE(item);
    CHECK(item->location == "anywhere");
    REQUIRE(item->receive.size() == 1);
    CHECK(item->getProduct<ItemProduct>()->alias() == "second");
    CHECK_FALSE(shop.bankDefault().getItemByAlias("bank;new"));
    CHECK(shop.bankDefault().getItemByAlias("bank;zq_48h_unlim")->storeId() == "zq_48h_unlim");
}

TEST_CASE("boosters are bought for coins; who has too few sees the bank") {
    struct Case {
        std::string_view place, placement, alias, booster;
        int coins, coinsAfter, more;
    };
    // Turtle_Bubble_5 costs 36: with 36 coins nothing is left, with 35 nothing is bought.
    // Spirit_Bubble costs 20 - 2 = 18. In the last case the coins suffice, but the placement does
    // not fit the place, so neither a purchase nor the bank follows.
    for (const Case& one : {
             Case{"shop_items_ingame", "InGame", "Turtle_Bubble_5", "Turtle_Bubble", 36, 0, 5},
             Case{"shop_items_ingame", "InGame", "Turtle_Bubble_5", "Turtle_Bubble", 35, 35, 0},
             Case{"shop_items_startlevel", "StartLevelWindow", "Spirit_Bubble", "Spirit_Bubble", 20, 2, 3},
             Case{"shop_items_ingame", "StartLevelWindow", "Turtle_Bubble_5", "Turtle_Bubble", 50, 50, 0},
         }) {
        CAPTURE(one.coins);
        Player player({.level = 20, .coins = one.coins});
        const auto stock = [&] { return player.proxy<BoostersProxy>().getItemByAlias(one.booster)->count(); };
        const int before = stock();
        const auto item = player.proxy<ShopProxy>().boosters().getItem(one.place, one.alias);
        int ended = 0;
        const auto handle = tarvex::Progress::get(tarvex::Progress::ReadyListener::unowned([&] { ++ended; }));
        int reported = 0;
        player.facade.addListener(
            GameNotifications::SEND_ANALYTICS,
            platform::Callback<const platform::Notification&>::unowned([&] { ++reported; }));
        player.facade.send(GameNotifications::BUY_BOOSTER,
                           platform::make<BuyBoosterVO>(item, one.placement, handle));
        // The handle ends exactly once, whether or not anything is bought, so that whoever waits
        // for it can go on. Analytics hear of a purchase alone.
        CHECK(ended == 1);
        CHECK(reported == (one.more > 0 ? 1 : 0));
        CHECK(player.facade.view.has<ShopMediator>() == (one.coins < item->cost));
        player.wait(0.1);
        player.killAndRestart();
        CHECK(player.proxy<PlayerProxy>().coins() == one.coinsAfter);
        CHECK(stock() == before + one.more);
    }
}

TEST_CASE("asking the shop without buying ends its handle, and changes nothing") {
    Player player({.level = 20, .online = true});
    const auto stock = [&] { return player.proxy<BoostersProxy>().getItemByAlias("Turtle_Bubble")->count(); };
    const int before = stock();
    int ended = 0;
    const auto handle = tarvex::Progress::get(tarvex::Progress::ReadyListener::unowned([&] { ++ended; }));
    player.facade.send(GameNotifications::BUY_ITEM, platform::make<BuyItemVO>(handle));
    CHECK(ended == 1);

    Value answer;
    sendRequest<RequestBuyBooster>(
        {.data = Value::object({{"shopItem", "Turtle_Bubble_5"}, {"booster", "Turtle_Bubble"}}),
         .server = true,
         .onAnswer = platform::Callback<const Value&>::unowned([&](const Value& its) { answer = its; })});
    player.wait(0.1);
    CHECK(answer["boosters"].at(0).integer("count") == before + 5);
    // The answer counts five more boosters, but here it goes to the callback and not into the
    // game's data. So the stock stays as it was, and the price of 36 is not taken from the 100
    // coins.
    CHECK(stock() == before);
    CHECK(player.state().coins == 100);
}

TEST_CASE("a pack of coins is bought in the bank") {
    Player player({.level = 8, .online = true});
    openBank(player);
    player.picture("shop-bank");
    CHECK(player.text("lot_1") == "30 0.99\u00a0¤");
    // The last two numbers are the present and the former price: 19.99 is about 80% of 24.99,
    // hence −20%.
    CHECK(player.text("lot_5") == "900 + 6\u00a0h −20% 19.99\u00a0¤ 24.99\u00a0¤");

    // doctest runs the whole case anew for each SUBCASE, so the refusal below also begins with 100
    // coins.
    SUBCASE("and arrives") {
        player.tap("lot_4.btnBuy");
        CHECK_FALSE(player.canTap("lot_1.btnBuy"));
        player.wait(1);
        player.picture("shop-store");
        player.tap("practiceSheet.btnYes");
        player.waitFor<PurchaseSuccessMediator>();
        player.picture("shop-success");
        CHECK_FALSE(player.sees<ShopMediator>());
        CHECK(player.text("goods") == "x400 1\u00a0h");
        CHECK(player.text("description").starts_with("10\u00a0Mar\u00a02026,\u00a0"));
        CHECK(player.proxy<PlayerProxy>().coins() == 500);
        CHECK(player.proxy<HeartsProxy>().isUnLimit());
        player.tap("btnContinue");
        player.waitUntilGone<PurchaseSuccessMediator>();
    }
    SUBCASE("unless he thinks better of it; then he may try again") {
        player.tap("lot_1.btnBuy");
        player.tap("practiceSheet.btnNo");
        player.waitFor<PurchaseFailMediator>();
        player.picture("shop-fail");
        CHECK(player.state().coins == 100);
        player.tap("btnContinue");
        player.waitUntilGone<PurchaseFailMediator>();
        openBank(player);
        player.tap("lot_1.btnBuy");
        player.tap("practiceSheet.btnYes");
        player.waitFor<PurchaseSuccessMediator>();
        CHECK(player.state().coins == 130);
    }
}

TEST_CASE(
    "offline the bank shows the catalogue's prices and sells nothing; it hides what it could not give") {
    Player player({.level = 8, .language = "ru"});
    // This has to happen before the bank is opened. The packs behind the missing one move up: the
    // hour that comes with lot_4 in the online bank stands at lot_3 here, and nothing is left for
    // lot_6.
    player.state().cms.edit("bank_mobile").edit("entries").eraseAt(4);  // the smallest pack
    openBank(player);
    player.picture("shop-bank-ru");
    CHECK(player.text("lot_1") == "100 2,99\u00a0¤");
    CHECK(player.text("lot_3.addCount") == "1\u00a0ч");
    CHECK(player.text("lot_4.addCount") == "6\u00a0ч");
    CHECK(player.text("lot_5.addCount") == "24\u00a0ч");
    CHECK_FALSE(player.visible("lot_6"));
    CHECK(player.logged("zq_bank_group_1 is not in the catalogue"));

    player.tap("lot_1.btnBuy");
    player.waitUntilGone<ShopMediator>();
    CHECK(player.windows() == "NoInternetMediator");
    CHECK(player.state().coins == 100);
}

TEST_CASE("the bank shows the packs of the world that the player is in, the smallest first") {
    Player player({.level = 45});
    const auto& packs = player.proxy<ShopProxy>().bankDefault();
    // The items are shared with the catalogue, so these edits reach the bank. Group 1 now belongs
    // to the moon, group 2 to the earth, and group 3 gives 5 coins. The 5 come first, followed by
    // 100 on the earth, where the 30 are hidden, or by 30 on the moon, where the 100 are hidden.
    // Either way one pack is missing, so lot_6 stays empty.
    packs.getItemByAlias("bank;zq_bank_group_1")->location = BankItemLocation::MOON;
    packs.getItemByAlias("bank;zq_bank_group_2")->location = BankItemLocation::EARTH;
    packs.getItemByAlias("bank;zq_bank_group_3")->receive = {platform::make<CoinsProduct>(5)};
    std::string second = "100";
    SUBCASE("on the earth") {}
    SUBCASE("on the moon") {
        second = "30";
        startLevel(player, "moon_1");
    }
    screens::openBank();
    player.waitFor<ShopMediator>();
    CHECK(player.text("lot_1.txtCountCoins") == "5");
    CHECK(player.text("lot_2.txtCountCoins") == second);
    CHECK_FALSE(player.visible("lot_6"));
}

TEST_CASE("a discount is announced once, fills the packs, and ends with its own purchase") {
    Player player({.level = 20, .online = true});
    startLevel(player, "level_20");
    winLevel(player);
    player.tap("btnContinue");
    player.waitFor<DiscountWindowMediator>();
    // The discount has just been announced, so a second call declines.
    CHECK_FALSE(DiscountWindowMediator::openIfDue());
    player.picture("shop-discount");
    player.tap("btnOk");
    player.waitFor<ShopMediator>();
    player.picture("shop-bank-discount");
    CHECK(player.text("lot_3") == "180 + 90 50% more 4.99\u00a0¤");

    player.restart(60);
    player.tap("btnAddLife");
    player.tap("btnBuySale24");
    player.tap("practiceSheet.btnYes");
    player.waitUntil([&] { return player.proxy<HeartsProxy>().isUnLimit(); });
    // The unlimited lives are another purchase than the discount's own, so it stays active until
    // lot_3 is bought.
    CHECK(player.proxy<DiscountProxy>().isActive());
    player.tap("btnContinue");
    player.waitUntilGone<PurchaseSuccessMediator>();
    openBank(player);
    player.tap("lot_3.btnBuy");
    player.tap("practiceSheet.btnYes");
    player.tap("btnContinue");
    // The pack gives 180 + 90 = 270 on top of the first 100.
    CHECK(player.proxy<PlayerProxy>().coins() == 100 + 270);
    CHECK_FALSE(player.proxy<DiscountProxy>().isActive());
    player.restart();
    openBank(player);
    CHECK(player.text("lot_3") == "180 4.99\u00a0¤");
}

TEST_CASE("a discount counts down, and says when it is over") {
    Player player;
    const auto& discount = player.proxy<DiscountProxy>();
    std::string heard;
    using Listener = platform::Callback<const platform::Notification&>;
    // Days, hours, minutes and seconds are joined without a separator, the days with one digit and
    // the rest with two. 90061 seconds are 86400 + 3600 + 60 + 1, and the first tick, one second
    // later, is heard as 1010100.
    player.facade.addListener(GameNotifications::DISCOUNT_TICK, Listener::unowned([&] {
                                  heard += discount.daysTxt() + discount.hoursTxt() + discount.minutesTxt() +
                                           discount.secondsTxt() + " ";
                              }));
    player.facade.addListener(GameNotifications::DISCOUNT_OFF, Listener::unowned([&] { heard += "off"; }));
    transferData(parseJson(R"({"DiscountData": {"discount_bank": 90061}})"));
    // Lets this one tick pass before the time is cut to 2 seconds. The exact text below allows no
    // tick more, and none after the end.
    player.waitUntil([&] { return !heard.empty(); });

    // It has come without its packs.
    screens::openBank();
    transferData(parseJson(R"({"DiscountData": {"discount_bank": 2}})"));
    player.wait(5);
    CHECK(heard == "1010100 0000001 0000000 off");
    CHECK(player.text("lot_1") == "30 0.99\u00a0¤");
}

TEST_CASE("a discount that is paid as a reward brings its packs") {
    Player player;
    // credit returns totals, which readRewards turns into the data for transferData. Unlike the
    // bare DiscountData of the test above, this brings the packs: lot_1 gives 30 + 15 at its usual
    // price.
    const Value totals = player.state().credit(parseJson(R"([{"type": "discount_bank", "count": 60}])"));
    transferData(SrvReward::readRewards(Value::object({{"rewards", totals}})));
    player.tap("discount");
    player.waitFor<ShopMediator>();
    CHECK(player.text("lot_1") == "30 + 15 50% more 0.99\u00a0¤");
}
