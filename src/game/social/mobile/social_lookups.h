#pragma once

#include "game/dataBase/friends/social_records.h"
#include "platform/services/social_network.h"
#include "tarvex/framework/common/progress.h"

namespace game {

/// A friend as the network's graph describes him.
FriendInfoVO friendOfGraph(const platform::Value& profile);
/// Where the next page of friends is; empty after the last.
std::string nextPage(const platform::Value& page);

/// On "playerGroupsInfo", with a handle or nothing: whether the player is in the game's group.
class FBCheckGroupsCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;

private:
    void onReply(const platform::SocialReply& reply);

    platform::Ref<tarvex::Progress> progress_;
};

/// On "GET_ONE_FRIEND_INFO". This network cannot be asked for single people, only for all who play: the
/// command reads on until it has met those who are looked for.
class FBGetOneFriendInfoCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;

private:
    void onReply(const platform::SocialReply& reply);

    platform::Ref<tarvex::Progress> progress_;
    SocialIds missing_;
    std::vector<FriendInfoVO> players_;
    bool isFirstPage_ = true;
};

}  // namespace game
