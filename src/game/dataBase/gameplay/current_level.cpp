/*
 * Holds the state of the level being played: its design, its attempt and the records of its
 * sessions. prepareNewLevel must come first, since mode, linkageGoal and others read the level or
 * design without a check. Later transfers of data bring the attempt's number and score.
 */
#include "game/dataBase/gameplay/current_level.h"

#include <cstdlib>

#include "game/dataBase/balloons/balloons.h"
#include "game/dataBase/hearts/hearts.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "tarvex/utils/string_utility.h"

namespace game {

using platform::Ref;
using platform::Value;
using tarvex::LevelMode;

namespace {

struct UpdateCurrentLevelDataCommand final : UpdateCommand<CurrentLevelProxy> {};

}  // namespace

void CurrentLevelProxy::onRegister() { onTransfer<UpdateCurrentLevelDataCommand>(); }

void CurrentLevelProxy::updateData(const Value& data) {
    if (const Value& attempt = data["currentLevelData"]; attempt.isSet()) {
        readCount(attempt, "attempt", attemptStep_);
        resultScore_ = attempt.integer("score");
    }
    if (const Value& offers = data["level_failend"]; offers.isSet())
        alarmingNumber_ = offers.integer("alarmingNumber");
}

void CurrentLevelProxy::prepareNewLevel(std::string key, Ref<tarvex::HexLevelDefinition> design) {
    LevelData* level = model().get<ProgressProxy>()->getLevelByAlias(key);
    if (!design && level) design = level->design();
    // Both checks stand before the first assignment, so a failure leaves the previous run as it
    // was.
    if (!level || !design) throw platform::ThrowError("There is no level \"" + key + "\" to play.");
    alias_ = std::move(key);
    levelData_ = level;
    definition_ = std::move(design);
    // Noted now, because winning this run may change the level's own answer.
    isReplay_ = level->isPassed();
    // The new record is built from levelData_, which must therefore be set by now.
    newSession();
    attemptStep_ = 1;
    guid_ = tarvex::GloballyUniqueIdentifier::create();
}

std::string CurrentLevelProxy::linkageGoal() const {
    for (const auto known : {LevelMode::CLASSIC, LevelMode::WHEEL, LevelMode::SAVE, LevelMode::HIT}) {
        if (mode() == known) return "goal_" + mode();
    }
    return "Неизвестный режим уровня \"" + mode() + '"';
}

const LivesProxy& CurrentLevelProxy::lives() const {
    if (isMoonLevel()) return *model().get<BalloonsProxy>();
    return *model().get<HeartsProxy>();
}

int CurrentLevelProxy::order() const {
    constexpr std::string_view onEarth = "level_";
    if (alias_.empty()) return -1;
    // "level_12" gives 12, and an alias without that prefix gives 0.
    return alias_.starts_with(onEarth) ? std::atoi(alias_.c_str() + onEarth.size()) : 0;
}

InGameSessionInfo& CurrentLevelProxy::newSession() {
    // The old record moves to the end of earlier_, so a pointer got from info() before this no
    // longer leads to it.
    if (info_) earlier_.push_back(std::move(*info_));
    return info_.emplace(levelData_.get());
}

CurrentLevelProxy::Sessions CurrentLevelProxy::generateSessionInfoList(
    const std::function<bool(const InGameSessionInfo&)>& filter) const {
    Sessions accepted = earlier_;
    if (filter) std::erase_if(accepted, [&filter](const auto& record) { return !filter(record); });
    return accepted;
}

}  // namespace game
