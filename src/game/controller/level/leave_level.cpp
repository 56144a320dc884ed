/*
 * Takes a level off the screen and leads the player out of it. Resetting keeps the room itself
 * registered; leaving only opens the map or the moon.
 */
#include "game/controller/level/leave_level.h"

#include "game/controller/open_screen_vo.h"
#include "game/dataBase/gameplay/current_level.h"
#include "game/game_notifications.h"
#include "game/mechanics/game_room.h"
#include "game/mechanics/taken_boosters.h"
#include "game/proxies.h"
#include "game/remarketing/remarketing.h"
#include "game/screens.h"

namespace game {

using platform::make;

void ResetGameRoomCommand::execute(const platform::Notification&) {
    if (auto* room = view().get<GameRoomMediator>()) {
        // From now on LevelCompleteCommand treats any end of this attempt as already booked and
        // merely returns its handle.
        model().get<CurrentLevelProxy>()->completeEnable = false;
        control().del<AfterTutorialOrPopUpCommand>();
        screens::closeLevel();
        room->resetRoom();
    }
    complete();
}

void leaveLevel() {
    const std::string lost(RemarketingProxy::EVENT_FAIL);  // the moment for a banner
    // The choice depends on the current level, so call this before another one is prepared.
    if (proxy<CurrentLevelProxy>().isMoonLevel()) {
        send(GameNotifications::OPEN_MOON, make<OpenMoonVO>(nullptr, WindowRequests{}, lost));
    } else {
        send(GameNotifications::OPEN_MAP, make<OpenMapVO>(nullptr, WindowRequests{}, lost));
    }
}

}  // namespace game
