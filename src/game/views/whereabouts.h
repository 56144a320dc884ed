#pragma once

#include "game/dataBase/progress/progress_proxy.h"

// How far the player has come, as nearly every screen asks.

namespace game {

/// The levels and episodes of the earth, and of the moon.
WorldProxy& world();
MoonProxy& moon();

/// The last level of the earth that is open to him.
const LevelData& reachedLevel();

}  // namespace game
