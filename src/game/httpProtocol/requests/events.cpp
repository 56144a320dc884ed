#include "game/httpProtocol/requests/events.h"

#include <utility>

#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/rewards.h"
#include "game/lookup.h"

namespace game {

using platform::Value;

namespace {

Value with(Value state, std::string_view key, const Value& value) {
    if (value.isSet()) state.set(key, value);
    return state;
}

Value resultOf(const Value& answer) {
    const Value state = with(Value::object(), HTTPRequestBase::ERROR, answer[HTTPRequestBase::ERROR]);
    return with(state, "EventRatingReward", answer["erating_reward"]);
}

}  // namespace

Value RequestEventInfoCache::response(const Value& answer) {
    if (answer["erating"].text("type") == "snowflake") return Value::object();
    return with(Value::object(), "EventsDataCache", answer["erating"]);
}

Value RequestEventRewardCache::response(const Value& answer) { return resultOf(answer); }

Value RequestEventTimeEnd::response(const Value& answer) { return resultOf(answer); }

Value RequestEventGainedRating::response(const Value& answer) {
    return with(SrvReward::readRewards(answer), "UpdateEventsData", answer["score"]);
}

Value RequestEventShowBotRating::response(const Value& answer) {
    return with(SrvReward::readRewards(answer), "UpdateBots", answer["erating"]["top"]);
}

Value RequestEventTakeSnowflake::response(const Value& answer) {
    return with(SrvReward::readRewards(answer), "UpdateCollected", answer["collected"]);
}

Value RequestEventTakeRatingReward::response(const Value& answer) { return SrvReward::readRewards(answer); }

Value RequestTakeSnowflakeOffline::answer(const Value& data, OfflineProxy& state) {
    const Value panel = state.offlineEventData[PANEL];
    Value collected = Value::list();
    for (const Value& taken : panel["collected"].items()) collected.push(taken);
    Value answer = Value::object();
    for (const Value& section : panel["template"]["sections"].items()) {
        const Value& count = section["count"];
        const bool reached = count.isNumber() && count.asNumber() <= state.offlineEventData.number("score");
        if (count != data["count"] || !reached || contains(collected.items(), count)) continue;
        collected.push(count);
        state.offlineEventData.edit(PANEL).set("collected", collected);
        answer.set(SrvReward::REWARDS, state.credit(section["rewards"]));
    }
    answer.set("collected", collected);
    return answer;
}

Value RequestTakeRatingRewardOffline::answer(const Value&, OfflineProxy& state) {
    return Value::object({{"rewards", state.credit(std::exchange(state.offlineEventReward, Value::list()))}});
}

}  // namespace game
