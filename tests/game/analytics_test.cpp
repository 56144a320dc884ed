// What the analytics and the attribution service are told, and a page that hosts the game.

#include <doctest/doctest.h>

#include "game/analytics/analytics_proxy.h"
#include "game/analytics/collectors.h"
#include "game/controller/buy_lives.h"
#include "game/controller/shop/buy_booster.h"
#include "game/controller/shop/store_purchase.h"
#include "game/dataBase/analytics/track_event.h"
#include "game/dataBase/events/events_data.h"
#include "game/dataBase/gameplay/current_level.h"
#include "game/dataBase/shop/shop.h"
#include "game/dataBase/tutorial/tutorial.h"
#include "game/dataBase/update_data_vo.h"
#include "game/game_notifications.h"
#include "game/views/map/map_screen.h"
#include "game/views/tutorial/tutorial_window.h"
#include "game/views/windows/fortune/fortune_window.h"
#include "game/views/windows/shop/shop_window.h"
#include "support/levels.h"
#include "support/played_page.h"

using namespace game;
using platform::make;
using platform::Value;

namespace {

/// The details of all calls of one kind, from a stand-in's lines "TIME KIND DETAILS".
Value::List calls(Player& player, const std::string& kind, const std::string& file = "analytics.log") {
    // The mark has a space on both sides, so it matches a whole kind. What follows it up to the
    // end of the line is parsed as JSON; on a last line without a line break, substr cuts the
    // length to what is left.
    const std::string text = player.outside.file(file), mark = ' ' + kind + ' ';
    Value::List found;
    for (auto at = text.find(mark); at != std::string::npos; at = text.find(mark, at)) {
        at += mark.size();
        found.push_back(platform::parseJson(text.substr(at, text.find('\n', at) - at)));
    }
    return found;
}

std::string last(Player& player, const std::string& kind) {
    const Value::List all = calls(player, kind);
    return all.empty() ? "none" : toJson(all.back());
}

Value parametersOf(Player& player, std::string_view event) {
    Value parameters;
    for (const Value& call : calls(player, "customEvent")) {
        // A later call overwrites an earlier one, so the parameters of the latest event of that
        // name remain; an event that was not sent leaves the value empty.
        if (call.text("name") == event) parameters = call["parameters"];
    }
    return parameters;
}

std::string attributed(Player& player) {
    std::string names;
    // A space follows each name, which is why the expected texts end in one; no event at all gives
    // an empty text.
    for (const Value& event : calls(player, "event", "attribution.log")) names += event.text("name") + ' ';
    return names;
}

/// Where a page hears that something was bought during `buying`, and what.
std::string labelOf(const std::function<void()>& buying) {
    // The page has to be there before the purchase, and it goes when the label has been read.
    const Hosting hosting;
    buying();
    const Value buy = hosting.page().lastScript("sendBuy");
    return buy.text("TagPlace") + ' ' + toJson(buy["PurchaseDetails"]["received"]);
}

}  // namespace

TEST_CASE("a level is reported from its start to its result") {
    Player player({.level = 2, .coins = 70});
    CHECK(toJson(parametersOf(player, "Preloader_loading")) == R"({"Loading_Preloader":"100%","Level":2})");
    startLevel(player, "level_2");
    CHECK(last(player, "progressionStart") == R"({"location":"level_2","source":"level_1","difficulty":1})");
    // A reference, not a copy: the same text is filled here and has to be empty at the end of the
    // test.
    const std::string& attempt = player.proxy<AnalyticsProxy>().service.gameGuid;
    CHECK(!attempt.empty());

    // doctest runs the whole test once for each of these branches, so each begins with a new
    // player, and the checks at the bottom follow whichever branch was taken.
    SUBCASE("won") {
        winLevel(player, 3);
        const Value end = calls(player, "progressionEnd").at(0);
        CHECK(end.flag("success"));
        CHECK(end["earned"].integer("stars/stars_3") == 3);
        CHECK(end["earned"].integer("soft/score") > 0);
        const Value held = parametersOf(player, "Item_select");
        // The 70 are the coins that the player was given above; this event tells what he holds,
        // not what he earned.
        for (const auto& [good, count] : {std::pair{"soft/gold", 70}, {"life", 5}, {"moon_life", 5}})
            CHECK(held.integer(good) == count);
        CHECK(parametersOf(player, "LevelType_1").has("shots_success"));
        CHECK(attributed(player) == "af_level_achieved ");
    }
    SUBCASE("with what he has bought") {
        const auto helpers =
            player.proxy<ShopProxy>().boosters().getItem("shop_items_ingame", "Turtle_Bubble_5");
        player.facade.send(GameNotifications::BUY_BOOSTER,
                           make<BuyBoosterVO>(helpers, BuyPlacement::IN_GAME));
        // Read after the helper is paid for and before the extra shots, so it parts the two
        // purchases. Were the helper 20 coins and the shots 10, the last purchase would report 10,
        // and the end of the level 30, all that is missing from the first 70.
        const int left = player.state().coins;
        runOutOfShots(player);
        player.tap("btnGoOn");
        player.wait(1);
        CHECK(calls(player, "inAppPurchase").back()["spent"].integer("soft/gold") ==
              left - player.state().coins);
        winLevel(player);
        CHECK(calls(player, "progressionEnd").at(0)["spent"].integer("soft/gold") ==
              70 - player.state().coins);
    }
    SUBCASE("lost") {
        loseLevel(player);
        CHECK(last(player, "progressionEnd") ==
              R"({"location":"level_2","success":false,"earned":{},"spent":{}})");
        const Value loss = parametersOf(player, "LevelType_1");
        CHECK(loss.has("cells_earned_fail"));
        // The fallback of -1 tells a missing count from a real 0.
        CHECK(loss.integer("shots_fail", -1) == 0);
        CHECK(loss.text("LevelType_id") == "level_2");
        CHECK(attributed(player).empty());
    }
    // These two hold after every branch, the lost one too: the first levelUp names 3, one above
    // the level that was played, and the text behind the reference is empty again.
    CHECK(calls(player, "levelUp").at(0).integer("level") == 3);
    CHECK(attempt.empty());
}

