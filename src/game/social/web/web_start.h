#pragma once

#include "platform/facade/facade.h"
#include "tarvex/framework/common/progress.h"

namespace game {

/// The social network by way of the page that hosts the game. On "InitSocialAPI", with an
/// `InitSocialApiVO`, at the start and at each reload; never on a device. The handle ends when the player and
/// his friends are known, as far as the page tells of them.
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
