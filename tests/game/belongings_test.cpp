// What the player owns, in the running game: from the login, through the local server, and after a restart.

#include <doctest/doctest.h>

#include "game/controller/progress_cheats.h"
#include "game/dataBase/balloons/balloons.h"
#include "game/dataBase/boosters/use_booster.h"
#include "game/dataBase/gameplay/level_vo.h"
#include "game/dataBase/hearts/hearts.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/quests/quest.h"
#include "game/dataBase/update_data_vo.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/requests/support_reward.h"
#include "game/views/windows/rewards/reward_windows.h"
#include "support/player.h"

using namespace game;
using platform::Value;

namespace {

/// The stock of each booster in the catalogue's order; "-" for a locked one.
std::string boostersOf(const Player& player) {
    // The counts are run together without a separator, so a place in the string matches a booster
    // only while each count has one digit: two open boosters holding 2 with a locked one between
    // them read "2-2".
    std::string stocks;
    for (const auto& booster : player.proxy<BoostersProxy>().generateItemsList()) {
        stocks += booster->locked() ? "-" : std::to_string(booster->count());
    }
    return stocks;
}

}  // namespace

TEST_CASE("the login gives a new player his start") {
    Player player({.level = 0});
    const auto& progress = player.proxy<ProgressProxy>();
    CHECK(player.proxy<PlayerProxy>().coins() == 60);
    CHECK(player.proxy<PlayerProxy>().authKey() == "empty");
    CHECK(player.proxy<HeartsProxy>().heartsCount() == 5);
    CHECK(player.proxy<HeartsProxy>().config().timeOption.interval == LocalState::LIVE_RESTORE_TIME);
    CHECK(player.proxy<BalloonsProxy>().count() == 5);
    CHECK(boostersOf(player) == "------");
    CHECK(progress.world().lastUnlockedLevel()->alias() == "level_1");
    CHECK(progress.world().lastUnlockedLevel()->state() == LevelState::AVAILABLE);
    CHECK(progress.world().targetEpisode == "episode_1");
    CHECK(progress.fillLevelsList(&LevelData::isPassed).empty());
    // The filter keeps the levels that have no design, so an empty list means that none of the
    // listed levels lacks one.
    CHECK(progress.fillLevelsList([](const LevelData& level) { return !level.design(); }).empty());
    CHECK(!player.logged("not found or not updated"));
    CHECK(!player.logged("makes no sense"));
}

TEST_CASE("the login gives an advanced player all that he has reached") {
    Player player({.level = 45, .stars = 2, .moonLevel = 5, .balloons = 2, .feathers = 9});
    const WorldProxy& world = player.proxy<ProgressProxy>().world();
    const MoonProxy& moon = player.proxy<ProgressProxy>().moon();
    CHECK(player.proxy<PlayerProxy>().feathers() == 9);
    CHECK(player.proxy<BalloonsProxy>().count() == 2);
    CHECK(boostersOf(player) == "222222");
    // Level 45 is open but not yet passed, which leaves 44 passed ones. The same rule gives the
    // stars of the last episode: four levels passed in it with two stars each make 8, and the open
    // level adds nothing.
    CHECK(world.fillLevelsList(&LevelData::isPassed).size() == 44);
    CHECK(world.lastUnlockedEpisode()->starsCount() == 4 * 2);
    CHECK(world.lastUnlockedContinent() == "lagoon");
    CHECK(world.getLevelByAlias("bonus_level_4")->design());
    CHECK(moon.lastUnlockedLevel()->alias() == "moon_5");
    CHECK(moon.getLevelByAlias("moon_4")->starsCount() == 2);
    CHECK(moon.targetEpisode == "moon_episode_1");
    CHECK(!player.logged("not found or not updated"));
    CHECK(!player.logged("makes no sense"));
}

