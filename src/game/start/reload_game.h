#pragma once

#include "platform/facade/facade.h"
#include "tarvex/framework/common/progress.h"

namespace game {

/// Starts the game anew without starting the program: the preloader covers the screen, screens and data end,
/// and the start-up runs again on the player's saved state. The body may be a handle, which ends when the
/// restart is under way.
class ReloadGameCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
    bool survivesReload() const override { return true; }

private:
    void restart();
    platform::Ref<tarvex::Progress> progress_;
};

}  // namespace game
