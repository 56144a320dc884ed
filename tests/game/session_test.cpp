/*
 * Checks what remains of the player's state after restarts, kills, jumps of the clock, damaged
 * files and a change of account, and how a login answer is translated. The players here have no
 * server, so the local rules answer their requests. A test changes the state, runs a step so that
 * it reaches the disk, kills or restarts the game, and compares what was loaded. A purchase by
 * buyLives costs 12 coins, so the number of coins tells which saved state the game has found.
 */
#include <doctest/doctest.h>

#include <cmath>
#include <filesystem>

#include "game/dataBase/ask.h"
#include "game/dataBase/balloons/balloons.h"
#include "game/dataBase/gameplay/current_level.h"
#include "game/dataBase/gameplay/level_vo.h"
#include "game/dataBase/hearts/hearts.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/requests/auth.h"
#include "game/httpProtocol/requests/lives.h"
#include "game/httpProtocol/support_record.h"
#include "support/levels.h"
#include "support/player.h"
#include "tarvex/framework/base_notifications.h"

using namespace game;
using platform::Clock;
using platform::parseJson;
using platform::toJson;
using platform::Value;

namespace {

// Returned by value, so a caller can append a suffix to reach the files beside it.
std::filesystem::path stateFile(const Player& player) { return player.folder / "player/RuvozoVirur"; }

// The lives are set to 0 so that there is something to refill. The step at the end gives the state
// time to be written, since the tests go on to kill the game or damage its file.
void buyLives(Player& player) {
    player.state().lives = 0;
    ask<RequestLifeRefill>();
    player.run(1);
}

}  // namespace

TEST_CASE("a new player begins with what the rules give him, and is known at the next start") {
    Player player({.level = 0, .plays = false});
    player.waitForText("PLAY");
    player.play();
    player.picture("first-start");
    CHECK(player.proxy<PlayerProxy>().coins() == 60);
    CHECK(player.proxy<HeartsProxy>().count() == 5);
    const TimeStamp installed = player.state().firstAuthTimeStamp;
    const std::string device = player.state().deviceId;
    CHECK(installed > 0);

    // An hour passes, so a time of installation that was set anew would differ from the first one.
    player.killAndRestart(3600);
    CHECK(player.state().firstAuthTimeStamp == installed);
    CHECK(player.state().deviceId == device);
}

TEST_CASE("a returning player finds what he has left") {
    Player player({.level = 26, .stars = 2, .lives = 3, .coins = 123, .feathers = 7});
    CHECK(player.proxy<PlayerProxy>().coins() == 123);
    CHECK(player.proxy<PlayerProxy>().feathers() == 7);
    CHECK(player.proxy<HeartsProxy>().count() == 3);
    CHECK(player.proxy<ProgressProxy>().world().lastUnlockedLevel()->alias() == "level_26");
}

