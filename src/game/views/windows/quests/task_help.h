#pragma once

#include <string>
#include <vector>

namespace game {

struct DQStaticData;
class WorldProxy;

/// Takes the player to where a task of this kind can be done. True when that leads away from the quests.
bool helpWithTask(const DQStaticData& kind);

/// Those of a task's levels that the player has reached. In the second episode he is not sent back to the
/// first.
std::vector<std::string> levelsWithinReach(const std::vector<std::string>& levels, const WorldProxy& world);

}  // namespace game
