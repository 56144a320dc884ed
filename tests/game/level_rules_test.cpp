// What the start, the loss and the win of a level do to the player's state.

#include <doctest/doctest.h>

#include "game/dataBase/gameplay/current_level.h"
#include "game/httpProtocol/requests/level_complete.h"
#include "game/httpProtocol/requests/level_start.h"
#include "game/httpProtocol/requests/more_shots.h"
#include "support/player.h"

using namespace game;
using platform::Clock;
using platform::parseJson;
using platform::Value;

namespace {

/// The translated answer of the local rule.
template <class Request>
Value answerTo(const Value& data) {
    Value answer;
    // The callback writes to a local variable by reference, so the rule has to answer before
    // sendRequest returns. A later answer would find the variable gone.
    sendRequest<Request>(
        {.data = data,
         .onAnswer = platform::Callback<const Value&>::unowned([&](const Value& given) { answer = given; })});
    return answer;
}

template <class Request = RequestLevelComplete>
Value win(const std::string& alias, int stars = 3) {
    // The score follows the stars, so three stars send 3000 points. The moon cases pass their own
    // request type and share the same data.
    return answerTo<Request>(Value::object({{"alias", alias}, {"score", 1000 * stars}, {"sc", stars}}));
}

}  // namespace

TEST_CASE("a start arms and pays the chosen boosters, and brings the last scenario of the open level") {
    Player player({.level = 7});
    LocalState& state = player.state();
    state.items = {{"Penguin_bubble", 2}};
    // The open level 7 is in the first two lists, and the later one wins, hence [2]. The space in
    // "7, 8" must not hinder the match, and "17" must not count as 7.
    state.cms.set("game_scenarios", parseJson(R"({"levels": [{"alias": "1,2,7", "settings": [1]},
        {"alias": "7, 8", "settings": [2]}, {"alias": "17", "settings": [3]}]})"));
    // The level started is 2 while 7 is open, which shows that the scenario follows the open
    // level. The booster chosen is paid with one of two; the disabled one is just reported as not
    // active.
    const Value answer = answerTo<RequestStartLevel>(parseJson(
        R"({"alias": "level_2", "items": ["Penguin_bubble"], "itemsDisabled": ["Spirit_Bubble"]})"));
    CHECK(answer == parseJson(R"({"progress": {"permission": true},
        "boosters": {"Penguin_bubble": {"alias": "Penguin_bubble", "countMinus": 1, "active": true},
                     "Spirit_Bubble": {"alias": "Spirit_Bubble", "active": false}}, "gameScenario": [2]})"));
    CHECK(state.items.front().count == 1);
    CHECK(state.flagInGameActiveEarth);
}

TEST_CASE("a server's refusals are understood") {
    CHECK(platform::make<RequestStartMoonLevel>()->response(parseJson(R"({"error": 5})")) ==
          Value("NoLives"));
    CHECK(platform::make<RequestStartLevel>()->response(parseJson(R"({"error": 13})")).isAbsent());
    // The error code comes as text here and as a number above, and both forms must be understood.
    CHECK(platform::make<RequestLevelComplete>()
              ->response(parseJson(R"({"error": "11"})"))
              .has("notEnoughScore"));
}

TEST_CASE("a server can announce maintenance with a loss") {
    const Value answer = parseJson(R"({"shutdown": 600})");
    CHECK(platform::make<RequestLevelFail>()->response(answer).integer("shutdown_time") == 600);
    CHECK(platform::make<RequestFailMoonLevel>()->response(answer).integer("shutdown_time") == 600);
}

