#pragma once

#include <string>
#include <vector>

#include "tarvex/bbshot/level_definition.h"

namespace game {

/// What is wrong with one ball of a level, for its author.
struct LevelRemark {
    tarvex::GridCell cell;
    std::string text;
};

/// Puts every ball right that cannot stand where or as the level has it, and says so. The game mends what it
/// is given; the content compiler refuses a level with remarks.
std::vector<LevelRemark> mendBalls(tarvex::Level& level, int maxLineLength = 11);

}  // namespace game
