/*
 * Translates the answers about the rating event into entries of the client state, and pays its
 * prizes out of the local state. Answers that bring rewards go through `SrvReward` first, and the
 * news of the event is then laid on top by `with`.
 */
#include "game/httpProtocol/requests/events.h"

#include "game/httpProtocol/event_state.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/rewards.h"

namespace game {

using platform::Value;

namespace {

// Takes the state by value and hands it back, so that calls can be nested. A value that is not set
// adds no key at all.
Value with(Value state, std::string_view key, const Value& value) {
    if (value.isSet()) state.set(key, value);
    return state;
}

// Error and prize are copied independently: a refusal gives the error alone, an answer with
// neither an empty object.
Value resultOf(const Value& answer) {
    const Value state = with(Value::object(), HTTPRequestBase::ERROR, answer[HTTPRequestBase::ERROR]);
    return with(state, "EventRatingReward", answer[RequestEventRewardCache::ERATING_REWARD]);
}

}  // namespace

Value RequestEventInfoCache::response(const Value& answer) {
    // A contest of the snowflake type makes no cache entry, whatever else the answer holds.
    if (answer[ERATING].text("type") == EventsDataAliases::TYPE_SNOWFLAKE) return Value::object();
    return with(Value::object(), "EventsDataCache", answer[ERATING]);
}

Value RequestEventRewardCache::response(const Value& answer) { return resultOf(answer); }

Value RequestEventTimeEnd::packing(const Value& data) const {
    OfflineProxy& state = OfflineProxy::get();
    // Device and contest come from the local state, not from the caller's data.
    return KeyedRequest::packing(data).set("device", state.deviceId).set("type", state.event().type());
}

Value RequestEventTimeEnd::response(const Value& answer) { return resultOf(answer); }

Value RequestEventGainedRating::response(const Value& answer) {
    return with(SrvReward::readRewards(answer), "UpdateEventsData", answer[SCORE]);
}

Value RequestEventShowBotRating::response(const Value& answer) {
    return with(SrvReward::readRewards(answer), "UpdateBots", answer[RequestEventInfoCache::ERATING]["top"]);
}

Value RequestEventTakeSnowflake::response(const Value& answer) {
    return with(SrvReward::readRewards(answer), "UpdateCollected", answer[COLLECTED]);
}

Value RequestEventTakeRatingReward::response(const Value& answer) { return SrvReward::readRewards(answer); }

Value RequestTakeSnowflakeOffline::answer(const Value& data, OfflineProxy& state) {
    using Request = RequestEventTakeSnowflake;
    Value answer = Value::object();
    const Value rewards = state.event().takeSection(data[Request::COUNT]);
    // A section that yields nothing leaves the rewards out, but the answer still names what is
    // collected. The panel is read after `takeSection`, so that it shows what that call leaves.
    if (rewards.isSet()) answer.set(SrvReward::REWARDS, state.credit(rewards));
    return answer.set(Request::COLLECTED, state.event().panel()["collected"]);
}

Value RequestTakeRatingRewardOffline::answer(const Value&, OfflineProxy& state) {
    return Value().set(SrvReward::REWARDS, state.credit(state.event().takePrize()));
}

}  // namespace game
