/*
 * Tracks the price and helper of the moon's locks, and whether the second task of the current one
 * is done. updateData goes from prices to the player's lock to the friend's help, because the
 * later steps look up what the earlier ones stored.
 */
#include "game/dataBase/moon/moon_unlock.h"

#include "game/lookup.h"

namespace game {

using platform::Value;

namespace {

struct UpdateMoonUnlockDataCommand final : UpdateCommand<MoonUnlockProxy> {
    std::string wrongBodyMessage() const override {
        return "Тело оповещения MoonUnlockDataCommand должно быть объектом UpdateDataVO.";
    }
};

}  // namespace

void MoonUnlockProxy::onRegister() { onTransfer<UpdateMoonUnlockDataCommand>(); }

void MoonUnlockProxy::updateData(const Value& data) {
    for (const Value& location : data["moon_data"]["locations"].items()) {
        LockEpisodeMoonData lock{location.text("alias")};
        readCount(location["lock"], "coin", lock.unlockCost);
        locks_[lock.episodeAlias] = lock;
    }
    const auto takeHelper = [this](const Value& block, bool hasHelped) {
        // Without this check, the indexing below would create an entry for an unknown alias, and
        // currentLock would then find it.
        if (!currentLock()) return;
        std::string& helper = locks_[current_].helper;
        if (!readKey(block, "helper", helper)) helper.clear();
        secondTaskComplete_ = hasHelped;
    };
    if (const Value& lock = data["progress"]["moon_progress"]["lock_data"]; readKey(lock, "alias", current_))
        takeHelper(lock, false);
    // Read after "lock_data", so when both come the task ends as complete.
    if (data["moon_helper"].isObject()) takeHelper(data["moon_helper"], true);
    if (!currentLock()) secondTaskComplete_ = true;
}

const LockEpisodeMoonData* MoonUnlockProxy::getLockDataByEpisodeAlias(
    std::string_view moonEpisodeAlias) const {
    return findIn(locks_, moonEpisodeAlias);
}

}  // namespace game
