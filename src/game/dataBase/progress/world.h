#pragma once

#include "game/dataBase/progress/progress_proxy.h"
#include "game/proxies.h"

// What nearly every feature asks of the player's progress.

namespace game {

inline WorldProxy& world() { return proxy<ProgressProxy>().world(); }
inline MoonProxy& moon() { return proxy<ProgressProxy>().moon(); }

/// The order of the earth's last unlocked level; 0 before the login.
inline int reachedLevelOrder() {
    const LevelData* const level = world().lastUnlockedLevel();
    return level ? level->order() : 0;
}

}  // namespace game
