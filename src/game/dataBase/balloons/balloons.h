#pragma once

#include "game/dataBase/hearts/lives.h"

namespace game {

/// The lives of the moon. "TimeBalloonsTick" tells when the dial has changed.
class BalloonsProxy final : public LivesProxy {
public:
    void onRegister() override;
    /// Reads "balloons".
    void updateData(const platform::Value& data);

    int restoreBalloonTimeout() const { return restoreTimeout(); }

private:
    LocalState::Stock stock() const override;
};

}  // namespace game
