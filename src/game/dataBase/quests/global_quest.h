#pragma once

#include <map>
#include <string>
#include <string_view>

#include "game/dataBase/data_proxy.h"

namespace game {

struct GlobalQuestConstants {
    static constexpr std::string_view GLOBALQ_DATA = "global_quest_data";
    static constexpr std::string_view GLOBALQ_CMS = "global_quests";
    static constexpr std::string_view GLOB_QUEST_REWARDS = "game_quests_rewards";
};

/// The quest of a continent: all its levels, its bonus levels and its repairs.
struct GlobalQuestVO {
    std::string alias;
    platform::Value rewards;
    /// The prize has been taken.
    bool isComplited = false;

    int passedBaseLevelsCount = 0;
    int baseLevelsCount = 0;
    int passedBonusLevelsCount = 0;
    int bonusLevelsCount = 0;
    int doneMetaQuestsCount = 0;
    int metaQuestsCount = 0;

    /// Shares from 0 to 1; negative where the continent has nothing of the kind.
    double baseLevelsProgress = -1;
    double bonusLevelsProgress = -1;
    double metaGameProgress = -1;

    /// The mean of the shares that it has.
    double totalProgress() const;
    bool isDue() const { return !isComplited && totalProgress() >= 1; }
};

class GlobalQuestProxy final : public DataProxy {
public:
    /// By the aliases of the continents.
    std::map<std::string, GlobalQuestVO, std::less<>> episodesData;

    void onRegister() override;
    void updateData(const platform::Value& data);

    /// Null when there is none.
    const GlobalQuestVO* getQuest(std::string_view planetAlias) const;
    /// That of the continent whose map the player has last looked at.
    const GlobalQuestVO* currentQuest() const;
};

}  // namespace game
