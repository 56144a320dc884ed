#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "game/dataBase/progress/levels.h"
#include "game/lookup.h"

namespace game {

/// An amount of one thing.
class EntityInfo {
public:
    void add(double count) { amount_ += count; }
    int count() const { return static_cast<int>(amount_); }

private:
    double amount_ = 0;
};

/// What the player has received, spent and bought in one attempt at a level, for the analytics. The ids are
/// aliases of boosters, balls and shop items, "coins", "score" and "stars_1" to "stars_3".
class InGameSessionInfo {
public:
    using Table = std::map<std::string, EntityInfo, std::less<>>;

    explicit InGameSessionInfo(LevelData* level) : level_(level) {}
    LevelData* levelData() const { return level_.get(); }

    void received(std::string_view id, double count = 0) { received_[std::string(id)].add(count); }
    void spent(std::string_view id, double count = 1) { spent_[std::string(id)].add(count); }
    void bought(std::string_view id) { bought_[std::string(id)].add(1); }

    const Table& generateReceiveList() const { return received_; }
    const Table& generateSpentList() const { return spent_; }
    /// All that was received or spent, each once.
    std::vector<std::string> generateEntityIDList() const;
    /// Null when there was none.
    const EntityInfo* receivedEntityByID(std::string_view id) const { return findIn(received_, id); }
    const EntityInfo* spentEntityByID(std::string_view id) const { return findIn(spent_, id); }

private:
    platform::Weak<LevelData> level_;
    Table received_;
    Table spent_;
    Table bought_;
};

}  // namespace game
