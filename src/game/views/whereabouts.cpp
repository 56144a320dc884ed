#include "game/dataBase/gameplay/current_level.h"
#include "game/screens.h"
#include "game/views/world/world_screen.h"

namespace game {

/// Between two screens the player is still where his last level was.
bool screens::isOnMoon() {
    const auto& facade = platform::Facade::instance();
    bool anyScreen = false;  // the lobby's interface is one, too, and stays over all of them
    for (const auto& mediator : facade.view.all()) {
        const auto* screen = dynamic_cast<const WorldScreen*>(mediator.get());
        if (screen && screen->isMoon()) return true;
        anyScreen = anyScreen || screen;
    }
    if (anyScreen) return false;
    const auto* level = facade.model.get<CurrentLevelProxy>();
    return level && level->isMoonLevel();
}

}  // namespace game
