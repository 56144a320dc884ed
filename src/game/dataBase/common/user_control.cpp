/*
 * Lets the player's input through only while no lock's weak link leads to a living owner.
 */
#include "game/dataBase/common/user_control.h"

namespace game {

using platform::Facade;

void InputLock::take(platform::Object& owner) {
    // Replacing the link makes the earlier entry in locks_ expire, so one release is enough.
    owner_ = std::make_shared<platform::Weak<platform::Object>>(&owner);
    if (auto* common = Facade::instance().model.get<CommonProxy>()) common->locks_.push_back(owner_);
}

bool CommonProxy::userControlEnable() {
    auto* common = Facade::instance().model.get<CommonProxy>();
    if (!common) return true;
    std::erase_if(common->locks_, [](const auto& lock) {
        const auto owner = lock.lock();
        return !owner || !*owner;
    });
    return common->locks_.empty();
}

}  // namespace game
