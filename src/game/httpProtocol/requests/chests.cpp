#include "game/httpProtocol/requests/chests.h"

#include <algorithm>

#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/rewards.h"

namespace game {

using platform::Value;

Value RequestChestRewardGet::packing(const Value& data) const {
    return Value::object({{std::string(KEY), data[KEY]}, {std::string(ALIAS), data[ALIAS]}});
}

Value RequestChestRewardGet::response(const Value& answer) { return SrvReward::readRewards(answer); }

Value RequestChestRewarGetOffline::answer(const Value& data, OfflineProxy& state) {
    const std::string alias = data.text(RequestChestRewardGet::ALIAS);
    const Value chest = findEntry(state.cms["episode_chests"]["episodes"], alias);
    Value paid = Value::object();
    if (!chest.isSet() || std::ranges::find(state.chests, alias) != state.chests.end()) return paid;
    state.chests.push_back(alias);
    if (chest["rewards"].size() > 0) paid.set(SrvReward::REWARDS, state.credit(chest["rewards"]));
    return paid;
}

}  // namespace game
