#pragma once

#include "game/dataBase/hearts/lives.h"

namespace game {

struct HeartsCoinsOption {
    double cost = 0;
    int lifeCount = 0;
};
struct HeartsTimeOption {
    int interval = 0;  // seconds
    int lifeCount = 0;
};
struct HeartsFriendOption {
    int friendCount = 0;
    int lifeCount = 0;
};

/// The ways to get lives, as the game's settings tell them. The price of a refill is the shop's.
struct HeartsConfig {
    HeartsCoinsOption coinsOption;
    HeartsTimeOption timeOption;
    HeartsFriendOption friendOption;
};

/// The lives of the earth. "TimeHeartTick" tells when the dial has changed.
class HeartsProxy final : public LivesProxy {
public:
    void onRegister() override;
    /// Reads "lives", and the options in "game_config".
    void updateData(const platform::Value& data);

    int heartsCount() const { return count(); }
    int restoreHeartTimeout() const { return restoreTimeout(); }
    int infinityTime() const { return unLimitTime(); }
    const HeartsConfig& config() const { return config_; }

private:
    friend struct HeartsParser;
    LocalState::Stock stock() const override;
    HeartsConfig config_;
};

}  // namespace game
