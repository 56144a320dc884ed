#pragma once

#include <string>

#include "game/dataBase/progress/progress_proxy.h"

namespace game {

/// The parser of `ProgressProxy`, and the only writer of its episodes and levels. It builds them from the
/// first client state that holds a map, and marks the player's way on them from each that holds "progress".
class ProgressDistributor {
public:
    explicit ProgressDistributor(ProgressProxy& root)
        : root_(root), world_(root.world()), moon_(root.moon()) {}

    void parse(const platform::Value& data);

private:
    void build(const platform::Value& data);
    void buildWorld(const platform::Value& episodes, const platform::Value& bonusLevels);
    void buildMoon(const platform::Value& locations);
    void buildRelations(const platform::Value& relations);
    void buildTestLevel();
    static EpisodeData& addEpisode(LocationProxyBase& location, std::string alias);
    static void addLevel(EpisodeData& episode, const std::string& alias);
    static void addBonusLevel(EpisodeData& episode, const std::string& alias);
    static LockData readLock(const platform::Value& options);

    void applyProgress(const platform::Value& progress, bool withMap);
    void moveInWorld(const platform::Value& progress);
    void moveOnMoon(const platform::Value& progress);
    void catchUpOnMoon();
    void takeFeathers(const platform::Value& feathers);
    void takeFriends(const platform::Value& friends);
    static void takeScores(LocationProxyBase& location, const platform::Value& scores);
    static void markWay(LocationProxyBase& location);
    static void open(LevelData& level);
    static void lockEpisodes(LocationProxyBase& location);

    ProgressProxy& root_;
    WorldProxy& world_;
    MoonProxy& moon_;
};

}  // namespace game
