/*
 * Merges the ids of two tables: the received ones first, then those that were just spent, each in
 * key order.
 */
#include "game/dataBase/gameplay/session_info.h"

namespace game {

std::vector<std::string> InGameSessionInfo::generateEntityIDList() const {
    std::vector<std::string> ids;
    for (const auto& entry : received_) ids.push_back(entry.first);
    for (const auto& entry : spent_) {
        if (!received_.contains(entry.first)) ids.push_back(entry.first);
    }
    return ids;
}

}  // namespace game
