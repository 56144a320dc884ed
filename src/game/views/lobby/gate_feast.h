#pragma once

#include "game/views/lobby/lobby_piece.h"

namespace game {

/// A gate that has opened while nobody was looking is celebrated on the next map, or on the planet, as soon
/// as nothing else asks for the player.
class GateFeast final : public LobbyPiece {
public:
    explicit GateFeast(LobbyGUI& gui);

private:
    void look();
};

}  // namespace game
