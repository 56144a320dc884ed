#pragma once

#include <string>
#include <vector>

#include "game/dataBase/data_proxy.h"
#include "game/dataBase/products/products.h"

namespace game {

struct DailyBonusData {
    int numberDay = 0;
    std::string aliasDay() const { return "day" + std::to_string(numberDay); }
    Products listRewards;
};

/// The row of daily gifts. Only the server offers one, at a login.
class DailyBonusProxy final : public DataProxy {
public:
    void onRegister() override;
    /// Reads "dailyBonus", and "dailymin" of "game_config".
    void updateData(const platform::Value& data);

    /// A bonus was offered in this session, taken or not.
    bool dailyTake() const { return dailyTake_; }
    /// Today's place in the row, from 1.
    int day() const { return day_; }
    /// The player must be beyond this level.
    int minLevel() const { return minLevel_; }
    const std::vector<DailyBonusData>& generateList() const { return days_; }

private:
    bool dailyTake_ = false;
    int day_ = 0;
    int minLevel_ = 0;
    std::vector<DailyBonusData> days_;
};

}  // namespace game
