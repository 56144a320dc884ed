/*
 * Translates the server's answers to level starts and losses into client state, and answers the
 * same requests from local state offline. The online starts share readStart, which reads the
 * permission and the boosters. The offline starts share begin and the offline losses share lose;
 * each caller passes the stock that is at stake, the earth's lives or the moon's balloons. begin
 * marks that stock as in a level and lose clears the mark, so a loss has to name the same stock as
 * the start before it.
 */
#include "game/httpProtocol/requests/level_start.h"

#include <cstdlib>

#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/requests/tutorial.h"
#include "game/httpProtocol/translation.h"
#include "game/lookup.h"
#include "platform/core/clock.h"
#include "tarvex/utils/log.h"
#include "tarvex/utils/words.h"

namespace game {

using platform::Value;

// ---- The start ----

Value RequestStartLevel::packing(const Value& data) const {
    return pick(data, {"key", "alias", "items", "guid"});
}

Value RequestStartLevel::readStart(const Value& answer) const {
    Value state = Value::object();
    if (answer.has("level_started")) state.edit("progress").set("permission", true);
    // The request's own list wins whenever it has the key, even if that list is empty. Otherwise
    // the list comes from active_items in the answer, where place 0 holds the armed boosters and
    // place 1 the others.
    const auto aliases = [&](std::string_view key, std::size_t place) -> const Value::List& {
        return (requestData().has(key) ? requestData()[key] : answer["active_items"].at(place)).items();
    };
    for (const Value& alias : aliases("items", 0)) {
        state.edit("boosters")
            .set(alias.asText(), Value::object({{"alias", alias}, {"countMinus", 1}, {"active", true}}));
    }
    // Runs after the armed boosters, so an alias that stands in both lists ends up inactive.
    for (const Value& alias : aliases("itemsDisabled", 1))
        state.edit("boosters").set(alias.asText(), Value::object({{"alias", alias}, {"active", false}}));
    return state;
}

Value RequestStartLevel::response(const Value& answer) {
    if (errorCodeOf(answer) == ServerErrorCode::NO_LIVES) return ServerErrorType::NO_LIVES;
    // An unconfirmed start gives an absent value here, while the bonus level below turns the same
    // case into an empty object.
    if (!answer.has("level_started")) {
        tarvex::log::warning("Сервер не подтвердил запуск уровня!");
        return {};
    }
    Value state = readStart(answer);
    if (answer["game_scenario"].isList()) state.set("gameScenario", answer["game_scenario"]);
    if (answer.has("moon_chick")) state.edit("playerData").set("chicks", answer["moon_chick"]);
    return state;
}

Value RequestStartLevel::alternativeRequest() {
    return Value::object({{"progress", Value::object({{"permission", true}})}});
}

Value RequestStartBonusLevel::response(const Value& answer) {
    if (errorCodeOf(answer) == ServerErrorCode::NO_LIVES) return ServerErrorType::NO_LIVES;
    return answer.has("level_started") ? readStart(answer) : Value::object();
}

namespace {

// Takes one of each booster in items from the local state; those in itemsDisabled cost nothing.
// With items ["a"] and an empty itemsDisabled it answers items [{"a": 1}] and active_items [["a"],
// []]. The stock comes by value, so inLevel has to write through to the state's own field, or the
// mark would be lost on return.
Value begin(const std::string& level, const Value& data, LocalState& state, LocalState::Stock lives) {
    Value taken = Value::list();
    for (const Value& alias : data["items"].items()) {
        taken.push(Value::object({{alias.asText(), 1}}));
        state.delOneItem(alias.asText());
    }
    lives.inLevel = true;
    return Value::object(
        {{"level_started", level},
         {"items", taken},
         {"active_items", Value::list({data["items"].items(), data["itemsDisabled"].items()})}});
}

/// The levels of a scenario stand in one text: "1,2,7".
bool names(const Value& scenario, int level) {
    // Splitting first compares whole numbers: in "1,2,7" level 7 is found and level 12 is not.
    // atoi gives 0 for a piece that is no number, so such a piece can match only level 0.
    for (const std::string& number : tarvex::split(tarvex::toText(scenario["alias"]), ',')) {
        if (std::atoi(number.c_str()) == level) return true;
    }
    return false;
}

}  // namespace

Value RequestStartLevelOffline::answer(const Value& data, OfflineProxy& state) {
    // The level comes from the state, not from the alias in the request. If none is recorded yet,
    // the first one is written into the state, so later requests see it too.
    if (state.curentOpenLevelAlias.empty()) state.curentOpenLevelAlias = "level_1";
    Value answer = begin(state.curentOpenLevelAlias, data, state, state.earth());
    // The loop goes on after a match, so when two scenarios name the level, the settings of the
    // later one remain.
    for (const Value& scenario : state.cms["game_scenarios"]["levels"].items()) {
        if (names(scenario, aliasNumber(state.curentOpenLevelAlias)))
            answer.set("game_scenario", scenario["settings"]);
    }
    return answer;
}

Value RequestMoonLevelStartOffline::answer(const Value& data, OfflineProxy& state) {
    if (state.curentOpenMoonLevelAlias.empty()) state.curentOpenMoonLevelAlias = "moon_1";
    return begin(state.curentOpenMoonLevelAlias, data, state, state.moon());
}

Value RequestStartBonusLevelOffline::answer(const Value& data, OfflineProxy& state) {
    const LocalState::BonusLevel open{data.text("alias"), 0};
    // Refused before begin, so no booster is taken and the stock is not marked. The empty object
    // has no level_started, which the bonus response reads as no permission.
    if (!contains(state.bonusLevels, open)) return Value::object();
    return begin(open.alias, data, state, state.earth());
}

// ---- The loss ----

Value RequestLevelFail::packing(const Value& data) const { return pick(data, {"alias", "key"}); }

Value RequestLevelFail::response(const Value& answer) {
    Value state = pick(answer, {{"shutdown", "shutdown_time"}});
    translateLives(answer, state);
    return state;
}

Value RequestFailMoonLevel::response(const Value& answer) {
    Value state = pick(answer, {{"shutdown", "shutdown_time"}});
    translateBalloons(answer, state);
    return state;
}

namespace {

/// Its lessons stay learnt, as after a win. Empty when it has cost nothing.
Value lose(const Value& data, LocalState& state, LocalState::Stock lives) {
    if (data.has("alias")) keepTutorials(data["tutorials"], state);
    const TimeStamp now = platform::Clock::epochMs();
    Value answer = Value::object();
    // Both steps stand before the early return, so they happen even when the loss is free. What
    // has grown by now must be counted first, or a stock whose next life is already due would
    // still look empty and go uncharged.
    lives.inLevel = false;
    lives.catchUp(now);
    if (!data.has("alias") || lives.unlimited > 0 || lives.count <= 0) return answer;
    // Read before charge, which may change the stamp. If the stamp was above 0, only the count is
    // answered; if it was 0, life_time goes along with it.
    const bool wasGrowing = lives.timeStamp > 0;
    lives.charge(now);
    answer.set("lives", lives.count);
    if (!wasGrowing) answer.set("life_time", lives.restoreTime(now));
    return answer;
}

}  // namespace

Value RequestLevelFailOffline::answer(const Value& data, OfflineProxy& state) {
    return lose(data, state, state.earth());
}

Value RequestMoonLevelFailOffline::answer(const Value& data, OfflineProxy& state) {
    const Value balloons = lose(data, state, state.moon());
    // A loss that has cost nothing stays an empty object instead of becoming {"moon": {}}.
    return balloons.size() > 0 ? Value::object({{"moon", balloons}}) : balloons;
}

Value RequestFailBonusLevelOffline::answer(const Value& data, OfflineProxy& state) {
    // A bonus level draws on the earth's lives, as its start does.
    return lose(data, state, state.earth());
}

}  // namespace game