TEST_CASE("a key that nobody reads leaves a line in the log") {
    Player player({.level = 9});
    // Known and unknown keys are mixed on purpose. The unknown ones sit at different depths:
    // "hour" directly in the daily bonus, "night" inside one of its days, and both have to be
    // reported under the same parser's name.
    transferData(
        platform::parseJson(R"({"balloons": {"colour": 1}, "ep_unlock": {"alias": "episode_1", "bell": 1},
                               "dailyBonus": {"hour": 1, "days": [{"day": 1, "night": 1}]}})"));
    for (const char* line : {"[BalloonParser] Field [colour]", "[EpisodesParser] Field [bell]",
                             "[DailyBonusParser] Field [hour]", "[DailyBonusParser] Field [night]"})
        CHECK(player.logged(line));
}

TEST_CASE("a used booster leaves the stock for good, and the stock ends at none") {
    Player player({.level = 8});
    // The item is looked up anew on each call and sent as a notification, so the stock changes by
    // way of the game's own handling and not by a direct write from the test.
    const auto use = [&](std::string_view alias) {
        BoosterItem* booster = player.proxy<BoostersProxy>().getItemByAlias(alias);
        player.facade.send(GameNotifications::USE_BOOSTER, platform::make<UseBoosterVO>(booster));
    };
    CHECK(boostersOf(player) == "2-2---");
    use(BoosterAlias::PANDA);
    for (int i = 0; i < 3; ++i) use(BoosterAlias::TURTLE);
    use(BoosterAlias::FROG);  // he never had one
    // Both open boosters began with 2. One use leaves PANDA at 1, while three uses of TURTLE stop
    // at 0 and do not go to -1. The use of FROG changes nothing in the string.
    CHECK(boostersOf(player) == "0-1---");
    CHECK(player.proxy<BoostersProxy>().getItemByAlias(BoosterAlias::PANDA)->active());

    player.wait(0.1);
    player.killAndRestart();
    // The same string has to come back after the restart, so it shows what was stored and not what
    // the earlier run held in memory.
    CHECK(boostersOf(player) == "0-1---");
}

TEST_CASE("a used booster counts for the quests, but not for a level that may not start") {
    Player player({.level = 8});
    double counted = 0;
    const auto ear = platform::make<platform::Object>();
    // This puts the test's own callback in the place that Quest reports to. It filters by key, so
    // progress of other quest tasks does not disturb the sum, and it adds the reported amount
    // instead of counting calls.
    Quest::iDQProxy = {ear.get(), [&](std::string_view key, double amount, bool) {
                           if (key == QuestTaskAlias::USE_BOOSTERS) counted += amount;
                       }};
    BoosterItem* booster = player.proxy<BoostersProxy>().getItemByAlias(BoosterAlias::TURTLE);
    player.facade.send(GameNotifications::USE_BOOSTER, platform::make<UseBoosterVO>(booster));
    CHECK(counted == 1);

    player.facade.send(GameNotifications::PREPARE_LEVEL,
                       platform::make<PrepareLevelVO>("bonus_level_1", PrepareLevelVO::Window::none));
    // The boosters chosen before a level are all handed to the start at once, so if the refused
    // level used them up, the count would rise above 1.
    const auto all = player.proxy<BoostersProxy>().generateItemsList(&BoosterItem::isChosenBeforeLevel);
    player.facade.send(GameNotifications::START_LEVEL, platform::make<StartLevelVO>(all));
    // The refusal has to be in the log before the count is looked at again. Without this wait the
    // check could pass merely because the start had not been handled yet.
    player.waitUntil([&] { return player.logged("is not open"); });
    CHECK(counted == 1);
}

