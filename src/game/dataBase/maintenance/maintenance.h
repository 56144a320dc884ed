#pragma once

#include <string>

#include "game/dataBase/countdown.h"
#include "game/dataBase/data_proxy.h"

namespace game {

/// The server's notice that it will stop for maintenance.
class TehWorksProxy final : public DataProxy {
public:
    void onRegister() override;
    /// Reads "shutdown_time".
    void updateData(const platform::Value& data);

    /// Seconds that are left until then; 0 when nothing is announced.
    int tehWorksTime() const { return left_.seconds(); }
    /// The player has read it.
    void resetTehWorksTime() { left_.set(0); }

    /// "01:01:01"; the hours have no bound.
    static std::string formatTime(int seconds);

private:
    void tick();

    Countdown left_;
};

}  // namespace game
