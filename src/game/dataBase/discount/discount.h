#pragma once

#include <string>

#include "game/dataBase/countdown.h"
#include "game/dataBase/data_proxy.h"

namespace game {

/// The time during which the bank's packs hold more coins. While it runs, "DiscountTimeUpdate" comes every
/// second; "DiscountOff" tells of its end.
class DiscountProxy final : public DataProxy {
public:
    void onRegister() override;
    /// Reads "DiscountData".
    void updateData(const platform::Value& data);

    /// The seconds that are left.
    int activeTime() const { return left_.seconds(); }
    bool isActive() const { return left_.running(); }

    // The time left, split up; empty before the first step and after the end.
    const std::string& daysTxt() const { return texts_.days; }
    const std::string& hoursTxt() const { return texts_.hours; }
    const std::string& minutesTxt() const { return texts_.minutes; }
    const std::string& secondsTxt() const { return texts_.seconds; }

    /// The player has not been told of it yet.
    bool needToShow = false;

private:
    void setActiveTime(int seconds);
    void decrementSecond();

    Countdown left_;
    struct {
        std::string days, hours, minutes, seconds;
    } texts_;
};

}  // namespace game
