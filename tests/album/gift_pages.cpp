// All that is given or won: gifts, the wheel, quests and events.

#include "album/steps.h"
#include "game/screens.h"
#include "game/views/windows/quests/quest_prize_window.h"
#include "game/views/windows/rewards/reward_windows.h"

namespace album {

using namespace game;
using platform::make;

namespace {

// One product of each of three kinds, so that one window shows them side by side. They are made
// anew whenever a step calls this, not when the list of pages is built.
Products goods() {
    return {make<CoinsProduct>(50), make<ItemProduct>(2, "Turtle_Bubble"), make<InfinityLifeProduct>(30)};
}

// The daily bonus is taken once before each of its two restarts, so the picture shows a later day
// than the first.
void nextDay(Player& player) { player.restart(24 * 3600); }

// Handed over as the "also" of a saved game. It is what sets the page "wheel-video" apart from
// "wheel", which has the same level and the same way.
void noFreeSpin(LocalState& state) { state.fortunaSpins = 0; }

/// A fresh task, one that has an hour left, one that is done, and a pause.
void withTasks(LocalState& state) {
    // The second task stands at 186 of 300, thus at 62 percent, with 3600 left; the third has
    // reached its goal of 2. The fourth has a cooldown of 7200 in place of a goal and a reward.
    // The three rewards differ in type, so each kind is seen once.
    state.dailyQuestsArray = platform::parseJson(R"([
        {"id": 101, "cha": "tucan", "cond": "collect_flowers", "cond_op": 40, "progress": 0,
         "reward": [{"type": "coins", "count": 15}]},
        {"id": 102, "cha": "father", "cond": "collect_balls_blue", "cond_op": 300, "progress": 186,
         "timeout": 3600, "reward": [{"type": "item", "alias": "Frog_Bubble", "count": 1}]},
        {"id": 103, "cha": "mother", "cond": "complete_levels_3star", "cond_op": 2, "progress": 2,
         "reward": [{"type": "unlimit_life", "count": 30}]},
        {"id": 104, "cha": "chicks", "cond": "none", "aliasSaved": "ricochet", "cooldown": 7200}])");
}

/// The practice server knows none.
void serveDayQuests(Player& player) {
    // The empty object carries no tasks of its own. This step comes before the two that tell the
    // kinds and the finished tasks.
    player.outside.fault("api/dailyquest", "answer", 10, platform::Value::object());
}
// One kind for each degree of difficulty. The aliases are the link to the tasks below and must
// stay the same in both texts.
constexpr const char* dayQuestKinds = R"({"static": {
    "ricochet": {"description": "quest_ricochet", "difficult": "easy"},
    "earn_stars": {"description": "quest_earn_stars", "difficult": "normal"},
    "save_bird": {"description": "quest_save_bird", "difficult": "hard"}}})";
// Every task has its progress equal to its goal, 5 of 5, 9 of 9 and 12 of 12, so the day counts as
// finished. The "day" of the reward matches "num", both 2.
constexpr const char* dayQuestsDone = R"({"dynamic": {"num": 2,
    "tasksList": [{"alias": "ricochet", "goal": 5, "progress": 5}, {"alias": "earn_stars", "goal": 9, "progress": 9},
                  {"alias": "save_bird", "goal": 12, "progress": 12}],
    "rewards": [{"day": 2, "rewards": [{"type": "soft", "count": 10}, {"type": "soft", "count": 30}]}]}})";

// With a score of 20 the three sections differ: 10 is reached and listed as collected, 20 is just
// reached but not collected, and 45 is still ahead.
constexpr const char* eventWithPrizes = R"({
    "EventsData": {"type": "snowflake", "cha": "special", "end": 50000, "score": 20},
    "ProgressSnowflakeData": {"collected": [10], "template": {"sections": [
        {"count": 10, "rewards": [{"type": "coins", "count": 5}]},
        {"count": 20, "rewards": [{"type": "unlimit_life", "count": 30}]},
        {"count": 45, "rewards": [{"type": "coins", "count": 25}]}]}}})";
// First place with two rewards; together with the text below it shows both ends of the same
// message, which opens the same window.
constexpr const char* eventWon = R"({"EventRatingReward": {"type": "flowers", "cha": "mother", "place": 1,
    "reward": [{"type": "coins", "count": 50}, {"type": "unlimit_life", "count": 60}]}})";
// Place 51 comes with an empty list of rewards, not with a missing one.
constexpr const char* eventLost =
    R"({"EventRatingReward": {"type": "ribbon", "cha": "father", "place": 51, "reward": []}})";

}  // namespace

Pages giftPages() {
    // Not const like the two below, as the bonus is switched on after connected has filled in the
    // rest.
    Saved daily = connected(6);
    daily.dailyBonus = true;
    // Shared by "wheel" and "wheel-prize", which differ only in the last tap. The page with the
    // video needs an "also" and so spells out its own.
    const Saved wheel{.level = 11, .online = true};
    const Saved rival{.level = 14, .online = true};
    // The lambdas leave their player unnamed because the screens are opened by free functions;
    // they still take one, since a Step accepts nothing else.
    return {
        {"daily-bonus",
         "DailyBonusMediator",
         daily,
         {"btnTake", after(2), nextDay, "btnTake", after(2), nextDay}},
        {"wheel", "FortuneMediator", wheel, {"btnFortune"}},
        {"wheel-video", "FortuneMediator", {.level = 11, .also = noFreeSpin, .online = true}, {"btnFortune"}},
        {"wheel-prize", "GoodJobMediator", wheel, {"btnFortune", "btnRoll"}},
        {"toucan", "TucanRewardMediator", {.level = 10}, {"tucan"}},
        {"chest", "ChestRewardMediator", {.level = 6}, {lookAt("chest"), "chest"}},
        {"rewards", "GameRewardMediator", {}, {[](Player&) { screens::openRewardList(goods()); }}},
        {"support-gift", "FiveRewardsMediator", {}, {[](Player&) { screens::openSupportGift(goods()); }}},
        {"birthday", "HappyBirthdayMediator", {}, {open<HappyBirthdayMediator>()}},
        {"quests", "QuestsWindowMediator", {.level = 18, .also = withTasks, .online = true}, {"btnQuest"}},
        {"quests-offline", "QuestsWindowMediator", {.level = 18}, {"btnQuest"}},
        {"quests-day-prize",
         "QuestPrizeWindowMediator",
         connected(18),
         {serveDayQuests, told(dayQuestKinds), told(dayQuestsDone), open<QuestPrizeWindowMediator>()}},
        {"event", "EventsWindowMediator", rival, {"btnEvents"}},
        {"event-places", "EventsWindowMediator", rival, {after(1), nextDay, "btnEvents", "tabRating"}},
        {"event-prizes",
         "EventsWindowMediator",
         {.level = 14},
         {told(eventWithPrizes), "btnEvents", "tabProgress"}},
        {"event-won", "EventsFinishWindowMediator", {.level = 14}, {told(eventWon)}},
        {"event-lost", "EventsFinishWindowMediator", {.level = 14}, {told(eventLost)}},
    };
}

}  // namespace album
