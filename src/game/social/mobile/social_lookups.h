#pragma once

#include "game/dataBase/friends/social_records.h"
#include "platform/services/social_network.h"
#include "tarvex/framework/common/progress.h"

namespace game {

/// A friend as the network's graph describes him.
FriendInfoVO friendOfGraph(const platform::Value& profile);

/// On "playerGroupsInfo", with a handle or nothing: whether the player is in the game's group.
class FBCheckGroupsCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;

private:
    void onReply(const platform::SocialReply& reply);

    platform::Ref<tarvex::Progress> progress_;
};

/// On "GET_ONE_FRIEND_INFO". This network cannot be asked for single people, only for all who play.
class FBGetOneFriendInfoCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;

private:
    void onReply(const platform::SocialReply& reply);

    platform::Ref<tarvex::Progress> progress_;
};

}  // namespace game
