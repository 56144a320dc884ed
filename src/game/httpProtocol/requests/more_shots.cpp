/*
 * Sells more shots for coins. The offline answer finds the price of the given attempt under the
 * item's mode, takes the coins and names the balls; the response turns gains into client state and
 * moves the attempt on.
 */
#include "game/httpProtocol/requests/more_shots.h"

#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/translation.h"

namespace game {

using platform::Value;

Value RequestBuyOutBubbles::packing(const Value& data) const {
    return pick(data, {"alias", "attempt", "key"});
}

Value RequestBuyOutBubbles::response(const Value& answer) {
    constexpr int dearestAttempt = 4;
    if (errorCodeOf(answer) == ServerErrorCode::NO_MONEY) return ServerErrorType::NO_MONEY;
    Value state = readGains(answer);
    const int attempt = requestData().integer("attempt");
    // Counted from the attempt that was sent, not from the answer. It stops at 4: 3 becomes 4, and
    // 4 stays 4.
    state.edit("currentLevelData").set("attempt", attempt < dearestAttempt ? attempt + 1 : attempt);
    return state;
}

Value RequestBuyOutBubblesOffline::answer(const Value& data, OfflineProxy& state) {
    const Value& mode = findEntry(state.cms["level_failend"]["modes"], data.text("alias"));
    for (const Value& attempt : mode["attempts"].items()) {
        if (attempt.integer("attempt") != data.integer("attempt")) continue;
        if (!state.takeCoins(attempt["object"].integer("cost")))
            return errorAnswer(ServerErrorCode::NO_MONEY);
        return Value::object({{"coins", state.coins}, {"balls", attempt["object"]["count_balls"]}});
    }
    // An attempt that the mode does not list costs nothing and gets an empty answer.
    return Value::object();
}

}  // namespace game
