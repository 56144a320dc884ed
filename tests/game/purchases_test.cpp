// From the store's yes to the goods in the saved state, with everything that can come in between.

#include <doctest/doctest.h>

#include <map>

#include "game/controller/shop/page_purchase.h"
#include "game/dataBase/balloons/balloons.h"
#include "game/dataBase/boosters/boosters.h"
#include "game/dataBase/hearts/hearts.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/shop/shop.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/requests/shop.h"
#include "game/httpProtocol/rewards.h"
#include "game/paymentValidation/payment_validation.h"
#include "game/services/in_app_billing_manager.h"
#include "game/views/windows/shop/purchase_result_windows.h"
#include "platform/services/practice/practice_store.h"
#include "support/player.h"
#include "tarvex/framework/common/app_proxy.h"

using namespace game;
using platform::Files;
using platform::Path;
using platform::PurchaseRecord;
using platform::Value;

namespace {

namespace fs = std::filesystem;

// Players here begin with 100 coins, so one delivery makes 200, and a purchase paid out twice
// would show as 300.
const std::string hundredCoins = "zq_bank_group_2";
// Expected where a purchase may be sent again after the server has already taken it. The goods
// must still arrive in that case.
const std::string alreadyReceived = "Server error code \"22\"";

// Counts each entry of the folder, readable or not. The iterator throws if the folder is missing
// or a plain file stands in its place, so don't call this while a test blocks the folder.
std::size_t pendingFiles() {
    return static_cast<std::size_t>(
        std::ranges::distance(fs::directory_iterator(Files::privateFolder() / "validation")));
}

/// Taps a price; the store's sheet ends as `outside.agrees` says. The answers of `onEnd` are collected.
struct Purchase {
    // The callback writes through `this`, so a Purchase has to stay alive and in place until the
    // store has answered. Comparing `ends` with a list of one element shows both a missing answer
    // and a second one.
    explicit Purchase(Player& player, const std::string& storeId = hundredCoins) {
        buyInStore(player.proxy<ShopProxy>().bankDefault().getItemByAlias("bank;" + storeId), TagPlace::BANK,
                   TagCurrency::PACK,
                   platform::Callback<bool>::unowned([this](bool paid) { ends.push_back(paid); }));
    }
    std::vector<bool> ends;
};

// The token is derived from item and order, so calling this twice with the same arguments gives
// the same purchase, not a new one.
PurchaseRecord sold(const std::string& item, const std::string& order) {
    return {item, order, platform::PracticeStore::tokenOf(item, order), Player::firstDate};
}

// Writes a paid purchase down without the store's sheet. Nothing is sent to the server until a
// validation run or the next start. The price of 0.29 is what later shows up in
// allRealPaymentsCount.
void leavePending(Player& player, const PurchaseRecord& record) {
    player.facade.send(GameNotifications::SAVE_PAYMENT_INFO_IN_LOG, platform::make<PaymentVO>(record, 0.29));
}

// The answers come while the game runs on, so the wait is part of the run. It must be longer where
// a request is repeated.
void validate(Player& player, double seconds = 1) {
    player.facade.send(GameNotifications::VALIDATION_PAYMENT_INFO);
    player.wait(seconds);
}

// Says yes to the store's sheet without a tap. Tests that must act between the sheet and the yes
// build their own Player.
Saved shopper() {
    return {.level = 5, .online = true, .around = [](test::Outside& outside) { outside.agrees = true; }};
}

/// The files of the game, the store and the server: all that is left when the machine stops.
using Disk = std::map<Path, platform::Bytes>;

/// Keeps each state of the disk, also those between two notifications of one step.
struct DiskWatch : platform::Mediator {
    // The frame tick catches what changed from step to step; the other notifications catch states
    // that exist only within a step, such as a purchase written down but not yet sent.
    void onRegister() override {
        for (const char* name : {"SaveItemsInfoInLog", "SavePaymentInfoInLog", "ValidationPaymentInfo",
                                 "WriteFileData", "DataTransfer", "TickerStepFrame"})
            addNotificationListener(name, {this, &DiskWatch::look});
    }
    void look() {
        Disk now;
        for (const auto& entry : fs::recursive_directory_iterator(Files::privateFolder())) {
            const Path name = entry.path().lexically_relative(Files::privateFolder());
            // Logs are left out, or each new line in them would count as another state of the
            // disk.
            if (entry.is_regular_file() && name.extension() != ".log") now[name] = *Files::read(entry.path());
        }
        // Only a change against the last state is kept, which keeps the number of restarts in the
        // test small.
        if (states.empty() || states.back() != now) states.push_back(std::move(now));
    }
    std::vector<Disk> states;
};

}  // namespace