TEST_CASE("what a loss costs") {
    Player player;
    LocalState& state = player.state();
    // growingSince is in seconds before now, and 0 stands for no life growing. An empty answer
    // means that the loss reports no change of lives.
    struct Case {
        int lives, growingSince, unlimited;
        const char* answer;
    };
    // A life takes 1800 seconds to grow. After 2000 seconds 3 lives have become 4, and the loss
    // leaves 3; after 100 seconds none has grown, and 2 are left. From the full 5 the loss starts
    // the growing, so the answer carries the whole 1800.
    for (const Case& it : {Case{5, 0, 0, R"({"lives": {"lives": 4, "life_time": 1800}})"},
                           {3, 100, 0, R"({"lives": {"lives": 2}})"},
                           {3, 2000, 0, R"({"lives": {"lives": 3}})"},
                           {0, 100, 0, "{}"},
                           {3, 100, 600, "{}"}}) {
        CAPTURE(it.lives);
        CAPTURE(it.growingSince);
        state.lives = it.lives;
        state.livesTimeStamp = it.growingSince > 0 ? Clock::epochMs() - it.growingSince * 1000 : 0;
        state.unlimitLivesCount = it.unlimited;
        // Set again in every round, because the loss clears it, even where no life is taken.
        state.flagInGameActiveEarth = true;
        CHECK(answerTo<RequestLevelFail>(Value::object({{"alias", "level_2"}})) == parseJson(it.answer));
        CHECK_FALSE(state.flagInGameActiveEarth);
    }
}

TEST_CASE("a replay leads nowhere, and gives feathers only for new stars") {
    Player player({.level = 8, .stars = 1});
    LocalState& state = player.state();
    // Level 2 starts with one star, so three stars bring two new ones and two feathers. The next
    // replay, with two stars, brings none and leaves the best at three.
    CHECK_FALSE(win("level_2", 3).has("progress"));
    CHECK(state.feather == 2);
    win("level_2", 2);
    CHECK(state.feather == 2);
    CHECK(state.starsOf("level_2") == 3);
    // The server hears of the best, not of the replay.
    state.setLevelScore("level_3", 50'000), state.setStars("level_3", 3);
    win("level_3", 1);
    // The replay sent 1000 points and one star, but the buffer's last entry must hold the stored
    // 50,000 and three.
    const auto& told = player.proxy<ProgressBuffer>().levelsProgress;
    CHECK(told.back() == ProgressBuffer::Result{"level_3", 50'000, 3});
    CHECK(win("level_8", 2)["progress"]["world_progress"].text("levelAlias") == "level_9");
    // The two stars of level 8 are both new and add two feathers to the earlier two; the replay of
    // level 3 added none.
    CHECK(state.feather == 4);
}

TEST_CASE("only the first win of the open level brings its helper and its reward, also before a gate") {
    struct Case {
        int open;
        const char* level;
        int helpers, coins;
    };
    // Level 40 stands before a gate and stays the open level after its win. The second and third
    // wins are then again wins of the open level, so being open is not enough to earn the reward.
    for (const Case& it : {Case{9, "level_1", 0, 0}, {9, "level_9", 2, 30}, {40, "level_40", 2, 30}}) {
        CAPTURE(it.level);
        Player player({.level = it.open, .coins = 100});
        LocalState& state = player.state();
        state.cms.set("items", parseJson(R"({"items": [
            {"alias": "Frog_Bubble", "count": 2, "type": "booster_ingame", "unlock": "level_9"},
            {"alias": "Frog_Bubble", "count": 2, "type": "booster_ingame", "unlock": "level_40"}]})"));
        state.cms.set("level_rewards", parseJson(R"({"levels": [
            {"alias": "level_9", "rewards": [{"type": "coins", "count": 30}]},
            {"alias": "level_40", "rewards": [{"type": "coins", "count": 30}]}]})"));
        // The stock at the start is the base, so the check counts just what the three wins have
        // added.
        const int helpers = state.stockOf("Frog_Bubble");
        for (int time = 1; time <= 3; ++time) win(it.level);
        CHECK(state.stockOf("Frog_Bubble") == helpers + it.helpers);
        CHECK(state.coins == 100 + it.coins);
    }
}

TEST_CASE("the wins that bring more than the next level") {
    SUBCASE("a discount") {
        Player player({.level = 20});
        const Value answer = win("level_20");
        CHECK(answer["DiscountData"].flag("flag_show"));
        CHECK(answer["bank"]["options"]["active"].size() > 0);
        // The discount is stamped for a day ahead, 86,400,000 milliseconds. The exact comparison
        // needs a clock that stands still between the win and this line.
        CHECK(player.state().discontTimeStamp == Clock::epochMs() + 86'400'000);
    }
    SUBCASE("coins") {
        Player player({.level = 5, .coins = 100});
        player.state().cms.set("level_rewards", parseJson(R"({"levels": [
            {"alias": "level_5", "rewards": [{"type": "coins", "count": 30}]}]})"));
        CHECK(win("level_5")["playerData"].integer("coins") == 130);
        CHECK(player.state().coins == 130);
        CHECK(player.state().discontTimeStamp == 0);
    }
    SUBCASE("the gate") {
        Player player({.level = 40});
        const Value answer = win("level_40");
        CHECK(answer["ep_unlock"].text("alias") == "episode_3");
        // At the gate the answer names the episode to unlock instead of a next level, and level 40
        // stays open. Restarting one past the given time_end moves the player on to level 41.
        CHECK_FALSE(answer.has("progress"));
        CHECK(player.state().curentOpenLevelAlias == "level_40");
        player.restart(answer["ep_unlock"].integer("time_end") + 1);
        CHECK(player.state().curentOpenLevelAlias == "level_41");
    }
}

