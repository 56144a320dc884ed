#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "game/dataBase/data_proxy.h"
#include "game/dataBase/products/products.h"

namespace game {

/// The chest of an episode of the earth or the moon. Enough stars in its levels open it, once.
struct ChestData {
    std::string aliasEpisode;
    int starsNeed = 0;
    /// It is shown when this is 1.
    int visibility = 0;
    Products rewardProductList;
};

class ChestProxy final : public DataProxy {
public:
    void onRegister() override;
    /// Reads "episode_chests" and "opened_chests"; each replaces what was known.
    void updateData(const platform::Value& data);

    const std::vector<ChestData>& vectorChests() const { return chests_; }
    /// The first of that episode; null when it has none.
    const ChestData* getChestByEpisodeAlias(std::string_view aliasEpisode) const;
    bool checkVisible(std::string_view aliasEpisode) const;

    /// The episodes whose chest has been taken.
    const std::vector<std::string>& vectorOpenedChests() const { return opened_; }
    bool isOpened(std::string_view aliasEpisode) const;
    /// Marks it as taken before the answer comes.
    void saveOpenedChestClient(std::string_view aliasEpisode) { opened_.emplace_back(aliasEpisode); }

private:
    std::vector<ChestData> chests_;
    std::vector<std::string> opened_;
};

}  // namespace game
