/*
 * Builds the data of the moon's unlock request, translates its answer, and settles the lock
 * offline. Packing goes through prepareRequestData, so only the two known types reach the wire by
 * name. Offline, the coin type alone changes the state, and its answer has the two fields that
 * response translates.
 */
#include "game/httpProtocol/requests/moon.h"

#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/translation.h"

namespace game {

using platform::Value;

Value RequestMoonUnlock::prepareRequestData(const std::string& authKey, std::string_view unlockType) {
    const bool known = unlockType == UNLOCK_BY_FRIEND || unlockType == UNLOCK_BY_COINS;
    Value data = Value::object();
    data.set(AUTH_KEY, authKey);
    data.set(UNLOCK_TYPE, known ? Value(std::string(unlockType)) : Value(nullptr));
    return data;
}

Value RequestMoonUnlock::packing(const Value& data) const {
    return prepareRequestData(data.text(AUTH_KEY), data.text(UNLOCK_TYPE));
}

Value RequestMoonUnlock::response(const Value& answer) {
    Value state = Value::object();
    translateCoins(answer, state);
    translateOpenMoonLevel(answer[LEVEL], state);
    return state;
}

Value RequestMoonUnlockOffline::answer(const Value& data, OfflineProxy& state) {
    Value opened = Value::object();
    if (data.text(RequestMoonUnlock::UNLOCK_TYPE) != RequestMoonUnlock::UNLOCK_BY_COINS) return opened;
    const Value& episode = findEntry(state.cms["moon_data"]["locations"], state.lockedMoonEpisode);
    // A wallet that is too small is emptied and the lock opens all the same: with 30 coins and a
    // price of 50, 0 remain.
    if (!state.takeCoins(episode["lock"].integer("coin"))) state.coins = 0;
    state.passMoonLock();
    opened.set(RequestMoonUnlock::COINS, state.coins);
    // Read after the lock is passed, so the answer names the level as it stands then.
    opened.set(RequestMoonUnlock::LEVEL, state.curentOpenMoonLevelAlias);
    return opened;
}

}  // namespace game
