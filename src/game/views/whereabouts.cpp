#include "game/dataBase/gameplay/current_level.h"
#include "game/screens.h"
#include "game/views/world/world_screen.h"

namespace game {

/// Between two screens the player is still where his last level was.
bool screens::isOnMoon() {
    const auto& facade = platform::Facade::instance();
    for (const auto& mediator : facade.view.all()) {
        if (const auto* screen = dynamic_cast<const WorldScreen*>(mediator.get())) return screen->isMoon();
    }
    const auto* level = facade.model.get<CurrentLevelProxy>();
    return level && level->isMoonLevel();
}

}  // namespace game
