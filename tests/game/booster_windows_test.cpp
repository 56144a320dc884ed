/*
 * Opens the windows that sell or present boosters in the running game, and compares what they show
 * with what the proxies hold. The tests open a window by a booster's alias, read prices and
 * amounts from its texts, tap as a player would, and then look at the wallet, the stock, the log
 * or the next window. Since windows open and close over time, the tests wait for a state before
 * they read or tap.
 */
#include <doctest/doctest.h>

#include "game/dataBase/boosters/boosters.h"
#include "game/dataBase/gameplay/level_vo.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/shop/shop.h"
#include "game/game_notifications.h"
#include "game/views/windows/boosters/buy_booster_windows.h"
#include "game/views/windows/boosters/new_booster_window.h"
#include "game/views/windows/shop/shop_window.h"
#include "support/player.h"

using namespace game;
using platform::Value;

namespace {

// The alias has to be one that the booster list knows, because the item found is used without a
// check.
int stockOf(Player& player, std::string_view alias) {
    return player.proxy<BoostersProxy>().getItemByAlias(alias)->count();
}

}  // namespace

TEST_CASE("each booster's window sells what its price button says") {
    Player player({.level = 30, .coins = 500});
    for (const auto& booster : player.proxy<BoostersProxy>().generateItemsList()) {
        const std::string& alias = booster->alias();
        CAPTURE(alias);
        // The kind of booster decides the window, and with it the names of the button and the
        // amount text. The in-game window offers several packs, of which the middle one is bought
        // here.
        const bool before = booster->isChosenBeforeLevel();
        if (before) {
            openWindow<BuyBoosterStartLevelMediator>(alias);
        } else {
            openWindow<BuyBoosterInGameMediator>(alias);
        }
        const std::string button = before ? "panel.btn" : "panel.btn_1";
        player.waitUntil([&] { return player.canTap(button); });
        player.wait(1.1);
        CHECK(player.text("txtTitle") == localized(booster->name()));
        CHECK(player.visible("anim_" + alias));
        player.picture("buy-" + alias);

        const int price = std::stoi(player.text(button));
        // The amount is written with a leading "x", which is cut off before the conversion: "x3"
        // gives 3.
        const int amount = std::stoi(player.text(before ? "panel.txt.count" : "panel.txt_1").substr(1));
        // Coins and stock are read before the tap and anew for each booster, since the purchases
        // of earlier rounds have already changed the wallet.
        const int coins = player.proxy<PlayerProxy>().coins(), stock = stockOf(player, alias);
        const platform::Point place = player.visible(button)->localToGlobal({});
        // In the in-game window this point lies 172 to the right of the button's origin. In the
        // other window the offset is zero, so the later tap hits the same button again.
        const platform::Point beside = place + platform::Point{before ? 0.0 : 172.0, 0};
        // A second finger buys nothing more, whether it lay there already or comes now.
        if (!before) player.touch(platform::TouchPhase::began, beside, 2);
        player.tap(place);
        player.touch(platform::TouchPhase::ended, beside, 2);
        player.tap(beside);
        player.waitUntil([&] { return player.windows().empty(); });
        // Exactly one price and one amount may be booked. A purchase by the second finger would
        // make either difference larger.
        CHECK(player.proxy<PlayerProxy>().coins() == coins - price);
        CHECK(stockOf(player, alias) == stock + amount);
    }
}

TEST_CASE("the booster windows at their edges") {
    // doctest runs the test case from the top for each subcase, so each gets a fresh player with a
    // single coin.
    Player player({.level = 30, .coins = 1});

    SUBCASE("too few coins lead to the bank") {
        openWindow<BuyBoosterInGameMediator>(BoosterAlias::FROG);
        player.tap("btn_0");
        player.waitFor<ShopMediator>();
        CHECK_FALSE(player.facade.view.has<BuyBoosterInGameMediator>());
    }
    SUBCASE("the three cheapest packs stand on the shelf, and the dearest fills an empty place") {
        const auto shelf = [&](std::initializer_list<std::pair<int, int>> costsAndCounts) {
            Value data;
            for (const auto& [cost, count] : costsAndCounts) {
                const Value pack =
                    Value::object({{"alias", "Frog_Bubble"}, {"cost", cost}, {"count", count}});
                // The pack's alias is made from its count, so packs with different counts do not
                // replace each other.
                data.edit("shop_items_ingame")
                    .edit("items")
                    .push(Value::object({{"item_alias", "pack_" + std::to_string(count)}, {"object", pack}}));
            }
            player.proxy<ShopProxy>().updateData(data);
            openWindow<BuyBoosterInGameMediator>(BoosterAlias::FROG);
            player.waitFor<BuyBoosterInGameMediator>();
            const std::string shown = player.text("txt_0") + player.text("txt_1") + player.text("txt_2");
            player.tap("btnClose");
            // The old window has to be gone before the next call, or its texts could be read in
            // place of the new ones.
            player.waitUntilGone<BuyBoosterInGameMediator>();
            return shown;
        };
        // This has to run before the first shelf call, since later it would also change the packs
        // that the test adds.
        for (const auto& pack : player.proxy<ShopProxy>().boosters().generateItemsList())
            pack->boosterAlias = "";
        CHECK(shelf({{30, 3}, {10, 1}}) == "x1x3x3");
        // The packs of the first call are still there. Of the costs 10, 10, 30 and 40 the first
        // three are shown, and x4 at 40 is left out.
        CHECK(shelf({{10, 2}, {40, 4}}) == "x1x2x3");
    }
    SUBCASE("a booster that the shop lacks opens no window") {
        openWindow<BuyBoosterStartLevelMediator>(BoosterAlias::FROG);
        player.waitUntilGone<BuyBoosterStartLevelMediator>();
        // The second look after a pause catches a window that turns up late.
        player.wait(1);
        CHECK_FALSE(player.facade.view.has<BuyBoosterStartLevelMediator>());
        CHECK(player.logged("the shop has no"));
    }
    SUBCASE("a new booster leads on to the open level") {
        std::string prepared;
        const auto ear = platform::make<platform::Mediator>();
        player.facade.view.reg(ear);
        ear->addNotificationListener(GameNotifications::PREPARE_LEVEL,
                                     {ear.get(), [&](const platform::Notification& notification) {
                                          // Appending instead of assigning exposes a repeated
                                          // notification: two would give "level_30level_30" and
                                          // fail the check.
                                          prepared += notification.body<PrepareLevelVO>()->levelKey;
                                      }});
        openWindow<NewBoosterMediator>(BoosterAlias::FAIRY);
        player.waitFor<NewBoosterMediator>();
        CHECK(player.text("txtTitle") == "Fairy");
        player.picture("new-booster");
        player.tap("btnOk");
        player.waitUntilGone<NewBoosterMediator>();
        CHECK(prepared == "level_30");
    }
}