TEST_CASE("the moon pays its treasure once, and a replay does not lock an episode again") {
    Player player({.level = 60, .moonLevel = 5});
    LocalState& state = player.state();
    const Value answer = win<RequestCompleteMoonLevel>("moon_5");
    CHECK(answer["progress"]["moon_progress"]["lock_data"].text("alias") == "moon_episode_2");
    CHECK(state.curentOpenMoonLevelAlias == "moon_5");
    // Taken after the treasure has been paid, so any later payment would show in the last check.
    const int coins = state.coins;
    CHECK(coins > 100);

    win<RequestCompleteMoonLevel>("moon_1");
    CHECK(state.lockedMoonEpisode == "moon_episode_2");

    // Opens the second episode by hand. The three fields change together, so that moon_5, which
    // had set the lock, now counts as a replay and moon_6 as the open level.
    state.lockedMoonEpisode.clear();
    state.curentMoonEpisode = "moon_episode_2";
    state.curentOpenMoonLevelAlias = "moon_6";
    for (const char* level : {"moon_1", "moon_5", "moon_6"}) win<RequestCompleteMoonLevel>(level);
    CHECK(state.lockedMoonEpisode == "");
    CHECK(state.curentOpenMoonLevelAlias == "moon_7");
    CHECK(state.coins == coins);
}

TEST_CASE("the price of more shots stops rising at the fourth, and is never owed") {
    Player player({.coins = 60});
    const auto buy = [](int attempt) {
        return answerTo<RequestBuyOutBubbles>(Value::object({{"alias", "classic"}, {"attempt", attempt}}));
    };
    // Attempt 3 leads to 4, and 4 stays at 4. The two purchases take 57 of the 60 coins, so the
    // third is refused and the last 3 coins stay.
    CHECK(buy(3)["currentLevelData"].integer("attempt") == 4);
    CHECK(buy(4)["currentLevelData"].integer("attempt") == 4);
    CHECK(buy(4) == Value("NoMoney"));
    CHECK(player.state().coins == 3);
}

TEST_CASE("each preparation begins a run with a record of its own") {
    Player player;
    auto& level = player.proxy<CurrentLevelProxy>();
    level.prepareNewLevel("moon_2");
    // A copy, because the next preparation gives the level another identifier to compare with this
    // one.
    const std::string run = level.ingameSessionGUID();
    level.info()->received("score", 2.7);
    level.info()->spent("score");
    level.info()->spent("coins", 150);
    level.updateData(parseJson(R"({"currentLevelData": {"attempt": 3}})"));
    CHECK(level.isMoonLevel());
    CHECK(level.attemptStep() == 3);

    level.prepareNewLevel("level_12");
    CHECK(level.order() == 12);
    CHECK(level.attemptStep() == 1);
    CHECK(level.ingameSessionGUID() != run);
    CHECK(level.info()->generateEntityIDList().empty());
    // The last entry is the moon run, although a new run with an empty record has begun. An entity
    // that was both received and spent is listed once, and one that was just spent is listed too.
    const InGameSessionInfo earlier = level.generateSessionInfoList().back();
    CHECK(earlier.generateEntityIDList() == std::vector<std::string>{"score", "coins"});
    // The 2.7 received is counted as 2: the fraction is dropped, not rounded up.
    CHECK(earlier.receivedEntityByID("score")->count() == 2);
}
