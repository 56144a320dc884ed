#pragma once

#include <string_view>

#include "game/dataBase/quests/quest_task_alias.h"
#include "platform/core/callback.h"

namespace game {

/// What the player has done, by the names under which quests ask for it (`QuestTaskAlias`). It keeps nothing:
/// a count that no running task wants is lost.
struct Quest {
    using Counter = platform::Callback<std::string_view, double, bool>;

    /// `force`: the progress is saved at once, even during a level.
    static void add(std::string_view key, double value = 1, bool force = false) {
        iProxy(key, value, force);
        iDQProxy(key, value, force);
    }

    /// The day quests and the characters' tasks; each listens for as long as its proxy lives.
    static inline Counter iProxy;
    static inline Counter iDQProxy;
};

}  // namespace game