TEST_CASE("the discount and the gate follow the clock, whether the game runs, sleeps, waits or is closed") {
    constexpr int hour = 3600;
    // Idling through 40 days step by step would take too long, so the running game sleeps through
    // spans of more than a day. The lambdas capture nothing, which lets them be plain function
    // pointers.
    const std::pair<std::string, void (*)(Player&, int)> ways[]{
        {"running", [](Player& player,
                       int seconds) { seconds > 24 * hour ? player.sleep(seconds) : player.idle(seconds); }},
        {"asleep", [](Player& player, int seconds) { player.sleep(seconds); }},
        {"in the background", [](Player& player, int seconds) { player.background(seconds); }},
        {"closed", [](Player& player, int seconds) { player.restart(seconds); }},
    };
    for (const auto& way : ways) {
        CAPTURE(way.first);
        Player player({.level = 40, .also = [](LocalState& state) {
                           state.credit(parseJson(R"([{"type": "discount_bank", "count": 1440}])"));
                           state.setLevelScore("level_40", 100'000);
                           state.lockedEpisodeAlias = "episode_3";
                           state.unlockEpisodeTimeCont = 4 * hour;
                       }});
        // Counted from the player's first date, because the spans below add up on one player.
        // After 1 second, 29 minutes and 3 hours it is 12541 seconds, still short of the gate's
        // 14400 by 1859; the 40 days then pass both limits.
        const auto passed = [] { return static_cast<int>((Clock::epochMs() - Player::firstDate) / 1000); };
        const auto checkLeft = [&](double shown, int of) {
            CAPTURE(of);
            // What has run out must read 0, not less. Two seconds are allowed for the steps that
            // the game itself takes.
            CHECK(std::abs(shown - std::max(of - passed(), 0)) <= 2);
        };
        for (const int seconds : {1, 29 * 60, 3 * hour, 40 * 24 * hour}) {
            CAPTURE(seconds);
            way.second(player, seconds);
            // What a login would tell the shop and the gate now.
            const Value login = platform::make<RequestAuthOffline>()->loadData(nullptr);
            checkLeft(login.number("discount_bank"), 24 * hour);
            checkLeft(login["ep_unlock"].number("time_end"), 4 * hour);
            CHECK(login.text("level") == (passed() < 4 * hour ? "level_40" : "level_41"));
        }
    }
}

TEST_CASE("a purchase outlasts a kill, and a level that was left running costs a life") {
    Player player({.coins = 30});
    // Marks a level as still running when the game is killed. The first start takes a life for it
    // and must clear the mark, or the second start would take another.
    player.state().flagInGameActiveMoon = true;
    buyLives(player);
    player.killAndRestart();
    CHECK(player.proxy<PlayerProxy>().coins() == 18);
    CHECK(player.proxy<BalloonsProxy>().count() == 4);
    player.killAndRestart();
    CHECK(player.proxy<BalloonsProxy>().count() == 4);
}

TEST_CASE("a level's result outlasts a kill in the step after it") {
    Player player({.level = 3});
    startLevel(player, "level_3");
    player.facade.send(GameNotifications::LEVEL_COMPLETE,
                       platform::make<LevelCompleteVO>(LevelCompleteType::WIN, 100'000));
    // The kill may come only once the result is in the state, with a single step to write it. The
    // next level must then be open, and the 5 hearts show that the won level is not charged as one
    // left running.
    player.waitUntil([&] { return player.state().levelScore("level_3") > 0; });
    player.run(1);
    player.killAndRestart();
    CHECK(player.state().curentOpenLevelAlias == "level_4");
    CHECK(player.proxy<HeartsProxy>().count() == 5);
}

TEST_CASE("a state that does not read gives way to its previous copy, and is kept") {
    Player player({.coins = 100});
    // Two purchases make two saves: the file holds 76 coins and its previous copy 88. With the
    // file cut to 200 bytes, the game must come back with 88.
    buyLives(player);
    buyLives(player);
    std::filesystem::resize_file(stateFile(player), 200);
    player.expectError("cannot read");
    player.killAndRestart();
    CHECK(player.proxy<PlayerProxy>().coins() == 88);
    // The size shows that it is the damaged file that was put aside, and not a new one.
    CHECK(std::filesystem::file_size(stateFile(player) += ".unreadable") == 200);
}

TEST_CASE("a state that cannot be written is tried again at the next change") {
    Player player({.coins = 100});
    std::filesystem::remove(stateFile(player));
    // A directory with something in it stands where the file should go, so the save fails. The
    // purchase lives on in memory, and the next save writes both: 100 less twice 12 is 76.
    std::filesystem::create_directories(stateFile(player) / "in the way");
    player.expectError("could not be saved");
    player.expectError("Is a directory");
    buyLives(player);
    CHECK(player.logged("Is a directory"));
    CHECK_FALSE(player.state().saveNow());

    std::filesystem::remove_all(stateFile(player));
    buyLives(player);
    player.killAndRestart();
    CHECK(player.proxy<PlayerProxy>().coins() == 76);
}

TEST_CASE("a local rule leaves a record for the support, with what the player has after it") {
    Player player({.coins = 30});
    std::vector<platform::Ref<SupportObjectLog>> records;
    player.facade.addListener(
        GameNotifications::SAVE_ITEMS_INFO_IN_LOG,
        platform::Callback<const platform::Notification&>::unowned(
            [&](const platform::Notification& it) { records.push_back(it.body<SupportObjectLog>()); }));
    player.state().unlimitBalloonsCount = 3600;
    // The 3600 seconds began 1200 seconds ago, so the record must give the 2400 that are left and
    // not the number that is stored.
    player.state().unlimitBalloonsTimeStamp = platform::Clock::epochMs() - 1200'000;
    buyLives(player);
    platform::make<RequestAuthOffline>()->loadData(Value::object({{"key", "secret"}}));
    REQUIRE(records.size() == 2);
    CHECK(records[0]->type == "RequestLifeRefillOffline");
    // The number of fields is fixed here, so a field that is added to the record or dropped from
    // it has to be counted anew.
    CHECK(records[0]->offlineData.size() == 39);
    CHECK(records[0]->offlineData.integer("coins") == 18);
    CHECK(records[0]->offlineData.integer("unlimitBalloonsCount") == 2400);
    // The login is the second record, and its request carries the coins as they are after the
    // purchase. The key it was given must appear only as stars.
    CHECK(records[1]->requestData.integer("coins") == 18);
    CHECK(records[1]->requestData.text("key") == "***");
}

TEST_CASE("the first social account takes the state over, and another one begins anew") {
    Player player({.level = 5, .also = [](LocalState& state) { state.creditedOrders = {"order-1"}; }});
    // The calls build on each other, as they share one player. A waiting result is put into the
    // buffer before the account is bound: it stays for "anna" and must be gone for "bert", whose
    // game begins anew. The comparison goes through std::string because two char pointers would
    // compare addresses.
    const auto logIn = [&](const char* id) {
        player.proxy<PlayerProxy>().updateProfile(Value::object({{"uid", id}}));
        player.proxy<ProgressBuffer>().levelsProgress = {{"level_1", 100, 1}};
        player.facade.send(tarvex::BaseNotifications::BIND_FB_ID);
        player.run(1);
        CHECK(player.proxy<ProgressBuffer>().levelsProgress.empty() == (id == std::string("bert")));
        player.killAndRestart();
        CHECK(player.state().isCredited("order-1"));  // a device pays an order out once, whoever plays
        return player.state().curentOpenLevelAlias;
    };
    CHECK(logIn("anna") == "level_5");
    CHECK(logIn("anna") == "level_5");
    CHECK(logIn("bert") == "level_1");
}

TEST_CASE("the login answer is translated for the features") {
    struct Case {
        const char *answer, *block, *translated;
    };
    // Entries that cannot be used are left out: the null among the level results, the
    // "accept_cake" messages, and rotations whose offer is not in the answer. An offer's time
    // comes from its rotation, 3 seconds and not its own 1. Of the friend's penalties, "sl"
    // forbids sending a life and "sh" helping with an episode, while asking stays allowed.
    for (
        const Case& it : {
            // A price with a decimal comma, "4,99", becomes the number 4.99. "1,2,3" is no number
            // and becomes null, as do the rewards that are missing.
            Case{R"({"bank": {"active": [{"alias": "p", "cost": "4,99", "oldPrice": "1,2,3"}]}})", "bank",
                 R"({"options":{"active":[{"alias":"p","spent":{"type_currency":"usd","count":4.99},)"
                 R"("oldPrice":null,"receive":null}]}})"},
            {R"({"offers": [{"alias": "spring", "buttons": [{"alias": "b1", "hard": 2,
                  "rewards": [{"type": "item", "count": 3, "alias": "Owl"}]}]}]})",
             "bankOffers",
             R"({"bankOffersOptions":[{"alias":"offer;spring;b1","spent":{"type_currency":"usd","count":2},)"
             R"("receive":[{"type_currency":"item","count":3,"item_alias":"Owl"}]}]})"},
            {R"({"level": "level_3", "level_results": [null, {"alias": "level_2", "score": 5}],
                  "moon": {"level": "moon_1", "lock": {"alias": "m"}}})",
             "progress",
             R"({"world_progress":{"levelAlias":"level_3","score":{"level_2":5}},)"
             R"("moon_progress":{"levelAlias":"moon_1","lock_data":{"alias":"m"}}})"},
            {R"({"friends": [{"id": 7, "penalties": ["sl", "sh"]}]})", "friends",
             R"({"7":{"id":7,"availableSendLife":false,"availableAskLife":true,"availableHelpEpisode":false}})"},
            {R"({"messages": {"accept_life": ["a"], "accept_cake": ["b"]}})", "messagesData",
             R"({"list":[{"type":"accept_life","friendID":"a"}]})"},
            {R"({"daily": {"day": 2, "days": [{"day": 1, "rewards": [{"type": "coins", "count": 5}]}]}})",
             "dailyBonus", R"({"day":2,"days":[{"day":1,"rewards":[{"count":5,"type":"soft"}]}]})"},
            {R"({"offers": [{"alias": "zq_a", "seconds": 1}], "rotations": [{"offer": "a", "seconds": 2},
                  {"offer": "zq_a", "seconds": 3}, {"offer": "b", "seconds": 4}]})",
             "offers",
             R"([{"alias":"zq_a","time_left":3,"bank":{"hard":null,"hard_old":null,"hard_sale":null,)"
             R"("soft":null,"rewards":[]}}])"},
            {R"({"tutorials": ["walls"]})", "tutorialSettings", R"({"walls":{"active":false}})"},
        }) {
        // The block is compared as text, so the order of its keys and the nulls in it count as
        // well.
        CHECK(toJson(platform::make<RequestAuth>()->directResponse(it.answer)[it.block]) == it.translated);
    }
}
