/*
 * Looks once a second for an opened gate that still has to be celebrated, and opens its window
 * unless the moon is shown or the stage is taken; then the next second tries again.
 */
#include "game/views/lobby/gate_feast.h"

#include "game/dataBase/gates/episodes.h"
#include "game/views/mediators.h"
#include "game/views/tutorial/free_stage.h"
#include "game/views/windows/gates/puzzle_window.h"
#include "tarvex/framework/base_notifications.h"

namespace game {

GateFeast::GateFeast(LobbyGUI& gui) : LobbyPiece(gui) {
    listen(tarvex::BaseNotifications::TICKER_STEP_SECOND, {this, &GateFeast::look});
}

void GateFeast::look() {
    const EpisodesProxy& gate = proxy<EpisodesProxy>();
    if (gate.isToBeCelebrated() && !isOver(LobbyMode::moon) && isStageFree())
        openWindow<Puzzle3Mediator>(gate.lockedEpisodeAlias());
}

}  // namespace game
