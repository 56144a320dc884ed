/*
 * Sends the request for an episode's chest and reads its answer as rewards. The offline rule looks
 * the chest up in the configuration and pays its prize into the local state.
 */
#include "game/httpProtocol/requests/chests.h"

#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/rewards.h"
#include "game/httpProtocol/translation.h"
#include "game/lookup.h"

namespace game {

using platform::Value;

Value RequestChestRewardGet::packing(const Value& data) const { return pick(data, {KEY, ALIAS}); }

Value RequestChestRewardGet::response(const Value& answer) { return SrvReward::readRewards(answer); }

Value RequestChestRewarGetOffline::answer(const Value& data, OfflineProxy& state) {
    const std::string alias = data.text(RequestChestRewardGet::ALIAS);
    const Value& chest = findEntry(state.cms["episode_chests"]["episodes"], alias);
    Value paid = Value::object();
    if (!chest.isSet() || contains(state.chests, alias)) return paid;
    // Noted before the payment, so that a second request for this alias ends at the check above.
    state.chests.push_back(alias);
    state.payPrize(chest, paid);
    return paid;
}

}  // namespace game
