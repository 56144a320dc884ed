#pragma once

#include <string>

#include "game/dataBase/data_proxy.h"

namespace game {

/// The server's notice that it will stop for maintenance.
class TehWorksProxy final : public DataProxy {
public:
    void onRegister() override;
    /// Reads "shutdown_time".
    void updateData(const platform::Value& data);

    /// Seconds until then, as the last answer gave them; 0 when nothing is announced.
    int tehWorksTime() const { return tehWorksTime_; }
    /// The player has read it.
    void resetTehWorksTime() { tehWorksTime_ = 0; }

    /// "01:01:01"; the hours have no bound.
    static std::string formatTime(int seconds);

private:
    int tehWorksTime_ = 0;
};

}  // namespace game
