#pragma once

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

private:
    int tehWorksTime_ = 0;
};

}  // namespace game
