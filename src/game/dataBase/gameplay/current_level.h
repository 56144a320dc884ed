#pragma once

#include <string>
#include <string_view>

#include "platform/facade/facade.h"
#include "tarvex/bbshot/level_definition.h"
#include "tarvex/framework/common/progress.h"

namespace game {

struct LevelCompleteType {
    static constexpr std::string_view WIN = "win";
    static constexpr std::string_view FAIL = "fail";
    static constexpr std::string_view EXIT = "exit";
};

/// The body of "LevelComplete".
class LevelCompleteVO final : public platform::Object {
public:
    explicit LevelCompleteVO(std::string_view completeType, int resultScore,
                             platform::Ref<tarvex::Progress> progress = {})
        : iCompleteType(completeType), iResultScore(resultScore), iProgress(std::move(progress)) {}
    std::string iCompleteType;
    int iResultScore;
    platform::Ref<tarvex::Progress> iProgress;
};

/// The level that is being prepared or played.
class CurrentLevelProxy final : public platform::Proxy {
public:
    void prepareNewLevel(std::string key, platform::Ref<tarvex::HexLevelDefinition> design);

    const std::string& alias() const { return alias_; }
    const platform::Ref<tarvex::HexLevelDefinition>& definition() const { return definition_; }
    const std::string& mode() const { return definition_->level().mode; }
    /// The number of "level_12"; -1 before the first level.
    int order() const;
    bool isMoonLevel() const { return alias_.starts_with("moon_"); }
    bool isBonus() const { return false; }
    int alarmingNumber() const { return 5; }

    bool testMode = false;

private:
    std::string alias_;
    platform::Ref<tarvex::HexLevelDefinition> definition_;
};

}  // namespace game
