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

/// Throws for a level that would never come to an end: one without a shot, or without a colour for it.
void requireAmmunition(const tarvex::Level& level);

}  // namespace game