// Each trouble is played in two parts. First a purchase runs to its end while DiskWatch collects
// the states of the disk; then the game is started once from each of these states, as if the
// machine had stopped there. Whatever the moment, the start must end with the same 200 coins.
TEST_CASE("wherever the game is stopped after the store's yes, the goods are there once at the next start") {
    struct Trouble {
        std::string name;
        std::function<void(test::Outside&)> make;
    };
    const Trouble troubles[]{
        {"none", [](auto&) {}},
        {"down", [](auto& outside) { outside.setDown(true); }},
        {"slow", [](auto& outside) { outside.fault("paymentMobile", "delay", 1, 4); }},
        {"taken, one answer lost", [](auto& outside) { outside.fault("paymentMobile", "dropAfter"); }},
        {"taken, all answers lost", [](auto& outside) { outside.fault("paymentMobile", "dropAfter", 2); }},
    };
    for (const Trouble& trouble : troubles) {
        CAPTURE(trouble.name);
        std::vector<Disk> stops;
        {
            Player player({.level = 5, .online = true, .errors = {"request: ", alreadyReceived}});
            const Purchase purchase(player);
            // The sheet is answered by hand here, so that the trouble begins only after the yes.
            player.tap("practiceSheet.btnYes");
            trouble.make(player.outside);
            const auto watch = player.facade.view.reg<DiskWatch>();
            player.wait(5);
            REQUIRE(purchase.ends == std::vector{true});
            stops = watch->states;
        }
        // Before the first of them the player has not yet paid.
        std::erase_if(stops, [](const Disk& disk) { return !disk.contains("stand-ins/store.json"); });
        // With fewer states the loop below would hardly test a stop between two steps of the
        // purchase.
        REQUIRE(stops.size() >= 3);

        for (std::size_t stop = 0; stop < stops.size(); ++stop) {
            CAPTURE(stop);
            Player player({.level = 0,
                           .around =
                               [&](test::Outside& outside) {
                                   // The files go in before the server is started, so that game,
                                   // store and server all go on from the same moment.
                                   for (const auto& [name, bytes] : stops[stop])
                                       Files::replace(Files::privateFolder() / name, bytes);
                                   outside.useServer();
                               },
                           .errors = {alreadyReceived}});
            player.wait(0.5);
            // 100 from the start and 100 from the pack: neither lost nor given twice.
            CHECK(player.proxy<PlayerProxy>().coins() == 200);
            // Nothing is left that could come again.
            CHECK(pendingFiles() == 0);
            // The store must have let go of the item too; otherwise it would offer the same
            // purchase again.
            CHECK_FALSE(InAppBillingManager::isAlreadyOwnItem(hundredCoins));
        }
    }
}

TEST_CASE("a purchase goes over a real socket to the server's program, and is in the saved state at once") {
    Player player({.level = 5, .around = [](test::Outside& outside) { outside.useSocket(); }});
    player.outside.agrees = true;
    const Purchase purchase(player);
    player.waitUntil([&] { return player.state().coins == 200; });
    // Killed as soon as the coins are in the state, with no further wait: the goods must already
    // be on the disk by then.
    player.killAndRestart();
    CHECK(player.proxy<PlayerProxy>().coins() == 200);
    // Still one request after the restart, so the purchase was not sent again.
    CHECK(player.outside.received("paymentMobile").size() == 1);
}

