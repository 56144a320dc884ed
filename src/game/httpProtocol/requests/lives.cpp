#include "game/httpProtocol/requests/lives.h"

#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/translation.h"
#include "platform/core/clock.h"

namespace game {

using platform::Value;

namespace {

/// After a sleep of the machine several lives are due at once. When the stamp knows of none, the dial is
/// believed: it may be a moment early, the clock may have been set back, and unlimited time ends with a life.
Value regenerate(const LocalState::Stock& stock) {
    const TimeStamp now = platform::Clock::epochMs();
    const int before = stock.count;
    stock.validate(now);
    if (stock.count == before) {
        if (stock.count < LocalState::LIVE_MAX_COUNT) ++stock.count;
        stock.timeStamp = now;
        stock.validate(now);
    }
    Value lives = Value::object({{"lives", stock.count}});
    if (stock.restoreTime > 0) lives.set("life_time", stock.restoreTime);
    return lives;
}

/// Absent when the coins do not suffice.
Value refill(LocalState& state, const LocalState::Stock& stock, std::string_view good) {
    const Value& offer = state.cms["game_config"][good];
    if (!state.takeCoins(offer.integer("buyCost"))) return {};
    stock.count = offer.integer("buyCount", LocalState::LIVE_MAX_COUNT);
    stock.timeStamp = 0;
    return Value::object({{"lives", stock.count}, {"life_time", 0}});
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

Value RequestLifeRegOffline::answer(const Value&, OfflineProxy& state) { return regenerate(state.earth()); }

Value RequestBalloonRegOffline::answer(const Value&, OfflineProxy& state) {
    return Value::object({{"moon", regenerate(state.moon())}});
}

Value RequestLifeRefillOffline::answer(const Value&, OfflineProxy& state) {
    Value lives = refill(state, state.earth(), "lives");
    if (lives.isAbsent()) return errorAnswer(ServerErrorCode::NO_MONEY);
    lives.set("coins", state.coins);
    return lives;
}

Value RequestBalloonRefillOffline::answer(const Value&, OfflineProxy& state) {
    const Value balloons = refill(state, state.moon(), "balloon");
    if (balloons.isAbsent()) return errorAnswer(ServerErrorCode::NO_MONEY);
    return Value::object({{"coins", state.coins}, {"moon", balloons}});
}

}  // namespace game
