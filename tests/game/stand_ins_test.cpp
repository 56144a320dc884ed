/*
 * Calls the game's billing, social and advertising managers as the game would, and answers the
 * practice sheets they bring up by tapping as a simulated player. Store and social requests go
 * through replyTo, which hands over a callback, lets the player act on the open sheet and runs the
 * game until the reply is in. Videos give no reply, so VideoEvents writes down their notifications
 * instead. Restarts in the middle of a case check what is remembered from one run to the next. The
 * last two cases take the services or the server away, and expect a plain refusal.
 */
#include <doctest/doctest.h>

#include "game/dataBase/offers/offers.h"
#include "game/dataBase/shop/shop.h"
#include "game/game_notifications.h"
#include "game/services/advertising_manager.h"
#include "game/services/fb_connect_manager.h"
#include "game/services/in_app_billing_manager.h"
#include "game/services/outside.h"
#include "platform/services/other_apps.h"
#include "platform/services/practice/practice_store.h"
#include "platform/services/services.h"
#include "support/player.h"

using namespace game;
using platform::SocialReply;
using platform::StoreReply;
using platform::Value;

namespace {

// The item for the purchases that should succeed. The first case fixes its price at 2.99, so a
// change of price in the store shows up there.
const std::string coins = "zq_bank_group_2";

/// Asks a service, and waits for its one reply; `meanwhile` is what the player does with the sheet.
template <class Reply, class Ask>
Reply replyTo(Player& player, Ask ask, const std::function<void()>& meanwhile = [] {}) {
    // A list, not a single value, so that a second reply is counted and doesn't overwrite the
    // first. The callback writes into it by reference, so this function has to stay until the
    // reply has come.
    std::vector<Reply> replies;
    ask(platform::Callback<const Reply&>::unowned([&](const Reply& reply) { replies.push_back(reply); }));
    // The reply must not arrive inside the call itself, not even when a service refuses at once.
    // Callers may finish their own work before they are answered.
    CHECK(replies.empty());
    meanwhile();
    player.waitUntil([&] { return !replies.empty(); });
    // Runs on for a little after the first reply, to give a surplus one the time to turn up before
    // the count.
    player.run(3);
    CHECK(replies.size() == 1);
    return replies.front();
}

// The reply is read as true when the purchase went through. Without `meanwhile` nobody touches the
// sheet, which suits requests that are refused without one and players who agree beforehand.
StoreReply buy(Player& player, const std::string& item, const std::function<void()>& meanwhile = [] {}) {
    return replyTo<StoreReply>(
        player, [&](auto reply) { InAppBillingManager::purchaseItem(item, reply); }, meanwhile);
}

// Joins the first names in the order of the reply, with a space after each, so the expected texts
// end in a space. On the way it checks that the picture of each friend can be read from the
// content folder.
std::string friendsOf(Player& player) {
    const auto me = replyTo<SocialReply>(player, FBConnectManager::getMeFacebook);
    std::string names;
    for (const Value& one : me.data["friends"]["data"].items()) {
        names += one.text("first_name") + ' ';
        CHECK(platform::Files::read(platform::Files::contentFolder() / one["picture"]["data"].text("url")));
    }
    return names;
}

/// The notifications of the videos, in their order.
struct VideoEvents : platform::Mediator {
    void onRegister() override {
        // The first eight characters, "advVideo", are cut off, so "advVideoOpened" is written down
        // as "Opened ". The listeners keep only the pointer `name`, which is enough because string
        // literals last as long as the program.
        for (const char* name : {"advVideoOpened", "advVideoRewarded", "advVideoClosed", "advVideoFail"})
            addNotificationListener(name, {this, [this, name] { heard += std::string(name + 8) + ' '; }});
    }
    std::string heard;
};

}  // namespace

