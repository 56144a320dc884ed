#pragma once

#include "game/dataBase/hearts/lives.h"

namespace game {

/// The lives of the earth. "TimeHeartTick" tells when the dial has changed.
class HeartsProxy final : public LivesProxy {
public:
    void onRegister() override;
    /// Reads "lives".
    void updateData(const platform::Value& data);

    int heartsCount() const { return count(); }
    int restoreHeartTimeout() const { return restoreTimeout(); }
    int infinityTime() const { return unLimitTime(); }

private:
    LocalState::Stock stock() const override;
};

}  // namespace game
