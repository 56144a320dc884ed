#pragma once

#include <string>

#include "game/social/social_bodies.h"
#include "platform/services/social_network.h"

// The dialogs of the device's social network. Each command lives until its last dialog has answered.

namespace game {

/// On "postToWall".
class FBWallPostCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;

private:
    void onReply(const platform::SocialReply& reply);

    std::string reason_;
};

/// On "sendSocialNotification": a dialog for each friend, the last one first, until one is not finished.
class FBSendNotificationCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;

private:
    void askNext();
    void onReply(const platform::SocialReply& reply);
    void finish();

    platform::Ref<SendNotificationVO> request_;
    SocialIds waiting_;
    SocialIds reached_;
    platform::Value replies_ = platform::Value::list();
};

/// On "SEND_INVITE".
class FBInviteFriendCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;

private:
    void onReply(const platform::SocialReply& reply);
};

}  // namespace game