TEST_CASE("of the support's gifts only those that make sense are paid") {
    Player player({.coins = 100});
    // The text goes straight into the request's response handling, without a server. What comes
    // back holds the accepted gifts in "originalData" and the resulting player data, or an error,
    // in "updateData".
    const auto answer = [](std::string_view text) {
        return platform::make<RequestSupportInfoReward>()->directResponse(text);
    };
    // Each text leaves nothing to pay: an empty list, an object where a list is due, a negative
    // count, a count far too large for a wallet, a type that is not paid, and an element that is
    // not an object. The text is passed on as the message, so a failure names its case.
    for (const char* nothing : {"[]", R"({"coins": 5})", R"([{"type": "coins", "count": -50}])",
                                R"([{"type": "coins", "count": 1e300}, {"type": "item", "count": 1}])",
                                R"([{"type": "discount_bank", "count": 5}, 7])"}) {
        CHECK_MESSAGE(answer(nothing)["updateData"].has("error"), nothing);
    }
    CHECK(player.state().coins == 100);

    const Value paid = answer(R"([{"type": "coins", "count": 50}, {"type": "crown", "count": 1},
        {"type": "coins", "count": 25}, {"type": "feathers", "count": 3}, {"type": "unlimit_life", "count": 60}])");
    // Of the five gifts only the crown is dropped. The two coin gifts stay separate entries here,
    // though they are summed in the update.
    CHECK(paid["originalData"].size() == 4);
    // The update carries new totals and not differences: 100 coins owned plus 50 and 25 make 175.
    // The count of unlimit_life is multiplied by sixty, so 60 becomes 3600.
    CHECK(paid["updateData"] == platform::parseJson(R"({"playerData": {"coins": 175, "feathers": 3},
                                                        "lives": {"unlimit_life": 3600}})"));
    player.wait(0.1);
    player.killAndRestart();
    // The answer was never passed to transferData in this test, so the proxies are read after a
    // restart, when they are filled from the stored state.
    CHECK(player.proxy<PlayerProxy>().coins() == 175);
    CHECK(player.proxy<HeartsProxy>().isUnLimit());
}

TEST_CASE("a gift of the support is shown, and is in the wallet") {
    const Value gifts =
        platform::parseJson(R"([{"type": "coins", "count": 40}, {"type": "discount_bank", "count": 9}])");
    Player player({.coins = 100, .online = true});
    player.wait(1);
    // The answer has to be in place before the notification below sets off the check for gifts.
    player.outside.answerWith("supportInfoReward", gifts);
    player.facade.send(GameNotifications::CHECK_SUPPORT_REWARD);
    player.waitFor<FiveRewardsMediator>();
    // Only the coins may appear. The discount_bank gift from the same answer would add to this
    // text if it were shown.
    CHECK(player.text("container") == "x40");
    CHECK(player.proxy<PlayerProxy>().coins() == 140);
    CHECK(player.text("txtMoney") == "100");  // they fly to the lobby, which counts them then
    player.tap("btnGet");
    // The lobby's number lags behind the proxy until the reward is collected, so it is waited for
    // and not checked at once.
    player.waitUntil([&] { return player.text("txtMoney") == "140"; });
}

TEST_CASE("the console adds to the wallet and opens levels") {
    Player player({.level = 3, .coins = 100});
    // Only the first number counts: "10 20" adds 10, which gives 110 and not 130. Empty text adds
    // nothing, and a negative amount leaves the feathers at 0.
    cheats::addCoins("10 20");
    cheats::addCoins("");
    cheats::addFeathers("-5");
    CHECK(player.proxy<PlayerProxy>().coins() == 110);
    CHECK(player.proxy<PlayerProxy>().feathers() == 0);

    cheats::openLevel("999");
    player.play();
    cheats::openMoonLevel("6");
    player.play();
    const auto& progress = player.proxy<ProgressProxy>();
    // A number as high as 999 opens the world to its end, so the last unlocked level has no
    // successor.
    CHECK(progress.world().lastUnlockedLevel()->next() == nullptr);
    CHECK(progress.getLevelByAlias("level_59")->starsCount() == 3);
    // The level named is itself passed, which opens the one after it: 6 leads to moon_7.
    CHECK(progress.moon().lastUnlockedLevel()->alias() == "moon_7");
    // Levels passed through the console pay no coins, so the wallet still holds the 110 from
    // above.
    CHECK(player.proxy<PlayerProxy>().coins() == 110);
}
