#pragma once

#include "platform/facade/facade.h"
#include "tarvex/framework/common/progress.h"

namespace game {

/// The social network by way of the page that hosts the game. A start-up that has such a page registers this
/// on "InitSocialAPI" and sends that once, with an `InitSocialApiVO`; that of a device does not. The handle
/// ends when the player and his friends are known.
class InitSocialAPICommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;

private:
    void simulateProgress();
    void onPlayerInfo();
    void takePlayer();
    void takeFriends(const platform::Body& info);
    void endWhenDone();

    platform::Ref<tarvex::Progress> progress_;
    bool playerDone_ = false;
    bool friendsDone_ = false;
};

}  // namespace game
