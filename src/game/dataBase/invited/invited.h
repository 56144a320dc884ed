#pragma once

#include <string>
#include <vector>

#include "game/dataBase/data_proxy.h"

namespace game {

/// The friends who have followed the player's invitation, as the login has told them.
class InvitedProxy final : public DataProxy {
public:
    void onRegister() override;
    /// Reads "invited".
    void updateData(const platform::Value& data);

    const std::vector<std::string>& invUsers() const { return users_; }

private:
    std::vector<std::string> users_;
};

}  // namespace game
