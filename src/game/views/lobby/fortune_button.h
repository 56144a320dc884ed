#pragma once

#include "game/views/lobby/lobby_piece.h"

namespace game {

/// The little wheel that turns in the bar, once the great one is open to the player.
class FortuneButton final : public LobbyPiece {
public:
    explicit FortuneButton(LobbyGUI& gui);

private:
    void turn();
};

}  // namespace game
