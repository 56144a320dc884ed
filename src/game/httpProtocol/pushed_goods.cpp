#include "game/httpProtocol/pushed_goods.h"

#include <algorithm>

namespace game {

using platform::Value;

namespace {

/// Reached only by a server that takes requests for hours and never answers.
constexpr std::size_t mostPushes = 50;

/// A full set by its number, any other by the moment when it will be full: that stays while it grows.
Value setOf(LocalState::Stock stock, TimeStamp now) {
    stock.catchUp(now);
    const int missing = LocalState::LIVE_MAX_COUNT - stock.count;
    if (missing <= 0) return stock.count;
    return stock.timeStamp + TimeStamp{missing} * LocalState::LIVE_RESTORE_TIME * 1000;
}

/// One that was growing then may be full by now.
void fillSets(Value& goods, TimeStamp now) {
    for (const char* set : {"lives", "balloons"}) {
        const double fullAt = goods.number(set);
        if (fullAt > 1e9 && fullAt <= static_cast<double>(now)) goods.set(set, LocalState::LIVE_MAX_COUNT);
    }
}

Value goodsOfABeginner(const LocalState& state, TimeStamp now) {
    LocalState beginner;
    beginner.cms = state.cms;
    beginner.begin(now);
    return goodsOf(std::move(beginner), now);
}

/// Which push of this device the server took last; 0: none. Absent when it does not say.
Value toldNumber(const Value& login, const LocalState& state) {
    const Value& told = login["pushes"];
    return told.isObject() ? Value(told.number(state.deviceId)) : Value();
}

}  // namespace

Value goodsOf(LocalState state, TimeStamp now) {
    Value items = Value::object();
    for (const LocalState::Item& item : state.items) items.set(item.alias, item.count);
    const TimeStamp opens =
        state.unlockEpisodeTimeStamp + static_cast<TimeStamp>(state.unlockEpisodeTimeCont * 1000);
    return Value::object({{"feather", state.feather},
                          {"fortuna_spins", state.fortunaSpins},
                          {"items", items},
                          {"lang", state.lang},
                          {"lives", setOf(state.earth(), now)},
                          {"balloons", setOf(state.moon(), now)},
                          {"gate", Value::list({state.lockedEpisodeAlias, opens, toValue(state.helpers)})}});
}

TimeStamp notePush(LocalState& state, TimeStamp now) {
    const Value goods = goodsOf(state, now);
    const Value last = state.pushes.size() > 0 ? state.pushes.at(state.pushes.size() - 1) : Value();
    const auto lastNumber = static_cast<TimeStamp>(last.number("number"));
    if (lastNumber > 0 && last["goods"] == goods) return lastNumber;

    const TimeStamp number = std::max(now, lastNumber + 1);
    state.pushes.push(Value::object({{"number", number}, {"goods", goods}}));
    if (state.pushes.size() > mostPushes) state.pushes.eraseAt(1);
    return number;
}

void confirmPush(LocalState& state, TimeStamp number) {
    while (state.pushes.size() > 1 && state.pushes.at(0)["number"] != Value(number)) state.pushes.eraseAt(0);
}

Value heardGoods(const Value& login, const LocalState& state, TimeStamp now) {
    const Value number = toldNumber(login, state);
    Value heard;
    if (number.isAbsent() && login["level"] == "level_1") return heard;  // an account that is new there
    if (state.pushes.size() == 0) {
        // One who was connected before the game kept this list has pushed, nobody knows what.
        if (!state.isFBRewardRecived) heard = goodsOfABeginner(state, now);
    } else if (number.isAbsent()) {
        if (state.pushes.size() == 1) heard = state.pushes.at(0)["goods"];
    } else {
        // A later one than any that is known here: this state is an older copy of the one that has pushed.
        const double last = state.pushes.at(state.pushes.size() - 1).number("number");
        if (number.asNumber() > last) heard = goodsOf(state, now);
        for (const Value& push : state.pushes.items()) {
            if (push["number"] == number) heard = push["goods"];
        }
    }
    if (heard.isObject()) fillSets(heard, now);
    return heard;
}

void noteHeard(const Value& login, const Value& heard, const LocalState& server, LocalState& state,
               TimeStamp now) {
    const Value goods = login.has("level") ? goodsOf(server, now) : heard;
    if (goods.isSet())
        state.pushes =
            Value::list({Value::object({{"number", toldNumber(login, state).asNumber()}, {"goods", goods}})});
}

}  // namespace game
