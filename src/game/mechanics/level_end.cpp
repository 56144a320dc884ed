#include "game/mechanics/level_end.h"

namespace game {

void LevelEnd::start() {}

void LevelEnd::listen() {}

void LevelEnd::listenToOver() {}

void LevelEnd::resumed() {}

void LevelEnd::reset() {}

}  // namespace game
