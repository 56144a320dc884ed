#pragma once

#include "platform/facade/facade.h"

namespace game {

/// "PrepareLevel". While the window of one level is open, or one is being started, no other is prepared.
class PrepareLevelCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
};

}  // namespace game
