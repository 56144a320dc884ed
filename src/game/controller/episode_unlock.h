#pragma once

#include "platform/facade/facade.h"

namespace game {

/// "BuyEpisodeUnlock", with an `EpisodeUnlockVO`: opens the gate, and tells the analytics.
class EpisodeUnlockCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
};

}  // namespace game