TEST_CASE("nothing is reported while an author tries out his level") {
    Player player;
    player.proxy<CurrentLevelProxy>().testMode = true;
    sendAnalytics(TrackEvent::BUY, BuyInfo::forCoins(10, "shots"));
    CHECK(last(player, "inAppPurchase") == "none");
}

TEST_CASE("a server switches the log of the analytics on and off") {
    Player player;
    for (const bool on : {true, false}) {
        const Value switches = Value::object({{"AnalyticsService_Log", on}});
        transferData(Value::object({{"game_config", Value::object({{"analytic", switches}})}}));
        CHECK(last(player, "logLevel") == (on ? "1" : "0"));
    }
}

TEST_CASE("purchases are reported, and the first one for money once") {
    Player player({.level = 5, .lives = 0, .online = true});
    player.facade.send(GameNotifications::BUY_LIFE, make<BuyLifeVO>());
    const Value refill = calls(player, "inAppPurchase").at(0);
    // The player was given no number of coins and starts with 100, so what is missing from 100 is
    // the price.
    CHECK(refill["spent"].integer("soft/gold") == 100 - player.state().coins);

    player.outside.agrees = true;
    // The game restarts after each payment, so it has to remember the first one from run to run:
    // first_buy follows the first af_purchase and not the second. The log outlives the restart
    // too, or the wait for 2 payments would not end well.
    for (const std::size_t payments : {1u, 2u}) {
        buyInStore(player.proxy<ShopProxy>().bankDefault().getItemByAlias("bank;zq_bank_group_2"),
                   TagPlace::BANK, TagCurrency::PACK);
        player.waitUntil([&] { return calls(player, "realPayment").size() == payments; });
        player.restart();
    }
    // The service is told the product without "bank;", the part of the alias before the semicolon.
    CHECK(calls(player, "realPayment").at(0).text("product") == "zq_bank_group_2");
    CHECK(attributed(player) == "af_purchase first_buy af_purchase ");
}

