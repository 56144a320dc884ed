#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "game/dataBase/data_proxy.h"

namespace game {

/// A chick in a cage on the map.
struct ChickDataLevel {
    /// It is free when the player is beyond this level.
    int orderLevel = 0;
    /// It has flown.
    bool opened = false;
};

/// The chicks of an episode, by the numbers of their cages.
struct ChicksData {
    std::string aliasEpisode;
    std::vector<ChickDataLevel> levelsList;
};

/// The pack of feathers that coins can buy.
struct ChicksMoneyData {
    int count = 0;
    int cost = 0;
};

class ChicksProxy final : public DataProxy {
public:
    void onRegister() override;
    /// Reads "chicks" and "delayTime" ("settings/chicks.json"), and the pack in "moon_data".
    void updateData(const platform::Value& data);

    const std::vector<ChicksData>& vectorChicks() const { return chicks_; }
    /// Null when the episode has none.
    const ChicksData* getByAlias(std::string_view episodeAlias) const;
    bool isFree(const ChickDataLevel& chick) const;
    /// All that are free count as flown from now on.
    void checkOpenedChick();
    int countSavedChicks() const { return countSavedChicks_; }
    /// Milliseconds that the map waits before a cage opens.
    int delayTime() const { return delayTime_; }

    const ChicksMoneyData& chicksMoneyData() const { return pack_; }

private:
    std::vector<ChicksData> chicks_;
    int countSavedChicks_ = 0;
    int delayTime_ = 0;
    ChicksMoneyData pack_;
};

}  // namespace game
