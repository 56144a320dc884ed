/*
 * Folds the login answer of the game's server into the player's state on this device, and returns
 * what is left of that answer for the local login. mergeLogin() drives it: the state is created if
 * need be and brought up to now, then the helpers run on the same answer. Those for gifts, the
 * daily bonus and messages erase or rewrite keys in it, while those for the moon, the lists and
 * the results copy from it into the state. The world's results come last, and only when the server
 * is not behind the device; what the server lacks goes into the buffer of unconfirmed results.
 */
#include "game/httpProtocol/login_merge.h"

#include <algorithm>

#include "game/httpProtocol/goods_merge.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/requests/messages.h"
#include "game/httpProtocol/saved_state.h"
#include "game/lookup.h"
#include "platform/app/timers.h"
#include "platform/core/date.h"

namespace game {

using platform::Value;

namespace {

/// The server's value, or an empty one.
template <class Field>
Field read(const Value& from, std::string_view key) {
    // The braces zero numbers too, so a missing day or level reads as 0, which the callers take as
    // nothing to merge.
    Field field{};
    take(from, key, field);
    return field;
}

/// A server cannot know whether the bonus for connecting has arrived, and may repeat it: it is paid once. The
/// game hears of it only when it is paid.
void mergeGifts(Value& answer, LocalState& state) {
    // A copy, because the key may be erased on the next line while the flag is still needed after
    // it.
    const Value bonus = answer["mobile_bonus"];
    if (state.isFBRewardRecived || bonus == false) answer.erase("mobile_bonus");
    // A flag of either value settles the matter: after false, too, a later true pays nothing. The
    // payment below looks at what is left in the answer, not at this field, which is already set
    // by then.
    if (bonus.isFlag()) state.isFBRewardRecived = true;
    if (answer.flag("mobile_bonus")) {
        state.credit(Value::list({Value::object({{"type", "coins"}, {"count", coinsForConnecting(state)}})}));
    }
}

/// A server that has not heard that the last bonus was taken offers a wrong one. The date tells the right.
void mergeDailyBonus(Value& answer, LocalState& state, TimeStamp now) {
    // Day 0 means that the server offers nothing; the gift noted here is then dropped at the end.
    int day = read<int>(answer["daily"], "day");
    if (const auto& gift = state.dailyGift; gift && day > 0) {
        const std::int64_t daysAgo = platform::localDay(now) - platform::localDay(gift->date);
        // Taken today, or on a later day if the clock was set back: nothing is offered, and the
        // note of it stays. Where no date is known, the same day number counts as already taken.
        if (gift->status && (daysAgo <= 0 || (gift->date == 0 && gift->day == day))) {
            answer.erase("daily");
            return;
        }
        const int days = static_cast<int>(answer["daily"]["days"].size());
        // Taken yesterday: the next day follows, and after the last one day 1. With 7 days, 3
        // leads to 4 and 7 to 1. After a longer pause the server's day stands.
        if (gift->status && daysAgo == 1) day = gift->day < days ? gift->day + 1 : 1;
        // Offered today but not taken: the offer keeps its day, even if the server names another.
        if (!gift->status && daysAgo == 0) day = gift->day;
        answer.edit("daily").set("day", day);
    }
    state.dailyGift.reset();
    if (day > 0) state.dailyGift = {day, false, now};
}

/// The server repeats a message until a push tells it that the gift has arrived.
void dropTakenMessages(Value& answer, const LocalState& state) {
    const Value messages = answer["messages"];
    for (const auto& [type, senders] : messages.fields()) {
        Value waiting = Value::list();
        for (const Value& id : senders.items()) {
            if (!contains(state.takenMessages, takenMessage(type, id))) waiting.push(id);
        }
        // A type whose messages were all taken stays in the answer with an empty list.
        answer.edit("messages").set(type, waiting);
    }
}

void mergeMoon(const Value& moon, LocalState& state) {
    const int count = state.moonLevelCount();
    const int reached = aliasNumber(read<std::string>(moon, "level"));
    const int before = aliasNumber(state.curentOpenMoonLevelAlias);
    // A server that is behind, or says nothing of the moon, changes nothing here. At the same
    // level the two sides are still merged.
    if (reached == 0 || reached < before) return;

    // The server may know levels that this build lacks.
    state.openMoonLevel(std::min(reached, count));
    // Stars are replaced as a whole list where the server sends one, while scores keep the better
    // of both sides.
    take(moon, "stars", state.moonStars);
    std::erase_if(state.moonStars, [&](const auto& stars) { return aliasNumber(stars.alias) > count; });
    for (const auto& [alias, score] : read<decltype(state.moonResults)>(moon, "level_results")) {
        if (aliasNumber(alias) <= count) state.moonResults[alias] = std::max(state.moonResults[alias], score);
    }
    // A server that is further on has passed the lock noted here. It must go before the server's
    // own lock is read, since an answer without one leaves the field alone.
    if (reached > before) state.lockedMoonEpisode.clear();
    take(moon["lock"], "alias", state.lockedMoonEpisode);
}

// Only adds: entries known on this device stay, in their order, and new ones follow. A bonus level
// once won here is not undone by a server that has it as 0.
void mergeLists(const Value& answer, LocalState& state) {
    for (const auto& [key, local] : {std::pair{"meta", &state.metaQuests},
                                     {"globq", &state.globalQuests},
                                     {"tucans", &state.tucans},
                                     {"opened_chests", &state.chests},
                                     {"tutorials", &state.tutorials}}) {
        for (std::string& alias : read<LocalState::Aliases>(answer, key)) {
            if (!contains(*local, alias)) local->push_back(std::move(alias));
        }
    }
    for (const LocalState::BonusLevel& level : read<decltype(state.bonusLevels)>(answer, "eplv")) {
        const auto local = std::ranges::find(state.bonusLevels, level.alias, &LocalState::BonusLevel::alias);
        if (local == state.bonusLevels.end()) {
            state.bonusLevels.push_back(level);
        } else if (level.done > 0) {
            local->done = level.done;
        }
    }
}

/// The server's results replace those here, and over them lie the ones that it has not confirmed, where they
/// are better. It is told of levels that it does not name.
void mergeResults(const Value& answer, LocalState& state, ProgressBuffer& unconfirmed) {
    const auto results = read<decltype(state.levelResults)>(answer, "level_results");
    const auto stars = read<decltype(state.levelStars)>(answer, "level_stars");
    const auto named =
        std::ranges::count_if(results, [](const auto& result) { return !result.alias.empty(); });
    // Results from before the server counted stars: the player gets them all.
    const bool countsStars = answer["level_stars"].isList() && std::ssize(stars) >= named;
    // Copied before tell() adds to the buffer, so that the last loop lays over only what was
    // unconfirmed before this login.
    const ProgressBuffer::Results better = unconfirmed.levelsProgress;

    // Takes the score and stars as they stand at the moment of the call, so its place among the
    // setters matters.
    const auto tell = [&](const std::string& alias) {
        ProgressBuffer::add(unconfirmed.levelsProgress,
                            {alias, state.levelScore(alias), state.starsOf(alias)});
    };
    // Without a list the server has not left out any level, so nothing is told.
    if (answer["level_results"].isList()) {
        for (const LocalState::LevelScore& result : state.levelResults) {
            if (!result.alias.empty() && !findBy(results, &LocalState::LevelScore::alias, result.alias))
                tell(result.alias);
        }
    }
    for (const LocalState::LevelScore& result : results) {
        if (result.alias.empty() || aliasNumber(result.alias) > state.worldLevelCount()) continue;
        state.setLevelScore(result.alias, result.score);
        // With 40 named results and 38 stars the server is taken not to count them: each such
        // level gets 3 stars, and the server is told.
        if (countsStars) continue;
        state.setStars(result.alias, LocalState::ALL_STARS);
        tell(result.alias);
    }
    for (const LocalState::LevelStars& one : countsStars ? stars : decltype(stars)()) {
        if (aliasNumber(one.alias) <= state.worldLevelCount()) state.setStars(one.alias, one.star);
    }
    // Must come after both loops above, which overwrite. If the server has 900 and the buffer
    // 1200, 1200 stays; score and stars are compared separately.
    for (const ProgressBuffer::Result& result : better) {
        state.setLevelScore(result.alias, std::max(result.score, state.levelScore(result.alias)));
        state.setStars(result.alias, std::max(result.star, state.starsOf(result.alias)));
    }
}

}  // namespace

// Throws while no OfflineProxy is registered, as get() does.
bool hasMergedLogin() { return OfflineProxy::get().hasMergedLogin; }

void whenLoggedIn(const platform::Callback<>& then) {
    constexpr double momentMs = 1000;
    // Both are needed: an answer that was merged, and a key for the session. Until then it asks
    // again every second, without a limit, so the call may never come if no login succeeds.
    if (hasMergedLogin() && hasSessionKey()) return then();
    platform::Timers::after(momentMs, {then.owner(), [then] { whenLoggedIn(then); }});
}

int coinsForConnecting(const LocalState& state) {
    return state.cms["game_config"]["init"].integer("coinsFb");
}

Value mergeLogin(Value answer, LocalState& state, ProgressBuffer& unconfirmed, TimeStamp now) {
    // A new player has to begin before anything is merged, so that the server's values lie over
    // the starting ones and not the reverse.
    if (state.firstAuthTimeStamp == 0) state.begin(now);
    state.catchUp(now);
    state.login = answer["login"];
    mergeGoods(answer, state, now);
    // The local login is given a language only where it agrees with the state's.
    if (answer["lang"] != state.lang) answer.erase("lang");
    mergeGifts(answer, state);
    mergeDailyBonus(answer, state, now);
    dropTakenMessages(answer, state);
    mergeMoon(answer["moon"], state);
    mergeLists(answer, state);

    const int count = state.worldLevelCount();
    // Cut to the levels that this build has: level_130 counts as 120 where there are 120.
    const int reached = std::min(aliasNumber(read<std::string>(answer, "level")), count);
    if (reached == count && answer["level_results"].items().size() >= static_cast<std::size_t>(count)) {
        state.ignorRebootStatus = true;
    }
    // With level_12 open here and level_9 on the server, the level and results on the device stand
    // untouched. Equal levels are merged, as the scores may still differ.
    if (reached > 0 && reached >= aliasNumber(state.curentOpenLevelAlias)) {
        state.openLevel(reached);
        mergeResults(answer, state, unconfirmed);
    }
    return answer;
}

}  // namespace game
