/*
 * Asks what the support has granted to this device and pays it out. The address carries the
 * device's id; the gifts in the answer are filtered by type and amount, then credited, translated
 * and saved in one go. The sender gets the client state together with the gifts that passed the
 * filter.
 */
#include "game/httpProtocol/requests/support_reward.h"

#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/rewards.h"
#include "game/lookup.h"
#include "game/services/outside.h"

namespace game {

using platform::Value;

namespace {

/// Only goods that the support may give, in amounts that make sense.
Value granted(const Value& answer) {
    constexpr std::string_view goods[]{
        LocalState::RWRD_COINS,        LocalState::RWRD_FORTUNA_SPINS,   LocalState::RWRD_ITEM,
        LocalState::RWRD_UNLIMIT_LIFE, LocalState::RWRD_UNLIMIT_BALLOON, LocalState::RWRD_FEATHERS,
        LocalState::RWRD_FEATHER};
    Value gifts = Value::list();
    for (const Value& gift : answer.items()) {
        // Both tests must pass. A gift that fails is logged and left out, while the others in the
        // answer are still paid.
        if (contains(goods, gift.text(SrvItem::TYPE)) && isPayable(gift)) {
            gifts.push(gift);
        } else {
            logTraffic("This gift of the support is skipped: " + platform::toJson(gift));
        }
    }
    return gifts;
}

}  // namespace

std::string RequestSupportInfoReward::path() const {
    return Outside::url(Outside::SUPPORT, "inforeward?device=" + OfflineProxy::get().deviceId);
}

Value RequestSupportInfoReward::response(const Value& answer) {
    // Stays in place when no gift passes, so an empty answer and one with only skipped gifts look
    // alike to the sender.
    Value update = Value::object({{std::string(ERROR), "no reward"}});
    const Value gifts = granted(answer);
    if (gifts.size() > 0) {
        OfflineProxy& state = OfflineProxy::get();
        update = SrvReward::readRewards(Value().set(SrvReward::REWARDS, state.credit(gifts)));
        // Saved right after crediting, so the gifts do not wait for some later save.
        state.save();
    }
    return Value::object({{std::string(UPDATE_DATA), update}, {std::string(ORIGINAL_DATA), gifts}});
}

}  // namespace game
