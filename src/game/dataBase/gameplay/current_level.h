#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "game/dataBase/data_proxy.h"
#include "game/dataBase/gameplay/session_info.h"
#include "tarvex/bbshot/level_definition.h"

namespace game {

class LivesProxy;

/// The level that is being prepared or played. A run lasts from one preparation to the next; each retry is
/// another attempt of the same run.
class CurrentLevelProxy final : public DataProxy {
public:
    using Sessions = std::vector<InGameSessionInfo>;

    void onRegister() override;
    /// Reads "currentLevelData" and "level_failend".
    void updateData(const platform::Value& data);

    /// Begins a run, with the level's own design unless another one is given. Without any it is an error, and
    /// nothing changes.
    void prepareNewLevel(std::string key, platform::Ref<tarvex::HexLevelDefinition> design = {});

    /// Empty before the first preparation. The others of this group are for a prepared level only.
    const std::string& alias() const { return alias_; }
    LevelData* levelData() const { return levelData_.get(); }
    const platform::Ref<tarvex::HexLevelDefinition>& definition() const { return definition_; }
    const std::string& mode() const { return definition_->level().mode; }
    /// The key of the text that tells the goal.
    std::string linkageGoal() const;
    /// What requests call it: a bonus level goes by its episode.
    const std::string& serverAlias() const { return isBonus() ? levelData_->episode()->alias() : alias_; }
    /// The hearts, or on the moon the balloons.
    const LivesProxy& lives() const;
    int bestScore() const { return levelData_->reachedScore(); }
    /// It had been won before this run began.
    bool isReplay() const { return isReplay_; }

    /// The number of "level_12"; 0 for any other level, -1 before the first.
    int order() const;
    bool isMoonLevel() const { return levelData_ && levelData_->isOnMoon(); }
    bool isBonus() const { return levelData_ && levelData_->isBonus(); }

    /// From 1: the price of more shots rises with it.
    int attemptStep() const { return attemptStep_; }
    /// Of the attempt that has ended.
    int resultScore() const { return resultScore_; }
    /// With so few shots left, more are offered.
    int alarmingNumber() const { return alarmingNumber_; }
    const std::string& ingameSessionGUID() const { return guid_; }

    /// The record of this attempt; null before the first preparation.
    InGameSessionInfo* info() { return info_ ? &*info_ : nullptr; }
    InGameSessionInfo& newSession();
    /// The earlier records, the oldest first.
    Sessions generateSessionInfoList(const std::function<bool(const InGameSessionInfo&)>& filter = {}) const;

    /// An author tries the level out.
    bool testMode = false;
    /// An attempt runs, and its end is not booked yet.
    bool completeEnable = false;

private:
    std::string alias_;
    platform::Weak<LevelData> levelData_;
    platform::Ref<tarvex::HexLevelDefinition> definition_;
    bool isReplay_ = false;
    int attemptStep_ = 1;
    int resultScore_ = 0;
    int alarmingNumber_ = 0;
    std::string guid_;
    std::optional<InGameSessionInfo> info_;
    Sessions earlier_;
};

}  // namespace game
