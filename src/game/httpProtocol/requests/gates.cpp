/*
 * Asks for a gate to be opened and translates the answer; the offline rule does the same on the
 * local state. There a purchase is settled first, and only then is the gate passed or cleared, so
 * that a refusal leaves it as it was.
 */
#include "game/httpProtocol/requests/gates.h"

#include <algorithm>

#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/translation.h"
#include "game/lookup.h"

namespace game {

using platform::Value;
using Type = EpisodeUnlockType;

Value RequestEpisodeUnlock::prepareRequestData(std::string_view authKey, std::string_view unlockType) {
    constexpr std::string_view known[]{Type::UNLOCK_BY_FRIEND, Type::UNLOCK_BY_COINS, Type::UNLOCK_BY_TIME,
                                       Type::UNLOCK_BY_UNLOCK};
    return Value::object(
        {{"key", authKey}, {"type", contains(known, unlockType) ? Value(unlockType) : Value(nullptr)}});
}

Value RequestEpisodeUnlock::packing(const Value& data) const { return pick(data, {"key", "type"}); }

Value RequestEpisodeUnlock::response(const Value& answer) {
    using Gate = SrvEpisodeUnlock;
    // The error takes the place of the whole state: nothing else of the answer is translated.
    if (errorCodeOf(answer) == ServerErrorCode::NO_MONEY) return ServerErrorType::NO_MONEY;

    Value state = Value::object();
    translateOpenLevel(answer["level"], state);
    Value gate = translateGate(answer[Gate::BLOCK]);
    // Not empty: the gate counts as there until the player has seen it open.
    if (answer.has("level") && !gate.has(Gate::TIME_END)) gate.set(Gate::TIME_END, 0);
    if (gate.size() > 0) state.set(Gate::BLOCK, gate);
    // Has to follow the line above: for a removed gate the empty block replaces whatever was set,
    // even the zero time.
    if (requestData().text("type") == Type::UNLOCK_BY_UNLOCK) state.set(Gate::BLOCK, Value::object());
    translateCoins(answer, state);
    return state;
}

int RequestEpisodeUnlockOffline::price(const LocalState& state) {
    // With a coins option of 90 and friend options of 70, 50 and 30 for the orders 0, 1 and 2, one
    // helper makes the price 50. From three helpers on only the coins option counts. A friend
    // option that costs 0 does not make the gate free, as 0 falls back to the usual price.
    if (!state.standsAtGate()) return 0;
    const auto helpers = static_cast<int>(state.helpers.size());
    int usual = 0, reduced = 0;
    for (const Value& option :
         state.getWorldEpisodeData(state.curentOpenLevelAlias)["locked"]["options"].items()) {
        const Value& way = option["object"];
        const int cost = std::max(way.integer("cost"), 0);
        if (option.text("type") == "coins") usual += cost;
        if (option.text("type") == "friend" && way.integer("order") == helpers && helpers < 3)
            reduced += cost;
    }
    return reduced > 0 ? reduced : usual;
}

Value RequestEpisodeUnlockOffline::answer(const Value& data, OfflineProxy& state) {
    Value answer = Value::object();
    // Kept from before any change, so that the sale and the branch below judge the same gate.
    const bool shut = state.standsAtGate();
    if (data.text("type") == Type::UNLOCK_BY_COINS) {
        const int cost = price(state);
        // A price of 0 has two meanings. At a shut gate it is not for sale and the request is
        // refused; where the gate is open already, the request goes on with nothing to pay.
        const bool forSale = cost > 0 || !shut;
        if (!forSale || !state.takeCoins(cost)) return errorAnswer(ServerErrorCode::NO_MONEY);
        answer.set("coins", state.coins);
    }
    if (shut) {
        state.passGate();
    } else {
        state.clearGate();
    }
    if (data.text("type") == Type::UNLOCK_BY_UNLOCK) state.openedGate.clear();  // nobody sees it open
    answer.set("level", state.curentOpenLevelAlias);
    answer.set(SrvEpisodeUnlock::BLOCK, Value::object());
    return answer;
}

}  // namespace game