TEST_CASE("a purchase made in the very first level comes at the next start, too") {
    Player player({.level = 1, .online = true});
    leavePending(player, sold(hundredCoins, "first"));
    // No validation is asked for: the start itself has to find the waiting purchase.
    player.killAndRestart();
    player.waitFor<PurchaseSuccessMediator>();
    CHECK(player.state().coins == 200);
}

TEST_CASE("every kind of good that can be sold arrives in the wallet") {
    Player player({.level = 30, .lives = 1, .balloons = 1, .online = true});
    // The pack below has ten rewards, and this message is about more than four. It is expected and
    // does not stop the payout.
    player.expectError("не предусмотрено более чем на 4 награды");
    // The catalogue itself is checked first: a reward in it that cannot be paid out would be sold
    // and then not arrive.
    for (const Value& entry : player.state().cms["bank_mobile"]["entries"].items()) {
        for (const Value& reward : entry["rewards"].items()) CHECK_MESSAGE(isPayable(reward), toJson(entry));
    }
    const auto frogs = [&] { return player.proxy<BoostersProxy>().getItemByAlias("Frog_Bubble")->count(); };
    const int frogsBefore = frogs(), spinsBefore = player.state().fortunaSpins;
    // The first entry gets the new rewards before the purchase is left, and its own storeId is
    // used below, so the payout finds this list.
    player.state().cms.edit("bank_mobile").edit("entries").edit(0).set("rewards", platform::parseJson(R"([
        {"type": "coins", "count": 7}, {"type": "feather", "count": 2}, {"type": "feathers", "count": 3},
        {"type": "item", "count": 4, "alias": "Frog_Bubble"}, {"type": "life", "count": 2},
        {"type": "balloon", "count": 3}, {"type": "unlimit_life", "count": 60},
        {"type": "balloon_unlimit", "count": 30}, {"type": "fortuna_spins", "count": 1},
        {"type": "fortune", "count": 2}])"));
    leavePending(player, sold(player.state().cms["bank_mobile"]["entries"].at(0).text("storeId"), "all"));
    validate(player, 0.5);

    // 100 + 7 coins. Both spellings of the feather reward count: 2 + 3 = 5.
    CHECK(player.proxy<PlayerProxy>().coins() == 107);
    CHECK(player.proxy<PlayerProxy>().feathers() == 5);
    CHECK(frogs() == frogsBefore + 4);
    // 1 + 2 hearts, and 1 + 3 balloons below. More is allowed.
    CHECK(player.proxy<HeartsProxy>().count() >= 3);
    CHECK(player.proxy<BalloonsProxy>().count() >= 4);
    // The rewards are in minutes and the proxies count seconds: 60 gives 3600 and 30 gives 1800.
    // Both tolerances leave about 3.6 seconds for the time that has passed since the payout.
    CHECK(player.proxy<HeartsProxy>().unLimitTime() == doctest::Approx(3600).epsilon(0.001));
    CHECK(player.proxy<BalloonsProxy>().unLimitTime() == doctest::Approx(1800).epsilon(0.002));
    // "fortuna_spins" and "fortune" fill the same counter: 1 + 2.
    CHECK(player.state().fortunaSpins == spinsBefore + 3);
    CHECK(player.state().allRealPaymentsCount == 0.29);
}

