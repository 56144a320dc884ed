#include "game/dataBase/gameplay/current_level.h"
#include "game/screens.h"

namespace game {

bool screens::isOnMoon() {
    return levelIsOnScreen() && platform::Facade::instance().model.get<CurrentLevelProxy>()->isMoonLevel();
}

}  // namespace game
