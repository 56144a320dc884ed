#pragma once

#include <functional>
#include <string>
#include <vector>

#include "game/dataBase/data_proxy.h"
#include "game/dataBase/friends/friends.h"

namespace game {

/// The friends who have followed the player's invitation, as the login has told them.
class InvitedProxy final : public DataProxy {
public:
    void onRegister() override;
    /// Reads "invited".
    void updateData(const platform::Value& data);

    /// The login has paid them already.
    int invCoins() const { return coins_; }
    const std::vector<std::string>& invUsers() const { return users_; }
    /// Those of them who are known to play.
    FriendList generateInvitedFriendDataList(
        const std::function<bool(const std::string& id)>& filter = {}) const;

private:
    int coins_ = 0;
    std::vector<std::string> users_;
};

}  // namespace game