TEST_CASE("only a yes of the server gives goods, and only a final no drops the purchase") {
    struct Case {
        const char* fault;
        Value with;
        bool failWindow;
    };
    Player player({.level = 5, .online = true, .errors = {"request: ", "Server error code"}});
    leavePending(player, sold(hundredCoins, "order"));
    // The first four answers cannot be understood, so the purchase waits in silence. The last is a
    // proper error with code 2, which is not final either: the purchase stays, but the player gets
    // a window. This case has to come last, since its open window would spoil the check of a later
    // one.
    for (const Case& one :
         {Case{"garbage", {}, false}, Case{"empty", {}, false}, Case{"errorPage", {}, false},
          Case{"answer", Value::list(), false}, Case{"error", 2, true}}) {
        CAPTURE(one.fault);
        // An answer that cannot be understood is asked for again within the same run, so the fault
        // must hold for two requests, or the second would pay. A proper error is not repeated.
        player.outside.fault("paymentMobile", one.fault, one.failWindow ? 1 : 2, one.with);
        const std::size_t asked = player.outside.received("paymentMobile").size();
        validate(player, 3.5);
        // Shows that the server was really asked, and that the unchanged coins do not come from a
        // run that did nothing.
        CHECK(player.outside.received("paymentMobile").size() > asked);
        CHECK(player.state().coins == 100);
        CHECK(pendingFiles() == 1);
        CHECK(player.facade.view.has<PurchaseFailMediator>() == one.failWindow);
        CHECK(player.reads("still being checked") == one.failWindow);
    }
    // The faults are used up, and the same file that outlasted five refusals now pays.
    validate(player);
    CHECK(player.state().coins == 200);
    CHECK(pendingFiles() == 0);
}

TEST_CASE("bad pending purchases give nothing, and hold up no good one") {
    Player player({.level = 5, .online = true, .errors = {"Server error code \"6\"", "Nothing is known"}});
    const Path folder = Files::privateFolder() / "validation";
    // The order ID is text from outside and must not lead the file out of the folder; the count of
    // six below includes this one.
    leavePending(player, sold(hundredCoins, "../../escape"));
    // Written down in the same second as the one before. Neither may overwrite the other.
    leavePending(player, sold(hundredCoins, "in the same second"));
    leavePending(player, sold("zq_unheard_of", "unknown"));
    leavePending(player, {hundredCoins, "forged", "no signature", 0});
    Files::replace(folder / "9_torn", platform::bytesOf("{\"data\": {\"itemId\""));
    Files::replace(folder / "9_null", platform::bytesOf("null"));
    CHECK(pendingFiles() == 6);

    player.facade.send(GameNotifications::VALIDATION_PAYMENT_INFO);  // two runs at once
    validate(player);
    // The two good purchases pay 100 each, on top of the first 100.
    CHECK(player.state().coins == 300);
    // The two good ones and the forged one. The unknown item is not sent at all, and the second
    // run does not repeat what the first has under way.
    CHECK(player.outside.received("paymentMobile").size() == 3);
    CHECK(pendingFiles() == 3);  // the two that do not read, and the unknown item
    // A player without an account is sent as the word "null", not as a missing field.
    CHECK(player.outside.received("paymentMobile").front().text("social_id") == "null");
}

TEST_CASE("what a kill has left of a purchase's file is not taken for a damaged purchase") {
    Player player({.level = 5, .online = true});
    // A write that is stopped halfway leaves such a name behind. The file is empty, so reading it
    // as a purchase would log an error.
    Files::replace(Files::privateFolder() / "validation/2026_03_10_11_00_00.new", {});
    validate(player);
    CHECK_FALSE(player.logged("cannot be read"));
}

TEST_CASE("a purchase that cannot be written down stays with the store, and is not paid twice") {
    Player player(shopper());
    player.expectError("cannot write");
    const Path folder = Files::privateFolder() / "validation";
    // Removes only an empty folder, which it is before the first purchase. The plain file put in
    // its place makes each attempt to write a purchase fail.
    fs::remove(folder);
    Files::replace(folder, platform::bytesOf("in the way"));
    const Purchase first(player);
    player.wait(1);
    CHECK(player.state().coins == 100);
    // Without a file a crash would lose the purchase, so the item is left with the store and no
    // goods are given. The caller hears false although the store said yes.
    CHECK(InAppBillingManager::isAlreadyOwnItem(hundredCoins));
    CHECK(first.ends == std::vector{false});
    CHECK(player.reads("the store keeps it"));

    fs::remove(folder);
    const Purchase again(player);
    player.wait(1);
    CHECK(again.ends == std::vector{true});
    // The second attempt takes up the purchase the store still holds: no new sheet, and the price
    // counted once.
    CHECK(player.outside.sheets.size() == 1);
    CHECK(player.state().coins == 200);
    CHECK(player.state().allRealPaymentsCount == 2.99);
    CHECK_FALSE(InAppBillingManager::isAlreadyOwnItem(hundredCoins));
}

