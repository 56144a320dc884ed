#pragma once

#include <vector>

#include "game/dataBase/friends/social_records.h"
#include "platform/services/social_network.h"
#include "tarvex/framework/common/progress.h"

namespace game {

/// On "InitSocialMobApi". From then on the device serves posts, requests and look-ups. It asks for the player
/// and his friends until the network tells of them; the caller waits ten seconds at most.
class InitFBUserDataCommand final : public platform::Command {
public:
    static constexpr std::size_t FRIENDS_LIMIT = 100;
    void execute(const platform::Notification& notification) override;

private:
    void askForProfile();
    void onProfile(const platform::SocialReply& reply);
    void onPage(const platform::SocialReply& reply);
    void gather(const platform::Value& page);
    void letCallerGoOn();
    void finish(bool wereAll);

    platform::Ref<tarvex::Progress> progress_;
    std::vector<FriendInfoVO> friends_;
};

/// On "loginFBAndReload".
class LoginFBCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
};

/// On "logoutFBAndReload".
class LogoutFBCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
};

}  // namespace game
