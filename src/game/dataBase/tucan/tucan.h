#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "game/dataBase/data_proxy.h"
#include "game/dataBase/products/products.h"

namespace game {

/// The toucan on an episode's map. He hands over his gift, once, when a certain level is won.
struct TucanData {
    std::string aliasEpisode;
    /// Also his name among those that were taken.
    std::string levelNeed;
    /// He is shown when this is 1.
    int visibility = 0;
    Products rewardProductList;
};

class TucanProxy final : public DataProxy {
public:
    void onRegister() override;
    /// Reads "tucan" and "tucans"; each replaces what was known.
    void updateData(const platform::Value& data);

    const std::vector<TucanData>& vectorTucans() const { return tucans_; }
    /// The last visible one of that episode; null when it has none.
    const TucanData* tucanOf(std::string_view aliasEpisode) const;

    /// The levels whose toucan has given his gift.
    const std::vector<std::string>& vectorOpenedTucans() const { return opened_; }
    bool isOpened(std::string_view levelAlias) const;
    void saveOpenedTucansClient(std::string_view levelAlias) { opened_.emplace_back(levelAlias); }

private:
    std::vector<TucanData> tucans_;
    std::vector<std::string> opened_;
};

}  // namespace game