TEST_CASE("the practice store says that it is one, and what it sells is owned until it is consumed") {
    Player player;
    const auto details = replyTo<StoreReply>(
        player, [](auto reply) { InAppBillingManager::loadItemDetails({coins, "unknown"}, reply); });
    // Two items were asked for and one comes back: an unknown one is left out and doesn't spoil
    // the request for the others.
    REQUIRE(details.itemDetails.size() == 1);
    // Prices are counted in millionths: 2.99 * 1,000,000 = 2,990,000.
    CHECK(details.itemDetails[0].priceAmountMicros == 2'990'000);
    CHECK_FALSE(buy(player, "unknown"));
    CHECK_FALSE(buy(player, coins, [&] { player.tap("practiceSheet.btnNo"); }));
    // Escape goes to the stage and not to a named button, so the sheet has to be up before the key
    // is sent.
    CHECK_FALSE(buy(player, coins, [&] {
        player.waitForText("No money is charged");
        player.wait(1);
        player.application.stage().keyDown.dispatch({27, 0});  // Escape
    }));
    // Neither the No nor the Escape may leave the item behind as owned.
    CHECK_FALSE(InAppBillingManager::isAlreadyOwnItem(coins));

    const StoreReply first = buy(player, coins, [&] {
        player.waitForText("No money is charged");
        player.wait(1);
        // A no-break space stands between the number and the general currency sign, so an ordinary
        // space here would not match.
        CHECK(player.reads("2.99\u00a0¤"));
        player.picture("sheet-store");
        player.tap("practiceSheet.btnYes");
    });
    REQUIRE(first.purchases.size() == 1);
    // Refers into `first`, which must therefore stay alive until the order ids are compared at the
    // end.
    const platform::PurchaseRecord& order = first.purchases[0];
    // The token can be worked out again from the item and its order id.
    CHECK(order.purchaseToken == platform::PracticeStore::tokenOf(coins, order.orderId));
    CHECK_FALSE(player.visible("practiceSheet"));

    player.killAndRestart();
    // From here on purchases are agreed to without a tap. The refusal two lines below therefore
    // comes from the item being owned, not from an unanswered sheet.
    player.outside.agrees = true;
    CHECK(InAppBillingManager::isAlreadyOwnItem(coins));
    CHECK_FALSE(buy(player, coins));
    CHECK(replyTo<StoreReply>(player, [](auto reply) { InAppBillingManager::consumeItem(coins, reply); }));
    CHECK_FALSE(InAppBillingManager::isAlreadyOwnItem(coins));
    // Once consumed, the item can be bought again, and that makes a new order. at() throws if the
    // reply holds no purchase, so an empty list fails the case as well.
    CHECK(buy(player, coins).purchases.at(0).orderId != order.orderId);
}

TEST_CASE("the practice store sells all that the shop and the offers show, at their price") {
    Player player({.level = 30});
    auto wares = player.proxy<ShopProxy>().bankDefault().generateItemsList();
    REQUIRE(wares.size() > 5);
    // Keyed by store id, so each item is asked for once. Where an offer and a ware share an id,
    // the offer's price stays, because it is written second.
    std::map<std::string, double> shown;
    for (const auto& ware : wares) shown[ware->storeId()] = ware->spent.count;
    for (const auto& offer : player.proxy<OffersProxy>().generateOffersList())
        shown[offer->alias] = offer->shopItem.hard;
    for (const auto& [storeId, price] : shown) {
        CAPTURE(storeId);
        const auto details = replyTo<StoreReply>(
            player, [&](auto reply) { InAppBillingManager::loadItemDetails({storeId}, reply); });
        REQUIRE(details.itemDetails.size() == 1);
        // Approx, because a price held as a double and multiplied by 1e6 may miss the whole number
        // by a rounding error.
        CHECK(details.itemDetails[0].priceAmountMicros == doctest::Approx(price * 1e6));
    }
}

TEST_CASE("a video is rewarded only when it is seen to its end") {
    Player player;
    player.facade.view.reg<VideoEvents>();
    // A reference into the mediator, good for as long as that stays registered. Emptying it
    // through std::exchange lets the second half begin with nothing heard.
    std::string& heard = player.facade.view.get<VideoEvents>()->heard;

    AdvertisingManager::showRewardedVideo(AdvertisingManager::FORTUNE);
    player.wait(2.5);
    CHECK(player.text("practiceSheet.wait") == "3");
    player.picture("sheet-video");
    player.tap("practiceSheet.btnClose");
    // Long enough for the whole video to have passed, so a countdown that ran on after the closing
    // would be heard as a reward.
    player.wait(6);
    CHECK(std::exchange(heard, {}) == "Opened Closed ");

    AdvertisingManager::showRewardedVideo(AdvertisingManager::FORTUNE);
    // Asked for while the first video is running. It fails on its own, and the first still goes on
    // to its reward.
    AdvertisingManager::showRewardedVideo(AdvertisingManager::CONTINUE_LEVEL);
    // Just before the end: nothing is rewarded after 4.9 seconds, and after 5.9 the video is both
    // rewarded and closed.
    player.wait(4.9);
    CHECK(heard == "Opened Fail ");
    player.wait(1);
    CHECK(heard == "Opened Fail Rewarded Closed ");
}

