/*
 * Drives the two windows that sell lives and balloons the way a player does, by taps, and checks
 * what he gets, what he pays and which window comes next. Most tests open a stall with visitStall,
 * tap in it and then read the proxies or the texts on screen. Those that loop over the moon flag
 * run once for the lives and once for the balloons, and check where it matters that the other kind
 * stays as it was.
 */
#include "game/views/windows/lives/lives_windows.h"

#include <doctest/doctest.h>

#include "game/dataBase/balloons/balloons.h"
#include "game/dataBase/hearts/hearts.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/shop/shop.h"
#include "game/screens.h"
#include "game/views/windows/action/offer_window.h"
#include "game/views/windows/ask/ask_window.h"
#include "game/views/windows/connection/connection_windows.h"
#include "game/views/windows/shop/shop_window.h"
#include "support/player.h"
#include "tarvex/framework/data/texts/localization_proxy.h"

using namespace game;

namespace {

const LivesProxy& livesOf(Player& player, bool moon) {
    if (moon) return player.proxy<BalloonsProxy>();
    return player.proxy<HeartsProxy>();
}

void visitStall(Player& player, bool moon = false) {
    // The balloon stall is opened directly, the lives stall through the lobby's button. Either way
    // the function returns when the mediator is there, so the caller can tap at once.
    if (moon) {
        screens::openLivesWindow(true);
        player.waitFor<GetBalloonsMediator>();
    } else {
        player.tap("btnAddLife");
        player.waitFor<ExtraLivesMediator>();
    }
}

void waitUntilLeft(Player& player) {
    // One stall at most is open, so the wait for the other has nothing to wait for.
    player.waitUntilGone<ExtraLivesMediator>();
    player.waitUntilGone<GetBalloonsMediator>();
}

}  // namespace

TEST_CASE("a refill is paid once, with the last coin; who has one too few is shown the bank") {
    for (const bool moon : {false, true}) {
        const int cost = refillCost(moon);
        // One coin short, just enough, and enough for three refills. With the last amount a double
        // tap could pay twice, which the coins would show.
        for (const int coins : {cost - 1, cost, 3 * cost}) {
            CAPTURE(moon);
            CAPTURE(coins);
            Player player({.lives = 1, .balloons = 1, .coins = coins});
            visitStall(player, moon);
            CHECK(player.text("btnBuyFull") == "REFILL 12");
            player.picture(moon ? "balloons" : "lives");

            // The place is kept before the first tap, because afterwards the window may be closing
            // and btnBuyFull could no longer be looked up.
            const platform::Point button = player.visible("btnBuyFull")->localToGlobal({});
            player.tap(button);
            player.tap(button);
            waitUntilLeft(player);
            const bool enough = coins >= cost;
            CHECK(livesOf(player, moon).count() == (enough ? 5 : 1));
            CHECK(livesOf(player, !moon).count() == 1);
            CHECK(player.proxy<PlayerProxy>().coins() == (enough ? coins - cost : coins));
            CHECK(player.facade.view.has<ShopMediator>() == !enough);
        }
    }
}

TEST_CASE("the stall tells when the next life comes; the last one takes the refill off the counter") {
    for (const bool moon : {false, true}) {
        CAPTURE(moon);
        Player player({.lives = 4, .balloons = 4});
        visitStall(player, moon);
        CHECK(player.canTap("btnBuyFull"));
        player.sleep(livesOf(player, moon).restoreTimeout() - 60);
        // Only the beginning of the text is matched: with just under 60 seconds to go, the
        // countdown reads 00:59 down to 00:50.
        player.waitForText(moon ? "Next balloon in 00:5" : "Next life in 00:5");
        player.sleep(livesOf(player, moon).restoreTimeout());
        player.waitUntil([&] { return livesOf(player, moon).isFull(); });
        CHECK_FALSE(player.visible("btnBuyFull"));
        CHECK_FALSE(player.visible("txtNext"));
        CHECK(player.visible("txtFull"));
    }
}

TEST_CASE("the friends are asked for balloons whatever the connection") {
    Player player({.balloons = 1});
    visitStall(player, true);
    player.tap("btnGetBalloons");
    // This player is not online, and the AskMediator opens all the same. In the lives stall
    // btnGetLives leads such a player to the NoInternetMediator.
    player.waitFor<AskMediator>();
}

