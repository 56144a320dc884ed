#pragma once

#include <string>
#include <string_view>

#include "tarvex/framework/render/compositions/composition.h"

// A level's marker is a layout like "map/launcher": a locked bud ("mud"), a flower that waits, or one that is
// won, with its stars and feathers.

namespace game {

class LevelData;

/// "12" of "level_12".
std::string levelNumber(std::string_view alias);

/// Shows how the player has done in the level. `covered`: it is still shown locked.
void dressMarker(tarvex::Composition2D& marker, const LevelData& level, bool covered);

/// The stars of a level that has just been won spring up, one after the other.
void raiseStars(tarvex::Composition2D& marker);

/// The bud bursts, with its sound. `then` is called when it is open; its petals are still flying.
void uncoverMarker(tarvex::Composition2D& marker, double fps, const platform::Callback<>& then);

}  // namespace game