TEST_CASE("a purchase that does not come about always tells its caller, and the player why") {
    struct Case {
        const char* window;
        std::function<void(Player&)> trouble;
        const char* words = "";
    };
    const Case cases[]{
        {"PurchaseFailMediator", [](Player& player) { player.outside.agrees = false; }, "Maybe another time"},
        {"NoInternetMediator", [](Player& player) { player.outside.setDown(true); }},
        {"NoInternetMediator", [](Player& player) { player.outside.useNoServer(), player.restart(); }},
        {"SessionUndefinedMediator",
         [](Player& player) { player.outside.answerWith("serverTest", Value::object({{"status", false}})); }},
    };
    for (const Case& one : cases) {
        CAPTURE(one.window);
        Player player(shopper());
        player.expectError("request: ");
        // The trouble must meet a game that has already started, not its start.
        player.wait(0.5);
        one.trouble(player);
        const Purchase purchase(player);
        player.wait(4.5);
        CHECK(purchase.ends == std::vector{false});
        // The full list of windows is compared, so a second window on top would fail as well.
        CHECK(player.windows() == one.window);
        CHECK(player.reads(one.words));
        CHECK(player.state().coins == 100);
        CHECK(player.state().allRealPaymentsCount == 0);
        CHECK(pendingFiles() == 0);
    }
}

// Both rounds leave the same token, since it is made from the same item and an empty order. The
// first pays; in the second the file is cleared away and the coins stay at 200.
TEST_CASE("a purchase without an order id is known by its token, and comes once") {
    Player player({.level = 5, .online = true});
    const PurchaseRecord gift = sold(hundredCoins, "");
    for (int again = 0; again < 2; ++again) {
        leavePending(player, gift);
        validate(player);
        CHECK(player.state().coins == 200);
        CHECK(pendingFiles() == 0);
    }
}

TEST_CASE("who has paid hears when the goods take longer") {
    Player player(shopper());
    player.expectError("request: ");
    // Both tries of the first run fail, so the purchase has to wait for the next one.
    player.outside.fault("paymentMobile", "errorPage", 2);
    const Purchase purchase(player);
    player.waitForText("still being checked");
    // The caller hears that the money was paid, not that the goods have come: the coins are still
    // at 100.
    CHECK(purchase.ends == std::vector{true});
    CHECK(player.state().coins == 100);
    validate(player);
    CHECK(player.state().coins == 200);
}

TEST_CASE("a purchase outlives a reload of the game, and comes when the server is back") {
    Player player(shopper());
    player.expectError("request: ");
    // The answer is held back so that the reload falls between the request and its answer.
    player.outside.fault("paymentMobile", "delay", 1, 1);
    const Purchase first(player);
    player.waitUntil([] { return pendingFiles() == 1; });
    player.facade.send(GameNotifications::RELOAD_GAME);
    player.play();
    player.wait(2);
    CHECK(player.proxy<PlayerProxy>().coins() == 200);

    const Purchase second(player);
    // The server goes down only after the purchase is on the disk, so that there is something to
    // wait with.
    player.waitUntil([] { return pendingFiles() == 1; });
    player.outside.setDown(true);
    player.idle(45);
    CHECK(player.proxy<PlayerProxy>().coins() == 200);
    player.outside.setDown(false);
    // The test sends no validation here: the game has to ask again by itself once the server is
    // back.
    player.waitUntil([&] { return player.proxy<PlayerProxy>().coins() == 300; }, 40);
}

