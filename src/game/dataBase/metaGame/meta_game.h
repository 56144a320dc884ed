#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "game/dataBase/data_proxy.h"

namespace game {

struct MetaGameConstants {
    static constexpr std::string_view META_DATA = "meta_data";
    static constexpr std::string_view META_REWARDS = "game_quests_rewards";
    static constexpr std::string_view QUEST_PREFIX = "meta_";
};

/// One thing that can be repaired for feathers.
struct MetaQuestDataVO {
    int id = 0;
    std::string episode;
    /// The link of its picture, and the keys of its texts.
    std::string icon;
    std::string windowTitle;
    std::string panelText;
    int cost = 0;
    /// The number of the level that the player must have reached.
    int availableFrom = 0;
    bool isComplited = false;
    platform::Value rewards;

    /// "meta_7": its name in requests and on the map.
    std::string key() const { return std::string(MetaGameConstants::QUEST_PREFIX) + std::to_string(id); }
};

struct MetaEpisodeDataVO {
    std::string name;
    std::string icon;
    /// The kit of its pictures.
    std::string libraryPath;
    /// In the order in which they are repaired.
    std::vector<int> quests;
};

/// The repairs of all episodes ("settings/metaGame.json"). What is not found is null, or empty.
class MetaGameProxy final : public DataProxy {
public:
    std::map<std::string, MetaEpisodeDataVO, std::less<>> episodesData;
    std::map<std::string, MetaQuestDataVO, std::less<>> questsData;

    void onRegister() override;
    /// Reads what is done ("meta_data"), and prices, levels and rewards ("meta").
    void updateData(const platform::Value& data);

    const MetaQuestDataVO* getQuest(std::string_view key) const;
    std::vector<const MetaQuestDataVO*> questsOf(std::string_view episodeAlias) const;
    int doneCount(std::string_view episodeAlias) const;
    /// The share that is done; -1 for an episode without repairs.
    double getEpisodeProgress(std::string_view episodeAlias) const;
    /// The first that is not done.
    const MetaQuestDataVO* getEpisodeActiveQuest(std::string_view episodeAlias) const;

    /// The player has come to the level of the tutorial that shows repairs, and won it.
    bool isEnabled() const;
    bool isReached(const MetaQuestDataVO& quest) const;
    /// It is the next of its episode, and its level is reached.
    bool isOpen(const MetaQuestDataVO& quest) const;
};

}  // namespace game