TEST_CASE("a time without limit is bought in the store, and added to the one that runs") {
    for (const bool moon : {false, true}) {
        CAPTURE(moon);
        const auto runs = [moon](LocalState& state) {
            const LocalState::Stock stock = moon ? state.moon() : state.earth();
            stock.unlimited = 2 * 3600, stock.unlimitedTimeStamp = Player::firstDate;
        };
        Player player({.lives = 1, .balloons = 1, .also = runs, .online = true});
        player.outside.agrees = true;
        // The stall can show the store's prices once its items have arrived. Without them it shows
        // those of the catalogue.
        player.waitUntil([&] { return !player.proxy<ShopProxy>().arrayAndroidItems().empty(); });
        visitStall(player, moon);
        CHECK(player.text("btnBuySale1") == "0.99\u00a0¤");
        CHECK(player.text("actionSale") == "You save 42\u00a0¤");
        CHECK(player.text("txtSale24h") == "48\u00a0h");

        player.tap(moon ? "btnBuySale2" : "btnBuySale24");
        player.waitUntil([&] { return livesOf(player, moon).unLimitTime() > 2 * 3600; });
        // The 2 hours that run and the 48 bought make 50. The check asks for one less, as slack
        // for the time that the test itself uses up.
        CHECK(livesOf(player, moon).unLimitTime() > 49 * 3600);
        CHECK_FALSE(livesOf(player, !moon).isUnLimit());
    }
}

TEST_CASE("the stall shows only what makes sense") {
    Player player;
    const auto item = [&](std::string_view alias) -> BankItemData& {
        // This is a reference into the catalogue, so a change made before the stall is opened
        // shows in the stall. The alias has to exist, as the result is dereferenced unchecked.
        return *player.proxy<ShopProxy>().bankDefault().getItemByAlias(alias);
    };

    SUBCASE("no refill for a full set; the catalogue's prices without a store; any language") {
        visitStall(player);
        CHECK_FALSE(player.visible("btnBuyFull"));
        CHECK(player.text("btnBuySale24") == "4.99\u00a0¤");
        player.proxy<tarvex::LocalizationProxy>().setLanguage("de");
        player.waitForText("Du sparst");
        player.picture("lives-full-de");
    }
    SUBCASE("no badge without a saving") {
        item("bank;zq_48h_unlim").spent.count = 48;
        visitStall(player);
        CHECK_FALSE(player.visible("actionSale"));
    }
    SUBCASE("no ware without its time") {
        item("bank;zq_1h_unlim").receive.clear();
        visitStall(player);
        CHECK_FALSE(player.visible("btnBuySale1"));
        // The badge goes together with the ware of one hour, although the one of 48 hours can
        // still be bought.
        CHECK_FALSE(player.visible("actionSale"));
        CHECK(player.canTap("btnBuySale24"));
    }
    SUBCASE("offline, the store and the friends are out of reach") {
        for (const char* button : {"btnBuySale1", "btnGetLives"}) {
            visitStall(player);
            player.tap(button);
            player.waitFor<NoInternetMediator>();
            player.tap("btnReload");
            // The lobby must be free of windows again before the next visit taps its button.
            player.waitUntil([&] { return player.windows().empty(); });
        }
    }
}

TEST_CASE("a beginner who leaves the stall short of lives is made an offer") {
    struct Row {
        int level, lives;
        bool byNight, offered;
    };
    for (const Row row :
         {Row{12, 4, false, true}, {12, 4, true, true}, {12, 5, false, false}, {40, 4, true, false}}) {
        // Four lives at level 12 bring the offer, whether he leaves by the button or by a tap
        // beside the window. A full set or level 40 brings none.
        CAPTURE(row.level);
        CAPTURE(row.lives);
        Player player({.level = row.level, .lives = row.lives, .online = true});
        visitStall(player);
        if (row.byNight) {
            player.tap({20, 1100});
        } else {
            player.tap("btnClose");
        }
        waitUntilLeft(player);
        CHECK(player.facade.view.has<OfferWindowMediator>() == row.offered);
    }
}