namespace {

/// The money is taken by a page that hosts the game. Only the test plays it.
struct PaidOnPage {
    // Swaps the commands for store purchases for the one that asks a page, and catches the request
    // so that the test can answer it. Create it before the Purchase, or the request goes the old
    // way.
    explicit PaidOnPage(Player& player) {
        player.facade.control.del<BuyBankItemMobileCommand>();
        player.facade.control.del<MobilePaymentCommand>();
        player.facade.control.reg<BuyBankItemCommand>(GameNotifications::BUY_BANK_ITEM);
        player.facade.addListener(
            PaymentParams::SEND_PAYMENT,
            platform::Callback<const platform::Notification&>::unowned(
                [this](const platform::Notification& sent) { asked = sent.body<PaymentParams>(); }));
    }
    // Needs a purchase to have been asked for first, since `asked` is empty until then.
    void answer(std::string_view result) const { asked->callback(Value::object({{"type", result}})); }

    platform::Ref<PaymentParams> asked;
};

Saved visitor() {
    return {.level = 5, .also = [](LocalState& state) { state.isFBRewardRecived = true; }, .connected = true};
}

}  // namespace

TEST_CASE("what is paid for on a hosting page comes once, and is thanked for when it has come") {
    struct Case {
        const char* name;
        int lostAnswers;
        bool isClosed;
    };
    // A question is tried twice, so 14 lost answers are seven questions, and 2 are one question,
    // after which the game is killed.
    for (const Case& one : {Case{"at once", 0, false}, Case{"after seven questions", 14, false},
                            Case{"after a lost answer and a kill", 2, true}}) {
        CAPTURE(one.name);
        Player player(visitor());
        player.expectError("request: ");
        const PaidOnPage page(player);
        if (one.lostAnswers > 0) player.outside.fault("myStatus", "dropAfter", one.lostAnswers);

        const Purchase paid(player);
        CHECK(page.asked->code == "bank;zq_bank_group_2;bank;pack");
        CHECK(page.asked->imageURL.ends_with("iteminfo?group=bank&alias=zq_bank_group_2"));
        page.answer(PaymentResult::SUCCEEDED);
        // As with the store, the caller learns of the payment at once, whether or not the goods
        // have come.
        CHECK(paid.ends == std::vector{true});
        player.wait(6);
        const bool hasCome = one.lostAnswers == 0;
        CHECK(player.state().coins == (hasCome ? 200 : 100));
        CHECK(player.sees<PurchaseSuccessMediator>() == hasCome);
        CHECK(player.reads("still being checked") != hasCome);

        if (one.isClosed) player.killAndRestart();
        // The wait is long because the game repeats the question by itself, with pauses in
        // between.
        player.waitUntil([&] { return player.state().coins == 200; }, 120);
        CHECK(player.proxy<PlayerProxy>().coins() == 200);
        CHECK(pendingFiles() == 0);
        // Another start and some time on top: a purchase that is done must not come back.
        player.killAndRestart();
        player.wait(15);
        CHECK(player.state().coins == 200);
        // The server gets the code without its last two parts, the place and the currency.
        CHECK(player.outside.received("myStatus").back()["paymentId"] == "bank;zq_bank_group_2");
    }
}

TEST_CASE("a page's payment that the disk refuses comes when it can be written down") {
    Player player(visitor());
    player.expectError("cannot write");
    const PaidOnPage page(player);
    const Path folder = Files::privateFolder() / "validation";
    fs::remove(folder);
    // The page does not keep the purchase as the store does, so the game must hold on to it and
    // try the write again. That is why the caller is not told false, and why no restart is allowed
    // here.
    Files::replace(folder, platform::bytesOf("in the way"));
    const Purchase paid(player);
    page.answer(PaymentResult::SUCCEEDED);
    player.wait(25);
    CHECK(player.state().coins == 100);
    CHECK(player.reads("still being checked"));  // he has paid, and must not wonder
    player.tap("btnContinue");
    player.waitUntilGone<PurchaseFailMediator>();
    // From here the write can succeed, and the goods must come without another tap or message.
    fs::remove(folder);
    player.waitFor<PurchaseSuccessMediator>();
    CHECK(player.state().coins == 200);
    CHECK(player.state().allRealPaymentsCount == 2.99);
}

