#pragma once

#include <cstdint>

#include "platform/facade/facade.h"

namespace game {

/// When the game goes to the background, plans the device's notifications that call the player back.
class PlaningNotifCommand final : public platform::Command {
public:
    static constexpr int ONE_DAY_ID = 1000;
    static constexpr int THREE_DAYS_ID = 3000;
    static constexpr int ONE_WEEK_ID = 7000;
    static constexpr int LIVES_ID = 8000;
    static constexpr int EPISODE_ID = 9000;

    void execute(const platform::Notification& notification) override;

    /// The delay with as many whole hours added as bring it out of the night, to the hour after ten.
    static int calculateTime(int seconds, std::int64_t nowMs);
};

}  // namespace game
