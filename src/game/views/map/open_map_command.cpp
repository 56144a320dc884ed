/*
 * Puts a new map in place of the old through the hooks of the screen switch: the old mediator is
 * deleted under the splash, the new one registered with the `built` progress, if need be after a
 * request for friends.
 */
#include "game/views/map/open_map_command.h"

#include "game/controller/friends/leaderboards.h"
#include "game/dataBase/map/map_proxy.h"
#include "game/dataBase/progress/world.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/connection.h"
#include "game/views/lobby/lobby_gui.h"
#include "game/views/map/map_screen.h"
#include "game/views/windows/boosters/new_booster_window.h"

namespace game {

using platform::classOf;

OpenMapCommand::OpenMapCommand()
    : ScreenSwitchCommand(classOf<MapMediator>(), classOf<OpenMapVO>(), &LobbyGUI::mapGUIMode) {}

void OpenMapCommand::onSplashRegistered() { view().del<MapMediator>(); }

void OpenMapCommand::openScreen(const platform::Ref<tarvex::Progress>& built) {
    const platform::Callback<> open{this, [this, built] { view().reg<MapMediator>(built); }};
    const EpisodeData* episode = world().getEpisodeByAlias(world().targetEpisode);
    // Without an episode, with its friends known or out of reach, the map opens at once. Otherwise
    // `open` travels with the request as a progress, and the map waits until that calls it.
    if (!episode || episode->isFriendsDefined() || !canReachFriends()) return open();
    send(GameNotifications::REQUEST_EPISODE_FRIENDS,
         platform::make<RequestEpisodeFriendsVO>(episode->alias(), tarvex::Progress::get(open)));
}

void OpenMapCommand::onArrival() {
    if (!view().has<NewBoosterMediator>()) model().get<MapProxy>()->boosterPresented();
}

}  // namespace game
