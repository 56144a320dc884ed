/*
 * Carries the counts of lives and balloons, and the time until the next one, from an answer into
 * the client state, and works them out locally when offline. LivesRequest::response deals with
 * refusal and coins, then leaves the rest to translate, which the balloons override. Offline
 * balloon answers nest the stock under "moon".
 */
#include "game/httpProtocol/requests/lives.h"

#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/translation.h"
#include "platform/core/clock.h"

namespace game {

using platform::Value;

namespace {

/// What the stamps say, by the one clock of a life.
Value tell(LocalState::Stock stock) {
    const TimeStamp now = platform::Clock::epochMs();
    // Must precede reading the count; sharing one now with restoreTime keeps count and remaining
    // time consistent.
    stock.catchUp(now);
    return Value::object({{"lives", stock.count}, {"life_time", stock.restoreTime(now)}});
}

/// Absent when the coins do not suffice.
Value refill(LocalState& state, LocalState::Stock stock, std::string_view good) {
    const Value& offer = state.cms["game_config"][good];
    // The coins go first, so a failed purchase leaves the stock untouched. The count is then set,
    // not raised: 2 lives and a buyCount of 5 give 5, not 7.
    if (!state.takeCoins(offer.integer("buyCost"))) return {};
    stock.count = offer.integer("buyCount", LocalState::LIVE_MAX_COUNT);
    return tell(stock);
}

}  // namespace

Value LivesRequest::response(const Value& answer) {
    if (errorCodeOf(answer) == ServerErrorCode::NO_MONEY) return ServerErrorType::NO_MONEY;
    Value state = Value::object();
    translateCoins(answer, state);
    translate(answer, state);
    return state;
}

void LivesRequest::translate(const Value& answer, Value& state) const { translateLives(answer, state); }

void BalloonsRequest::translate(const Value& answer, Value& state) const { translateBalloons(answer, state); }

Value RequestLifeRegOffline::answer(const Value&, OfflineProxy& state) { return tell(state.earth()); }

Value RequestBalloonRegOffline::answer(const Value&, OfflineProxy& state) {
    return Value::object({{"moon", tell(state.moon())}});
}

Value RequestLifeRefillOffline::answer(const Value&, OfflineProxy& state) {
    Value lives = refill(state, state.earth(), "lives");
    if (lives.isAbsent()) return errorAnswer(ServerErrorCode::NO_MONEY);
    // Read after the purchase, so this is what remains.
    lives.set("coins", state.coins);
    return lives;
}

Value RequestBalloonRefillOffline::answer(const Value&, OfflineProxy& state) {
    const Value balloons = refill(state, state.moon(), "balloon");
    if (balloons.isAbsent()) return errorAnswer(ServerErrorCode::NO_MONEY);
    return Value::object({{"coins", state.coins}, {"moon", balloons}});
}

}  // namespace game
