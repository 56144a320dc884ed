/*
 * Handles finished levels on the earth, on the moon and beside the way. The requests turn an
 * answer into client state: the gains first, then the progress, then the extras. The offline rules
 * make such an answer from the local state, and hang rewards and progress on whether the win is a
 * first one. On the earth a missing score tells that, so the result is stored last; on the moon
 * the insertion of the result itself tells it, so it comes first.
 */
#include "game/httpProtocol/requests/level_complete.h"

#include <algorithm>

#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/requests/tutorial.h"
#include "game/httpProtocol/rewards.h"
#include "game/httpProtocol/translation.h"
#include "game/proxies.h"
#include "platform/core/clock.h"

namespace game {

using platform::Value;

namespace {

// A finished level as the request names it, with the stars under "sc". An empty alias means that
// no level was named, and the rules then return early.
struct Win {
    explicit Win(const Value& data)
        : alias(data.text("alias")),
          number(aliasNumber(alias)),
          score(data.integer("score")),
          stars(data.integer("sc")) {}
    ProgressBuffer::Result result() const { return {alias, score, stars}; }

    // Must stay declared before `number`: members are initialised in this order, and the number is
    // computed from the alias.
    std::string alias;
    int number, score, stars;
};

// The list must have at least one entry.
const Value& lastOf(const Value& list) { return list.at(list.size() - 1); }

}  // namespace

// ---- On the earth ----

Value RequestLevelComplete::packing(const Value& data) const {
    return pick(data, {"key", "score", "alias", "tutorials", "st", "sc"});
}

Value RequestLevelComplete::response(const Value& answer) {
    Value state = readGains(answer);
    if (state.has("DiscountData")) state.edit("DiscountData").set("flag_show", true);
    // A score that is too low is only marked; the rest of the answer is still translated.
    if (errorCodeOf(answer) == ServerErrorCode::LOW_SCORE) state.set(NOT_ENOUGH_SCORE, true);
    readProgress(answer, state);
    // Set only if the answer speaks of a gate, as an empty block would say that there is none.
    if (answer.has("ep_unlock")) state.set("ep_unlock", translateGate(answer["ep_unlock"]));
    if (const Value& item = answer["unlocked_item"]; item.isObject()) {
        Value booster = pick(item, {"alias", "count"});
        booster.set("unlock", true);
        booster.set("present", true);
        state.edit("boosters").set(item.text("alias"), booster);
    }
    if (answer.has("bonus_lv")) state.set("bonus_lv", answer["bonus_lv"]);
    if (answer.has("feather")) state.edit("playerData").set("feathers", answer["feather"]);
    return state;
}

// The moon has a `readProgress` of its own, which also looks for a lock.
void RequestLevelComplete::readProgress(const Value& answer, Value& state) const {
    translateOpenLevel(answer["next"], state);
}

namespace {

/// A gate without a time never opens by itself.
Value closeGate(const Value& episode, LocalState& state) {
    double seconds = 0;
    for (const Value& option : episode["locked"]["options"].items()) {
        if (option.text("type") == "time") seconds = option["object"].number("interval");
    }
    state.unlockEpisodeTimeCont = seconds;
    // The duration is kept in seconds, the start in milliseconds. An interval of 3600 is stamped
    // with the present time; without one both stay 0.
    state.unlockEpisodeTimeStamp = seconds > 0 ? platform::Clock::epochMs() : 0;
    // While `lockedEpisodeAlias` is set, later wins do not move `curentWorldEpisode` on.
    state.lockedEpisodeAlias = state.curentWorldEpisode = episode.text("alias");
    return Value::object(
        {{"time_end", seconds}, {"helpers", toValue(state.helpers)}, {"alias", state.lockedEpisodeAlias}});
}

// Gives the first booster whose "unlock" is the open level, and no more than one. Items of other
// types are passed over even if they name that level.
void giveBooster(LocalState& state, Value& answer) {
    for (const Value& item : state.cms["items"]["items"].items()) {
        const std::string type = item.text("type"), alias = item.text("alias");
        const bool booster = type == "booster_start_level" || type == "booster_ingame";
        if (!booster || item.text("unlock") != state.curentOpenLevelAlias) continue;
        state.addItem({alias, item.integer("count")});
        // The count is the whole stock after the gift, not the gift: 3 added to 2 are sent as 5.
        answer.set("unlocked_item", toValue(LocalState::Item{alias, state.stockOf(alias)}));
        return;
    }
}

/// What the first win of the open level brings. Only here a discount is counted in seconds.
void giveReward(LocalState& state, Value& answer) {
    // Only the first entry of the level's rewards is paid.
    const Value& reward =
        findEntry(state.cms["level_rewards"]["levels"], state.curentOpenLevelAlias)["rewards"].at(0);
    if (!reward.isObject()) return;
    if (reward.text("type") != LocalState::RWRD_DISCOUNT) {
        answer.set(SrvReward::REWARDS, state.credit(Value::list({reward})));
        return;
    }
    const TimeStamp now = platform::Clock::epochMs();
    // Seconds become milliseconds: a count of 3600 ends the discount 3,600,000 ms from now.
    state.discontTimeStamp = now + TimeStamp{reward.integer("count")} * 1000;
    // Runs once the new end is stored and before the bank is read, so that the entries sent come
    // from the state it leaves.
    state.catchUp(now);
    answer.edit(SrvReward::REWARDS).set(SrvReward::DISCOUNT_BANK, reward["count"]);
    if (const Value bank = state.bankEntries("discount_new"); bank.isSet())
        answer.edit(SrvReward::REWARDS).set(SrvReward::BANK, bank);
}

/// A feather for each star: at the head of the way for all, behind it for the new ones.
void keepResult(const Win& win, bool atHead, LocalState& state) {
    // The old stars must be read before `setStars` replaces them. Behind the head a replay that
    // goes from 1 star to 3 adds 2 feathers, and one from 3 to 1 adds none. Score and stars each
    // keep their own best, even from different games.
    const int before = state.starsOf(win.alias);
    if (win.score > state.levelScore(win.alias)) state.setLevelScore(win.alias, win.score);
    if (win.stars > before) state.setStars(win.alias, win.stars);
    if (atHead) {
        state.feather += win.stars;
    } else if (before > 0) {
        state.feather += std::max(win.stars - before, 0);
    }
}

}  // namespace

Value RequestLevelCompleteOffline::answer(const Value& data, OfflineProxy& state) {
    // Falls even if the data names no level.
    state.flagInGameActiveEarth = false;
    const Win win(data);
    if (win.alias.empty()) return Value::object();

    keepTutorials(data["tutorials"], state);
    Value answer = Value::object({{"score", win.score}, {"tutorials", toValue(state.tutorials)}});
    const bool atHead = win.number >= aliasNumber(state.curentOpenLevelAlias);
    // A replay of the open level is at the head too, for instance while a gate keeps it from
    // moving on. Its stored score keeps it from bringing the rewards again.
    const bool leadsOn = atHead && state.levelScore(win.alias) == 0;
    if (leadsOn) {
        // Both look things up by the open level, so they have to run before it moves on below.
        giveBooster(state, answer);
        giveReward(state, answer);
    }

    const Value& episode = state.getWorldEpisodeData(win.alias);
    // The last level of a locked episode shuts the gate: the open level stays where it is, and the
    // answer carries the gate instead of "next".
    if (leadsOn && episode.has("locked") && lastOf(episode["levels"]).text("alias") == win.alias) {
        answer.set("ep_unlock", closeGate(episode, state));
    } else {
        const Value& following = state.getNextWorldEpisodeData(win.alias);
        // The episode changes only when neither a locked alias nor a waiting time is left of a
        // gate.
        if (following.isSet() && state.lockedEpisodeAlias.empty() && state.unlockEpisodeTimeCont <= 0)
            state.curentWorldEpisode = following.text("alias");
        if (leadsOn) {
            // Stops at the end of the world: with 200 levels a win on the last gives min(201,
            // 200), so 200 stays open.
            state.curentOpenLevelAlias = levelAlias(std::min(win.number + 1, state.worldLevelCount()));
            answer.set("next", state.curentOpenLevelAlias);
        }
    }
    // Not before `leadsOn` is worked out: this stores the score whose absence marks a first win.
    keepResult(win, atHead, state);
    answer.set("feather", state.feather);
    // A server that has not heard of the best would hand back a worse replay in its place.
    ProgressBuffer::add(proxy<ProgressBuffer>().levelsProgress,
                        {win.alias, state.levelScore(win.alias), state.starsOf(win.alias)});
    return answer;
}

// ---- On the moon ----

void RequestCompleteMoonLevel::readProgress(const Value& answer, Value& state) const {
    translateOpenMoonLevel(answer["next"], state);
    if (answer.has("lock")) state.edit("progress").edit("moon_progress").set("lock_data", answer["lock"]);
}

Value RequestCompleteMoonLevelOffline::answer(const Value& data, OfflineProxy& state) {
    state.flagInGameActiveMoon = false;
    const Win win(data);
    if (win.alias.empty()) return Value::object();

    Value answer = Value::object({{"score", win.score}});
    // `try_emplace` stores the score only for a new alias and says so in `first`. For a known one
    // the old score stays and the next line raises it if need be: 500 against a new 400 remains
    // 500.
    const auto [best, first] = state.moonResults.try_emplace(win.alias, win.score);
    best->second = std::max(best->second, win.score);
    if (first && win.number >= aliasNumber(state.curentOpenMoonLevelAlias)) {
        state.leadOnMoon(win.number);
        // `leadOnMoon` has to run first, as its outcome is read here. The answer names either the
        // next level or the locked episode.
        if (state.lockedMoonEpisode.empty()) {
            answer.set("next", state.curentOpenMoonLevelAlias);
        } else {
            answer.set("lock", Value::object({{"alias", state.lockedMoonEpisode}}));
        }
    }
    const Value& episode = state.getMoonEpisodeData(win.alias);
    // The episode's prize hangs on the first win of its last level, not on the head of the way.
    // Moon episodes list their levels as plain aliases, where those of the earth hold objects.
    if (first && lastOf(episode["levels"]).asText() == win.alias) state.payPrize(episode, answer);
    ProgressBuffer::add(proxy<ProgressBuffer>().moonLevelsProgress, win.result());
    return answer;
}

// ---- Beside the way ----

Value RequestCompleteBonusLevel::packing(const Value& data) const {
    return pick(data, {"key", "score", "alias", "tutorials", "stars"});
}

Value RequestCompleteBonusLevel::response(const Value& answer) {
    Value state = readGains(answer);
    // The level is reported as done, with no time left, under the alias that was sent; the
    // answer's own is the fallback.
    state.set(
        "complete_bonus_level",
        Value::object(
            {{"alias", requestData().text("alias", answer.text("alias"))}, {"done", 1}, {"time_left", 0}}));
    return state;
}

Value RequestCompleteBonusOffline::answer(const Value& data, OfflineProxy& state) {
    state.flagInGameActiveEarth = false;
    const std::string alias = data.text("alias");
    // The alias is looked up among the episodes of the bonus levels. An unknown one pays nothing
    // and marks nothing as done.
    const Value& episode = findEntry(state.cms["episode_bonus_levels"]["episodes"], alias);
    if (!episode.isSet()) return Value::object();

    for (LocalState::BonusLevel& level : state.bonusLevels) {
        if (level.alias == alias) level.done = 1;
    }
    return Value::object({{"alias", alias}, {"rewards", state.credit(episode["rewards"])}});
}

}  // namespace game