TEST_CASE("the service hears each event in its own words") {
    Player player({.level = 20});
    const Products coins{make<CoinsProduct>(5)};
    // What goes in and what has to come out. Just the number is taken from episode_2 and
    // episode_7, while the chest keeps moon_episode_1 whole, and "coins" is told as
    // unlock_for_money.
    const struct {
        std::string_view event;
        platform::Body additions;
        std::string_view name, parameters;
    } cases[] = {
        {TrackEvent::EPISODE_UNLOCK, make<EpisodeUnlockAddition>("coins", "episode_2"), "Location_unlock",
         R"({"location_id":2,"unlock_method":"unlock_for_money"})"},
        {TrackEvent::CHEST_REWARD,
         make<RewardAddition>(coins, Value::object({{"episode", "moon_episode_1"}})), "chest_reward",
         R"({"episode_number":"moon_episode_1","user_level":1,"gold":5})"},
        {TrackEvent::BONUS_LEVEL_ACTIVATION, "episode_7", "bonus_level_activation",
         R"({"bonus_level_id":7,"user_level":20})"},
        {TrackEvent::GLOBAL_METAGAME, Value::object({{"planet", "one"}}), "metagame",
         R"({"planet_number":"one","coins_balance":100})"},
        {TrackEvent::VIRAL_QUEST_TASK_2_COMPLETE, {}, "Viral_Quest", R"({"viralQuestTask2Complete":1})"},
        {TrackEvent::ADVERTISING, "life", "advertising", R"({"advertising_event":"life","user_level":20})"},
    };
    for (const auto& one : cases) {
        sendAnalytics(one.event, one.additions);
        // The whole JSON is compared, so a key too many fails as well.
        CHECK(toJson(parametersOf(player, one.name)) == one.parameters);
    }

    // The number of the last step comes from the data, while the first has to be told as 1. The
    // markers -1 and -2 are expected before the first step and after the last.
    const int lastStep = player.proxy<TutorialProxy>().getStepData("finishLevel_10")->order;
    std::string firstStep = player.state().cms["tutorial"]["steps"].at(0).text("alias");
    player.facade.send(GameNotifications::TUTORIAL_OPENED, Value::list({firstStep, "finishLevel_10"}));
    CHECK(toJson(calls(player, "tutorialStep")) == toJson(Value::list({-1, 1, lastStep, -2})));
}

TEST_CASE("a new player's first lesson begins the tutorial") {
    Player player({.level = 0});
    player.waitFor<TutorialMediator>();
    player.waitUntil([&] { return !calls(player, "tutorialStep").empty(); });
    // The tutorial has only begun, so the closing -2 is not there yet.
    CHECK(toJson(calls(player, "tutorialStep")) == "[-1,1]");
}

TEST_CASE("the player's standing in an event is reported") {
    Player player({.level = 30, .online = true});
    const auto& events = player.proxy<EventsDataProxy>();
    // The type may still be empty after the start, and an empty type on both sides would satisfy
    // the first check below.
    player.waitUntil([&] { return !events.eventType().empty(); });
    sendAnalytics(TrackEvent::EVENT_DATA_PROGRESS);
    const Value standing = parametersOf(player, "trekking_event_data");
    CHECK(standing.text("event_type") == events.eventType());
    CHECK(standing.integer("event_place", -1) == events.userData().botPlace);
}

TEST_CASE("a hosting page gets the collected payloads, with the server's tags and nothing personal") {
    Player player({.level = 5, .lives = 0});
    const Hosting hosting;
    sendAnalytics(TrackEvent::SESSION, 100);
    player.facade.send(GameNotifications::BUY_LIFE, make<BuyLifeVO>());
    // This purchase for real money comes last, yet the last sendBuy below spent gold: the page
    // must not be told of it by that call.
    sendAnalytics(TrackEvent::BUY, make<BuyInfo>("real", "USD", 1));

    const Value session = hosting.page().lastScript("sendSession");
    CHECK(session.text("Platform") == "mob");
    CHECK(session.text("Level") == "level_5");
    CHECK(session.text("SessionDate").starts_with("2026-03-10 14:00:"));
    CHECK(!session.has("Hardware_Id"));

    const Value buy = hosting.page().lastScript("sendBuy");
    CHECK(buy.text("TagPlace") == "lobby");
    CHECK(buy["PurchaseDetails"]["spent"].text("type") == "gold");
    // The expected type is looked up in the server's data, so the test holds when the data change.
    CHECK(buy["PurchaseDetails"]["received"].at(0)["type"] ==
          player.state().cms["game_config"]["lives"]["TagType"]);

    const Value& tags = player.proxy<AnalyticsProxy>().payment.dsMetricsFields;
    const Value& shots = player.state().cms["level_failend"]["modes"].at(0)["attempts"].at(0);
    // One collection of tags serves wares from different places: an attempt of level_failend, a
    // ball and moon_life must each be found in it by alias.
    for (const std::string& ware :
         {shots.text("alias"), std::string("Hedgehog_Bubble"), std::string("moon_life")})
        CHECK(!tags[ware].text("TagType").empty());
}

TEST_CASE("a purchase is made in a level only while one is played") {
    Player player({.level = 2});
    const auto place = [] {
        // The purchase names no goods, so the received list is empty and the label tells where it
        // was made and nothing else.
        return labelOf([] { sendAnalytics(TrackEvent::BUY, BuyInfo::forCoins(10, {})); });
    };
    startLevel(player, "level_2");
    CHECK(place() == "ingame []");
    winLevel(player);
    player.tap("btnContinue");
    player.waitFor<MapMediator>();
    player.wait(1);
    CHECK(place() == "lobby []");
}