TEST_CASE("a page that takes no money gives nothing") {
    Player player(visitor());
    const PaidOnPage page(player);
    const Purchase declined(player);
    page.answer("PAYMENT_ERROR");
    CHECK(declined.ends == std::vector{false});
    // The player is told of the refusal too, in a window that has to be closed.
    player.tap("btnContinue");
    CHECK(pendingFiles() == 0);
}

TEST_CASE(
    "what the server has given with a page's payment comes on top of what was won and spent meanwhile") {
    Player player(visitor());
    player.state().addItem({"Frog_Bubble", 5});
    // Tells the server of the five Frog_Bubble before any are spent. What it answers later is
    // measured against this.
    player.facade.send(GameNotifications::SEND_OFFLINE_PROGRESS);
    player.wait(1);
    const PaidOnPage page(player);
    for (int spent = 0; spent < 3; ++spent) player.state().delOneItem("Frog_Bubble");
    player.state().coins += 40;
    // The answer is not copied over the state; its difference to what the server last knew is
    // added. Coins: 200 - 100 = 100 on top of the 140 here makes 240. Frog_Bubble: 6 - 5 = 1 on
    // top of the 2 left makes 3. Panda_bubble is new and comes in full.
    player.outside.answerWith("myStatus", platform::parseJson(R"({"coins": 200, "moon": {"unlim": 60},
        "items": [{"alias": "Frog_Bubble", "count": 6}, {"alias": "Panda_bubble", "count": 30}]})"));
    const Purchase paid(player);
    page.answer(PaymentResult::SUCCEEDED);
    player.waitFor<PurchaseSuccessMediator>();
    player.wait(1);
    // The second round looks at the state after a restart: the sums must be saved, and not added
    // again.
    for (int start = 0; start < 2; ++start) {
        CHECK(player.proxy<PlayerProxy>().coins() == 240);
        CHECK(player.state().stockOf("Frog_Bubble") == 3);
        CHECK(player.state().stockOf("Panda_bubble") == 30);
        CHECK(player.proxy<BalloonsProxy>().unLimitTime() > 0);
        player.killAndRestart();
    }
}

TEST_CASE("of a page's pack that the catalogue lacks the server knows what it gives") {
    Player player(visitor());
    const platform::PurchaseRecord paid{"zq_new_pack", "order-7", {}, Player::firstDate};
    // The fourth argument marks a page's payment. Its goods are read from the server's status, so
    // the catalogue need not know the pack; a store purchase of an unknown item stays waiting
    // instead.
    player.facade.send(GameNotifications::SAVE_PAYMENT_INFO_IN_LOG,
                       platform::make<PaymentVO>(paid, 2.99, std::nullopt, "bank;zq_new_pack"));
    player.outside.answerWith("myStatus", platform::parseJson(R"({"coins": 600})"));
    validate(player);
    CHECK(player.proxy<PlayerProxy>().coins() == 600);
}

TEST_CASE("goods that cannot be saved keep their purchase waiting, and come once") {
    Player player(shopper());
    for (const char* error : {"cannot write", "could not be saved"}) player.expectError(error);
    player.expectError(alreadyReceived);
    const Path inTheWay = Files::privateFolder() / (player.proxy<tarvex::AppProxy>().localAppName() + ".new");
    // A folder under the name that saving writes to first, so the player's state cannot be saved
    // while purchases still can.
    fs::create_directory(inTheWay);
    const Purchase purchase(player);
    player.waitFor<PurchaseSuccessMediator>();
    validate(player);
    // The goods are in memory only, so the purchase must stay on the disk. Validating again must
    // not add a second 100 in the same session.
    CHECK(player.state().coins == 200);
    CHECK(pendingFiles() == 1);

    fs::remove(inTheWay);
    // The unsaved coins are lost with the kill. The waiting purchase brings them back once,
    // although the server reports it as already received, and only then is its file removed.
    player.killAndRestart();
    player.wait(0.5);
    CHECK(player.proxy<PlayerProxy>().coins() == 200);
    CHECK(pendingFiles() == 0);
}
