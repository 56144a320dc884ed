#include "game/httpProtocol/login_merge.h"

#include <algorithm>

#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/saved_state.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Value;

namespace {

/// The server's value takes the place of the field's. Answers whether it had one.
template <class Field>
bool take(const Value& from, std::string_view key, Field& field) {
    if (readField(from[key], field)) return true;
    if (from[key].isSet()) tarvex::log::warning("The login answer has a wrong value at ", key);
    return false;
}

/// The server's value, or an empty one.
template <class Field>
Field read(const Value& from, std::string_view key) {
    Field field{};
    take(from, key, field);
    return field;
}

template <class Record>
void cut(std::vector<Record>& records, int count) {
    records.resize(std::min(records.size(), static_cast<std::size_t>(count)));
}

void mergeUnlimited(const Value& from, LocalState::Stock stock, TimeStamp now) {
    if (const auto seconds = read<double>(from, "unlimit_life"); seconds > stock.unlimited) {
        stock.unlimited = seconds;
        stock.unlimitedTimeStamp = now;
    }
}

void takeStock(const Value& from, LocalState::Stock stock, TimeStamp now) {
    take(from, "lives", stock.count);
    if (int seconds = 0; take(from, "life_time", seconds))
        stock.growIn(seconds > 0 ? seconds : LocalState::LIVE_RESTORE_TIME, now);
    stock.catchUp(now);
}

/// A server cannot know whether the bonus for connecting has arrived, and may repeat it: it is paid once.
void mergeGifts(Value& answer, LocalState& state) {
    if (state.isFBRewardRecived) answer.erase("mobile_bonus");
    if (answer["mobile_bonus"].isFlag()) state.isFBRewardRecived = true;
    if (answer.flag("mobile_bonus")) {
        const Value& coins = state.cms["game_config"]["init"]["coinsFb"];
        state.credit(Value::list({Value::object({{"type", "coins"}, {"count", coins}})}));
    }
}

/// A server that has not heard that the bonus was taken offers it again: it stays taken, for the next push.
void mergeDailyBonus(Value& answer, LocalState& state) {
    const int day = read<int>(answer["daily"], "day");
    if (state.dailyGift == LocalState::DailyGift{day, true}) {
        answer.erase("daily");
        return;
    }
    state.dailyGift.reset();
    if (day > 0) state.dailyGift = {day, false};
}

void mergeMoon(const Value& moon, LocalState& state, TimeStamp now) {
    const int count = state.moonLevelCount();
    const int reached = aliasNumber(read<std::string>(moon, "level"));
    if (reached == 0 || reached < aliasNumber(state.curentOpenMoonLevelAlias)) return;

    // The server may know levels that this build lacks.
    state.openMoonLevel(std::min(reached, count));
    takeStock(moon, state.moon(), now);
    if (take(moon, "stars", state.moonStars)) cut(state.moonStars, count);
    for (const auto& [alias, score] : read<decltype(state.moonResults)>(moon, "level_results")) {
        if (aliasNumber(alias) <= count) state.moonResults[alias] = std::max(state.moonResults[alias], score);
    }
    take(moon["lock"], "alias", state.lockedMoonEpisode);
}

void mergeLists(const Value& answer, LocalState& state) {
    for (const auto& [key, local] : {std::pair{"meta", &state.metaQuests},
                                     {"globq", &state.globalQuests},
                                     {"tucans", &state.tucans},
                                     {"opened_chests", &state.chests},
                                     {"tutorials", &state.tutorials}}) {
        auto servers = read<LocalState::Aliases>(answer, key);
        if (servers.size() > local->size()) *local = std::move(servers);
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

void takeGate(const Value& gate, LocalState& state, TimeStamp now) {
    if (!gate.isObject()) return;
    state.clearGate();
    if (!take(gate, "alias", state.lockedEpisodeAlias)) return;
    take(gate, "time_end", state.unlockEpisodeTimeCont);
    take(gate, "helpers", state.helpers);
    state.unlockEpisodeTimeStamp = now;
}

void takeResults(const Value& answer, LocalState& state, ProgressBuffer& unconfirmed) {
    const int count = state.worldLevelCount();
    auto stars = read<decltype(state.levelStars)>(answer, "level_stars");
    cut(stars, count);
    const bool hasResults = take(answer, "level_results", state.levelResults);
    if (hasResults) {
        cut(state.levelResults, count);
        unconfirmed.clearBuffer();
    }
    if (answer["level_stars"].isList() && stars.size() >= state.levelResults.size()) {
        state.levelStars = std::move(stars);
    } else if (hasResults) {
        // Results from before the server counted stars: the player gets them all, and the server is told.
        state.levelStars.clear();
        for (const LocalState::LevelScore& result : state.levelResults) {
            if (result.alias.empty()) continue;
            state.levelStars.push_back({result.alias, LocalState::ALL_STARS});
            unconfirmed.levelsProgress.push_back({result.alias, result.score, LocalState::ALL_STARS});
        }
    }
}

}  // namespace

Value mergeLogin(Value answer, LocalState& state, ProgressBuffer& unconfirmed, TimeStamp now) {
    if (state.firstAuthTimeStamp == 0) state.begin(now);
    state.catchUp(now);
    const int count = state.worldLevelCount();
    const int reached = std::min(aliasNumber(read<std::string>(answer, "level")), count);

    mergeGifts(answer, state);
    mergeDailyBonus(answer, state);
    mergeUnlimited(answer, state.earth(), now);
    mergeUnlimited(answer["moon"], state.moon(), now);
    mergeMoon(answer["moon"], state, now);
    mergeLists(answer, state);
    take(answer, "feather", state.feather);
    take(answer, "fortuna_spins", state.fortunaSpins);
    take(answer, "lang", state.lang);
    if (reached != 1) take(answer, "items", state.items);  // an account that is new there has none yet

    if (reached == count && answer["level_results"].items().size() >= static_cast<std::size_t>(count)) {
        state.ignorRebootStatus = true;
    }
    if (reached > 0 && reached >= aliasNumber(state.curentOpenLevelAlias)) {
        state.openLevel(reached);
        takeGate(answer["ep_unlock"], state, now);
        takeStock(answer, state.earth(), now);
        takeResults(answer, state, unconfirmed);
    }
    return answer;
}

}  // namespace game
