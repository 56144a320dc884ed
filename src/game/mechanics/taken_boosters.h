#pragma once

#include "platform/facade/facade.h"

namespace game {

/// Launches the boosters that came along, once the goal or the tutorial of the level has been read. It acts
/// once after each `arm()`.
class AfterTutorialOrPopUpCommand final : public platform::Command {
public:
    static void arm();
    void execute(const platform::Notification& notification) override;
};

}  // namespace game
