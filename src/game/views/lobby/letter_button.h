#pragma once

#include "game/views/lobby/lobby_piece.h"

namespace game {

/// Shows while messages wait, with their number, and leads to them.
class LetterButton final : public LobbyPiece {
public:
    explicit LetterButton(LobbyGUI& gui);
    void refresh() override;
};

}  // namespace game
