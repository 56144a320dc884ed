/*
 * Covers the daily bonus, the wheel and the toucans, each as a request that reads rewards and an
 * offline rule that pays them. The rules check first that there is something to take, then note it
 * as taken or charge for it, and pay last. A refusal for want of coins is the one case that
 * answers with an error.
 */
#include "game/httpProtocol/requests/gifts.h"

#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/rewards.h"
#include "game/lookup.h"
#include "platform/core/clock.h"

namespace game {

using platform::Value;

// ---- The daily bonus ----

Value RequestDailyBonus::response(const Value& answer) { return SrvReward::readRewards(answer); }

Value RequestDailyOffline::answer(const Value&, OfflineProxy& state) {
    // A `status` that is true means that the gift has been taken.
    if (!state.dailyGift || state.dailyGift->status) return Value::object();
    for (const Value& day : state.cms["daily"]["days"].items()) {
        if (day.integer("day") != state.dailyGift->day) continue;
        state.dailyGift->status = true;
        state.dailyGift->date = platform::Clock::epochMs();
        return Value().set(SrvReward::REWARDS, state.credit(day["rewards"]));
    }
    // The configuration does not list the day: the gift stays untaken, since it is marked only on
    // a match.
    return Value::object();
}

// ---- The wheel ----

namespace {

/// What the rates leave of a hundred falls to the last slot.
const Value& draw(const Value& slots) {
    // The rates are added up until they reach the lot: with 50, 30 and 20 a lot of 65 passes 50
    // and stops at 80, the second slot. The list must not be empty, which the caller checks.
    const double lot = platform::Random::between(0, 100);
    double reached = 0;
    for (const Value& slot : slots.items()) {
        reached += slot.number("rate");
        if (reached >= lot) return slot;
    }
    return slots.at(slots.size() - 1);
}

}  // namespace

Value RequestFortune::response(const Value& answer) {
    if (errorCodeOf(answer) == ServerErrorCode::NO_MONEY) return ServerErrorType::NO_MONEY;
    if (!answer.has(ROLL_TARGET)) return {};
    Value state = SrvReward::readRewards(answer);
    Value& wheel = state.edit("fortuna");
    wheel.set("rolled", answer[ROLL_TARGET]);
    // Spins that were won are in the rewards' total already.
    if (!wheel.has("spins")) wheel.set("spins", answer[SPINS]);
    return state;
}

Value RequestFortuneOffline::answer(const Value& data, OfflineProxy& state) {
    const Value& wheel = state.cms["fortuna"];
    // Tested before the payment, so that a wheel without slots costs neither a spin nor coins.
    if (wheel["slots"].items().empty()) return Value::object();
    // One means pays, in this order: a free spin, the video, the coins. A free spin is used up
    // even if the data names a video.
    if (state.fortunaSpins > 0) {
        --state.fortunaSpins;
    } else if (!data.flag(LocalState::ADV_MARKER) && !state.takeCoins(wheel.integer("spin_cost"))) {
        return errorAnswer(ServerErrorCode::NO_MONEY);
    }
    const Value& slot = draw(wheel["slots"]);
    // Coins and spins are read after the payment and before the prize, which `payPrize` enters
    // into the same object.
    Value spin = Value::object({{RequestFortune::ROLL_TARGET, slot["num"]},
                                {RequestFortune::COINS, state.coins},
                                {RequestFortune::SPINS, state.fortunaSpins}});
    state.payPrize(slot, spin);
    return spin;
}

// ---- The toucans ----

Value RequestTucanRewardGet::response(const Value& answer) { return SrvReward::readRewards(answer); }

Value RequestTucanRewardGetOffline::answer(const Value& data, OfflineProxy& state) {
    const std::string alias = data.text(RequestTucanRewardGet::ALIAS);
    const Value& toucan = findEntry(state.cms["tucan"]["levels"], alias);
    Value paid = Value::object();
    if (!toucan.isSet() || contains(state.tucans, alias)) return paid;
    // Noted before the payment, so that the same toucan does not pay again.
    state.tucans.push_back(alias);
    state.payPrize(toucan, paid);
    return paid;
}

}  // namespace game
