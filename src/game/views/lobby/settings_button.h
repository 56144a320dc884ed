#pragma once

#include "game/views/lobby/lobby_piece.h"
#include "game/views/windows/settings/settings_window.h"

namespace game {

/// The gear, over all three screens.
class SettingsButton final : public LobbyPiece {
public:
    explicit SettingsButton(LobbyGUI& gui) : LobbyPiece(gui) {
        show("btnSettings", true);
        onTap("btnSettings", {this, [] { openWindow<SettingsWindowMediator>(); }});
    }
};

}  // namespace game