TEST_CASE("the birds are the player's friends once he has connected, and the raven joins at the next start") {
    Player player;
    CHECK_FALSE(replyTo<SocialReply>(player, FBConnectManager::getMeFacebook));
    for (const std::string button : {"btnNo", "btnYes"}) {
        // Optional, to tell "no answer yet" from the answer false that btnNo brings. Refusing
        // first also shows that a refusal doesn't stand in the way of a later login.
        std::optional<bool> connected;
        FBConnectManager::loginFacebook(platform::Callback<bool>::unowned([&](bool is) { connected = is; }));
        player.wait(1);
        player.picture("sheet-login");
        player.tap("practiceSheet." + button);
        player.waitUntil([&] { return connected.has_value(); });
        CHECK(*connected == (button == "btnYes"));
    }
    CHECK(friendsOf(player) == "Father Mother Chick Toucan ");

    const auto asked = replyTo<SocialReply>(player, [](auto reply) {
        FBConnectManager::gameRequestFacebook("A life?", {"1001", "1002"}, reply);
    });
    CHECK(asked.data["to"] == Value::list({"1001", "1002"}));
    const auto invited = replyTo<SocialReply>(
        player, [](auto reply) { FBConnectManager::gameInviteFacebook("Come and play with me!", reply); },
        [&] {
            player.wait(1);
            player.picture("sheet-invitation");
            player.tap("practiceSheet.btnYes");
        });
    // The reply already names the one invited, yet the list below is still the old one. The raven
    // appears in it only after the restart.
    CHECK(invited.data["to"] == Value::list({"1005"}));
    CHECK(friendsOf(player) == "Father Mother Chick Toucan ");

    player.restart();
    CHECK(FBConnectManager::isFBConnected());
    CHECK(friendsOf(player) == "Father Mother Chick Toucan Raven ");
    FBConnectManager::logoutFacebook();
    // Logging out takes no callback, so the game simply runs on before the question. The second
    // restart shows that the logout is remembered too.
    player.run(2);
    CHECK_FALSE(FBConnectManager::isFBConnected());
    player.restart();
    CHECK_FALSE(FBConnectManager::isFBConnected());
}

TEST_CASE("sheets come one at a time, and outlast a reload") {
    Player player({.language = "de", .around = [](test::Outside& outside) { outside.connect(); }});
    const auto shared = replyTo<SocialReply>(
        player,
        [](auto reply) {
            FBConnectManager::facebookShareDialog(
                Value::object({{"message", "Ich habe Level 12 geschafft!"}}), reply);
            // Both are asked for while the share sheet is coming up, so they have to queue behind
            // it. They take no callback, and only the share is answered through `reply`.
            auto& apps = *platform::Services::instance().otherApps;
            CHECK(apps.writeMail(Outside::setting("supportMail"), "Hallo"));
            apps.startApp("stewcraft", {});
        },
        [&] {
            player.waitForText("Es wird nichts gepostet");
            player.wait(1);
            player.picture("sheet-share");
            CHECK_FALSE(player.reads("GARTENPOST"));
            // The reload happens with the sheet open. The tap after it must still find the sheet,
            // and the reply must still reach the one who asked before the reload.
            player.facade.send(GameNotifications::RELOAD_GAME);
            player.wait(1);
            player.tap("practiceSheet.btnYes");
        });
    CHECK(shared);
    player.wait(1);
    // The two sheets that waited come in the order they were asked for, each with a single button.
    for (const char* title : {"GARTENPOST", "NUR EIN BILD"}) {
        CHECK(player.reads(title));
        player.picture(title);
        player.tap("practiceSheet.btnOnly");
        player.wait(1);
    }
    CHECK_FALSE(player.visible("practiceSheet"));
}

TEST_CASE("on a device without services nobody waits for ever") {
    Player player;
    auto& services = platform::Services::instance();
    services.store.reset();
    services.social.reset();
    services.videos.reset();
    // Called again after the services are gone, so that the billing manager starts from a device
    // that has none.
    InAppBillingManager::init();
    player.facade.view.reg<VideoEvents>();
    AdvertisingManager::showRewardedVideo(AdvertisingManager::FORTUNE);
    CHECK_FALSE(buy(player, coins));
    CHECK_FALSE(InAppBillingManager::isReady());
    // replyTo still insists on one reply that comes after the call, so a device without services
    // refuses in the same manner as a store that says no.
    CHECK_FALSE(replyTo<SocialReply>(player, FBConnectManager::getMeFacebook));
    CHECK(player.facade.view.get<VideoEvents>()->heard == "Fail ");
}

TEST_CASE("pages are opened only on a server that is named") {
    Player player;
    CHECK_FALSE(Outside::open(Outside::TERMS_PAGE));
    player.outside.useServer();
    CHECK(Outside::open(Outside::STORE_PAGES, "teavio"));
    // Only one page is in the list, so the refused attempt above opened nothing. The second
    // argument becomes the last part of the path.
    CHECK(player.outside.opened == std::vector<std::string>{"http://practice.invalid/pages/store/teavio"});
}
