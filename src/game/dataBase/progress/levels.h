#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/core/object.h"

namespace tarvex {
class HexLevelDefinition;
}

namespace game {

class EpisodeData;
class LocationProxyBase;

struct LevelState {
    /// Beyond the player's progress.
    static constexpr std::string_view NOT_AVAILABLE = "notAvailable";
    /// The one to play next.
    static constexpr std::string_view AVAILABLE = "available";
    /// Won at least once.
    static constexpr std::string_view PASSED = "passed";
};

/// The scores that earn one, two and three stars.
struct Stars {
    int bronze = 0;
    int silver = 0;
    int gold = 0;
};

/// One level: its place on the way, how the player has done in it, and its design. It lives until the game is
/// reloaded; keep a `Weak` to it, or its alias.
class LevelData final : public platform::Object {
public:
    LevelData(std::string alias, EpisodeData& episode);
    ~LevelData() override;

    /// "level_12", "bonus_level_2", "moon_3" or "test".
    const std::string& alias() const { return alias_; }
    EpisodeData* episode() const { return episode_.get(); }
    LocationProxyBase* locationProxy() const;
    bool isOnMoon() const;
    /// A bonus level stands beside the way: it has no order, no neighbours, and no state until it is won.
    bool isBonus() const { return isBonus_; }
    /// From 1; the earth and the moon count apart.
    int order() const { return order_; }
    /// From 1, within its episode.
    int orderInLocation() const { return orderInEpisode_; }
    /// Of its episode.
    bool isFirst() const;
    bool isLast() const;
    /// Across the borders of episodes; null at the ends of the location.
    LevelData* prev() const { return prev_.get(); }
    LevelData* next() const { return next_.get(); }

    /// One of `LevelState`.
    std::string_view state() const { return state_; }
    bool isPassed() const { return state_ == LevelState::PASSED; }
    int reachedScore() const { return reachedScore_; }
    int reachedFeathers() const { return reachedFeathers_; }
    int starsCount() const { return calculateStars(reachedScore_); }
    int calculateStars(int score) const;
    /// The ids of the friends who have a result here.
    const std::vector<std::string>& friends() const { return friends_; }

    /// Null for a level that nobody has designed; the rest is empty or 0 then.
    tarvex::HexLevelDefinition* design() const { return design_.get(); }
    const std::string& mode() const { return mode_; }
    int ammo() const { return ammo_; }
    int goal() const { return goal_; }
    int colors() const { return colors_; }
    double wheelFriction() const { return wheelFriction_; }
    const Stars& stars() const { return stars_; }

private:
    friend class ProgressDistributor;
    friend class LocationProxyBase;
    void setDesign(tarvex::HexLevelDefinition& design);

    std::string alias_;
    platform::Weak<EpisodeData> episode_;
    platform::Weak<LevelData> prev_;
    platform::Weak<LevelData> next_;
    bool isBonus_ = false;
    int order_ = 0;
    int orderInEpisode_ = 0;

    std::string_view state_;
    int reachedScore_ = 0;
    int reachedFeathers_ = 0;
    std::vector<std::string> friends_;

    platform::Ref<tarvex::HexLevelDefinition> design_;
    std::string mode_;
    int ammo_ = 0;
    int goal_ = 0;
    int colors_ = 0;
    double wheelFriction_ = 0;
    Stars stars_;
};

using LevelFilter = std::function<bool(const LevelData&)>;

struct LockOptionType {
    static constexpr std::string_view FRIEND = "friend";
    static constexpr std::string_view COINS = "coins";
    static constexpr std::string_view TIME = "time";
};

/// One way to open a gate.
struct OptionObject {
    std::string alias;
    int order = -1;    // among the options of its type; -1 for an only one
    int cost = 0;      // coins
    int interval = 0;  // seconds
};

/// The gate behind an episode.
class LockData {
public:
    /// Null when there is none of exactly this type and order.
    const OptionObject* getOption(std::string_view type, int order = -1) const;

private:
    friend class ProgressDistributor;
    std::map<std::pair<std::string, int>, OptionObject> options_;
};

struct EpisodeAlias {
    /// Of the earth: "episode_3".
    static std::string of(int order) { return "episode_" + std::to_string(order); }
};

/// A stretch of levels with a map of its own.
class EpisodeData final : public platform::Object {
public:
    EpisodeData(std::string alias, LocationProxyBase& location);

    /// "episode_2" or "moon_episode_1".
    const std::string& alias() const { return alias_; }
    LocationProxyBase* locationProxy() const { return location_.get(); }
    /// Empty on the moon.
    const std::string& continent() const { return continent_; }
    /// From 1.
    int order() const { return order_; }
    EpisodeData* prev() const;
    EpisodeData* next() const;

    /// The gate before the next episode; null when the way is free.
    const LockData* lock() const { return lock_ ? &*lock_ : nullptr; }
    /// It lies beyond the last unlocked episode.
    bool locked() const { return locked_; }
    void setLocked(bool locked) { locked_ = locked; }
    /// Friends' results on its levels have come.
    bool isFriendsDefined() const { return isFriendsDefined_; }

    /// Also finds its bonus level, which counts nowhere else.
    LevelData* getLevelByAlias(std::string_view alias) const;
    /// From 1, within the episode; null outside.
    LevelData* getLevelByOrder(int order) const;
    std::vector<LevelData*> generateLevelsList(const LevelFilter& filter = {}) const;
    int levelsCount() const { return static_cast<int>(levels_.size()); }
    LevelData* firstLevel() const { return getLevelByOrder(1); }
    LevelData* lastLevel() const { return getLevelByOrder(levelsCount()); }
    int starsCount() const;

private:
    friend class ProgressDistributor;

    std::string alias_;
    platform::Weak<LocationProxyBase> location_;
    std::string continent_;
    int order_ = 0;
    std::optional<LockData> lock_;
    bool locked_ = false;
    bool isFriendsDefined_ = false;
    std::vector<platform::Ref<LevelData>> levels_;
    std::map<std::string, platform::Ref<LevelData>, std::less<>> byAlias_;
};

using EpisodeFilter = std::function<bool(const EpisodeData&)>;

}  // namespace game
