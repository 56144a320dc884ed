#pragma once

#include "platform/facade/facade.h"

namespace game {

/// "ResetRoom": takes the level, its ground and its panels off the screen. The room stays for the next one.
class ResetGameRoomCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
};

/// Back to the moon after one of its levels, else to the map.
void leaveLevel();

}  // namespace game
