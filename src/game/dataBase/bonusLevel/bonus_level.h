#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "game/dataBase/data_proxy.h"
#include "game/dataBase/products/products.h"

namespace game {

struct BonusLevelNotifications {
    /// With an episode's alias: the player has the stars for its bonus level, which can be played from now
    /// on.
    static constexpr std::string_view UPDATE_TAMERS = "bonusLevelUpdateTimer";
};

/// The extra level beside the way of an episode. It is played until it is won once, with three stars.
struct BonusLevelData {
    std::string episodeAlias;
    std::string aliasLvl;
    /// Of the episode's own levels.
    int starsNeed = 0;
    /// The map shows it when this is 1.
    int visibility = 0;
    Products rewardProductList;
};

struct BonusLevelActiveData {
    std::string episodeAlias;
    /// 1 when it is won.
    int done = 0;
};

/// The bonus levels, by the aliases of their episodes. What is not found is null.
class BonusLevelProxy final : public DataProxy {
public:
    void onRegister() override;
    void dispose() override;
    /// Reads "episode_bonus_levels", "available_bonus_levels", "bonus_lv" and "complete_bonus_level".
    void updateData(const platform::Value& data);

    const std::vector<BonusLevelData>& vectorBonusLevels() const { return levels_; }
    const BonusLevelData* getBonusLevel(std::string_view episodeAlias) const;
    /// By the alias of the level itself.
    const BonusLevelData* getBonusLevelByAlias(std::string_view aliasBL) const;
    bool checkVisible(std::string_view episodeAlias) const;

    const BonusLevelActiveData* getActiveBonusLevel(std::string_view episodeAlias) const;
    /// It can be played, and is not won yet.
    bool checkActive(std::string_view episodeAlias) const;
    bool checkCompleted(std::string_view episodeAlias) const;

    /// Those that the game server has reported, until they are activated.
    const std::vector<BonusLevelActiveData>& openedBonusLevels() const { return opened_; }
    const BonusLevelActiveData* getOpenedBonusLevel(std::string_view episodeAlias) const;
    bool checkOpened(std::string_view episodeAlias) const { return getOpenedBonusLevel(episodeAlias); }
    void clearOpenedLevel(std::string_view episodeAlias);

private:
    friend class BonusLevelActivationMediator;

    std::vector<BonusLevelData> levels_;
    std::vector<BonusLevelActiveData> active_;
    std::vector<BonusLevelActiveData> opened_;
};

}  // namespace game
