#include "game/views/map/open_map_command.h"

#include "game/dataBase/map/map_proxy.h"
#include "game/views/lobby/lobby_gui.h"
#include "game/views/map/map_screen.h"

namespace game {

using platform::classOf;

OpenMapCommand::OpenMapCommand()
    : ScreenSwitchCommand(classOf<MapMediator>(), classOf<OpenMapVO>(), &LobbyGUI::mapGUIMode) {}

void OpenMapCommand::onSplashRegistered() { view().del<MapMediator>(); }

void OpenMapCommand::openScreen(const platform::Ref<tarvex::Progress>& built) {
    view().reg<MapMediator>(built);
}

void OpenMapCommand::onArrival() { model().get<MapProxy>()->boosterPresented(); }

}  // namespace game
