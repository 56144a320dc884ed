#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "game/dataBase/data_proxy.h"
#include "game/dataBase/products/products.h"
#include "game/dataBase/progress/levels.h"

namespace game {

/// The earth or the moon: a queue of episodes whose levels are numbered right through, and how far along it
/// the player has come. It is empty until the login brings the map; whatever is not found is null.
class LocationProxyBase : public platform::Proxy {
public:
    /// The episode that the map is to show. After the login it is the last unlocked one.
    std::string targetEpisode;

    EpisodeData* getEpisodeByAlias(std::string_view alias) const;
    EpisodeData* getEpisodeByOrder(int order) const;
    std::vector<EpisodeData*> fillEpisodesList(const EpisodeFilter& filter = {}) const;
    int episodesCount() const { return static_cast<int>(episodes_.size()); }

    /// Also finds bonus levels, which count nowhere else.
    LevelData* getLevelByAlias(std::string_view alias) const;
    LevelData* getLevelByOrder(int order) const;
    std::vector<LevelData*> fillLevelsList(const LevelFilter& filter = {}) const;
    int levelsCount() const { return static_cast<int>(levels_.size()); }

    LevelData* lastUnlockedLevel() const { return getLevelByOrder(lastLevelOrder_); }
    EpisodeData* lastUnlockedEpisode() const { return getEpisodeByOrder(lastEpisodeOrder_); }
    /// That of the last unlocked level.
    EpisodeData* currentEpisode() const;
    /// An order that names nothing is ignored.
    void setLastUnlockedLevelByOrder(int order);
    void setLastUnlockedEpisodeByOreder(int order);

protected:
    /// The forms of its levels' aliases: "level_[N]".
    virtual std::vector<std::string_view> levelBlanks() const = 0;

private:
    friend class ProgressDistributor;
    void fillDesign();

    std::vector<platform::Ref<EpisodeData>> episodes_;
    std::vector<platform::Ref<LevelData>> levels_;
    int lastLevelOrder_ = 1;
    int lastEpisodeOrder_ = 0;
};

/// The earth. Its episodes lie on continents, which are called planets here.
class WorldProxy final : public LocationProxyBase {
public:
    void onRegister() override;

    /// Empty when the episode lies on none.
    std::string getPlanetByEpisode(std::string_view episodeAlias) const;
    /// In order; each episode that is only announced yet is a null at the end.
    std::vector<EpisodeData*> fillEpisodesOnPlanet(std::string_view planetAlias) const;
    /// From 1, in the order in which the player comes to them; 0 for an unknown one.
    int getPlanetIDByAlias(std::string_view planetAlias) const;
    std::string getPlanetAliasByID(int id) const;
    int planetsCount() const { return static_cast<int>(planets_.size()); }
    std::string lastUnlockedContinent() const;

private:
    friend class ProgressDistributor;
    struct Planet {
        std::string alias;
        std::vector<std::string> episodes;
    };
    std::vector<std::string_view> levelBlanks() const override { return {"level_[N]", "bonus_level_[N]"}; }
    void sortPlanets();

    std::vector<Planet> planets_;
};

/// A moon level, and the level of the earth that must be passed before it.
struct RelationData {
    platform::Ref<LevelData> worldLevel;
    platform::Ref<LevelData> moonLevel;
};

/// What the last level of a moon episode gives.
class MoonEpisodeTreasure {
public:
    explicit MoonEpisodeTreasure(const platform::Value& rewards);
    Products fillProductsList() const { return products_; }

private:
    Products products_;
};

/// The moon, where the player gets only as far as his way on the earth allows.
class MoonProxy final : public LocationProxyBase {
public:
    const MoonEpisodeTreasure* getTreasureByEpisode(std::string_view episodeAlias) const;
    /// Whether the earth allows this level. Here and below an alias of no moon level is an error.
    bool conformityByWorld(std::string_view moonLevelAlias) const;
    /// That of the level itself or of the nearest one before it; null when there is none.
    const RelationData* getRelation(std::string_view moonLevelAlias) const;
    /// The level that the player has reached, though the earth may not allow it yet.
    LevelData* serverLevelData() const { return serverLevel_.get(); }

private:
    friend class ProgressDistributor;
    std::vector<std::string_view> levelBlanks() const override { return {"moon_[N]"}; }
    int orderOf(std::string_view moonLevelAlias) const;
    /// The first one up to this order whose earth level is not passed.
    const RelationData* firstUnmetRelation(int order) const;

    std::map<std::string, MoonEpisodeTreasure, std::less<>> treasures_;
    std::vector<RelationData> relations_;  // by the order of their moon levels
    platform::Ref<LevelData> serverLevel_;
};

/// The player's way through the game. Lookups try the earth first, then the moon.
class ProgressProxy final : public DataProxy {
public:
    static constexpr std::string_view TEST_LEVEL = "test";

    void onRegister() override;
    void dispose() override;
    /// Reads "gameplay_map", "episode_bonus_levels", "moon_data" and "progress".
    void updateData(const platform::Value& data);

    /// The login has brought the map.
    bool isInitialized() const { return isInitialized_; }
    WorldProxy& world() const { return *world_; }
    MoonProxy& moon() const { return *moon_; }

    /// Also knows "test", under which the designers' levels are played.
    LevelData* getLevelByAlias(std::string_view alias) const;
    EpisodeData* getEpisodeByAlias(std::string_view alias) const;
    std::vector<LevelData*> fillLevelsList(const LevelFilter& filter = {}) const;
    std::vector<EpisodeData*> fillEpisodesList(const EpisodeFilter& filter = {}) const;
    int levelsCount() const { return world_->levelsCount() + moon_->levelsCount(); }
    int episodesCount() const { return world_->episodesCount() + moon_->episodesCount(); }

    /// The last start of a level was allowed; the start uses that up.
    bool permissionToStart() const { return permissionToStart_; }
    void clearPermissionToStart() { permissionToStart_ = false; }

private:
    friend class ProgressDistributor;

    platform::Ref<WorldProxy> world_;
    platform::Ref<MoonProxy> moon_;
    platform::Ref<LevelData> testLevel_;
    bool isInitialized_ = false;
    bool permissionToStart_ = false;
};

}  // namespace game