TEST_CASE("a network's page hears that a video was watched, but not for what") {
    const Hosting hosting;
    hosting.page().config.set("api", "FB");
    Player player({.level = 5});
    sendAnalytics(TrackEvent::ADVERTISING, "life");
    // The reason "life" is missing from the call: the name of the event goes out with an empty
    // object.
    CHECK(toJson(hosting.page().callsOf("FB.AppEvents.logEvent").back().arguments) ==
          R"(["advertising",null,{}])");
}

TEST_CASE("an opened gate is labelled with the tags of the episode behind it") {
    // The shut episode is episode_3, but the tags below are filed under episode_4 and the location
    // is told as 4: what counts is the episode that opens, one further on.
    Player player({.level = 40, .also = [](LocalState& state) {
                       state.setLevelScore("level_40", 100'000);
                       state.lockedEpisodeAlias = "episode_3";
                       state.unlockEpisodeTimeCont = 3600;
                       state.unlockEpisodeTimeStamp = Player::firstDate;
                   }});
    player.proxy<AnalyticsProxy>().payment.dsMetricsFields.set(
        "episode_4", Value::object({{"TagCurrency", "gate"}, {"TagType", "fourth"}}));
    CHECK(labelOf([&] {
              player.tap("btnGet");
              player.wait(1);
          }) == R"(lobby [{"currency":"gate","type":"fourth","amount":1}])");
    CHECK(parametersOf(player, "Location_unlock").integer("location_id") == 4);
}

TEST_CASE("a helper is labelled by the shop's tags before a level, and by his name in it") {
    Player player({.level = 20});
    const auto buy = [&](const char* shelf, const char* item, std::string_view where) {
        return labelOf([&] {
            const auto ware = player.proxy<ShopProxy>().boosters().getItem(shelf, item);
            player.facade.send(GameNotifications::BUY_BOOSTER, make<BuyBoosterVO>(ware, where));
            player.wait(1);
        });
    };
    player.tap("launcher_20");
    player.waitUntil([&] { return player.canTap("btnPlay"); });
    CHECK(buy("shop_items_startlevel", "Penguin_bubble", BuyPlacement::START_LEVEL_WINDOW) ==
          R"(level_start [{"currency":"coins","type":"purchase","amount":1}])");
    player.tap("btnPlay");
    waitForFirstShot(player);
    // In a level the label takes the alias of the helper without the number at its end:
    // Turtle_Bubble_5 becomes Turtle_Bubble.
    CHECK(buy("shop_items_ingame", "Turtle_Bubble_5", BuyPlacement::IN_GAME) ==
          R"(ingame [{"currency":"Turtle_Bubble","type":"booster","amount":1}])");
}

TEST_CASE("offers, the bank's packs and the wheel's spins have labels of their own") {
    Player player({.level = 11, .online = true});
    // The ten coins and the missing goods are the same each time, so the one key that is added
    // decides the label.
    const auto bought = [](std::string_view key, const char* value) {
        const auto purchase = BuyInfo::forCoins(10, {});
        purchase->expandInfo(key, value);
        return labelOf([&] { sendAnalytics(TrackEvent::BUY, purchase); });
    };
    CHECK(bought(BuyInfo::OFFER_TYPE, "bpack") ==
          R"(lobby [{"currency":"beginner","type":"pack1","amount":1}])");
    SUBCASE("the bank") {
        openWindow<ShopMediator>();
        CHECK(bought(BuyInfo::PRODUCT_PACK_NAME, "bank;coins_003") ==
              R"(lobby [{"currency":"pack","type":"pack3","amount":1}])");
    }
    SUBCASE("the wheel") {
        player.tap("btnFortune");
        player.waitFor<FortuneMediator>();
        // The open wheel gives the place, and the ID of the purchase the spin.
        CHECK(bought(BuyInfo::ID, "2") == R"(wheel [{"currency":"coins","type":"spin","amount":1}])");

        openWindow<ShopMediator>();
        const auto pack = make<BuyInfo>("real", "USD", 1);
        pack->expandInfo(BuyInfo::PRODUCT_PACK_NAME, "bank;coins_003");
        Value details = Value::object();
        // Real money is not looked for in sendBuy here: the payment is put into paymentInfo, and
        // the collector is called directly to fill the details. The label has to be that of the
        // pack, although the wheel was opened before the shop.
        player.proxy<AnalyticsProxy>().payment.paymentInfo = pack;
        CollectorBuy::collect(player.proxy<AnalyticsProxy>(), details);
        CHECK(toJson(details["PurchaseDetails"]["received"]) ==
              R"([{"currency":"pack","type":"pack3","amount":1}])");
    }
}
