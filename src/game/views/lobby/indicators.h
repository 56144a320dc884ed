#pragma once

#include <optional>

#include "game/views/lobby/lobby_piece.h"

// What the player has, along the top of the lobby.

namespace game {

/// The coins; a tap opens the bank.
class CoinsIndicator final : public LobbyPiece {
public:
    explicit CoinsIndicator(LobbyGUI& gui);
    void refresh() override;

private:
    std::optional<int> shown_;
};

/// The lives, or on the moon the balloons, and the time until the next one; a tap offers more.
class LivesIndicator final : public LobbyPiece {
public:
    explicit LivesIndicator(LobbyGUI& gui);
    void enter() override;
    void refresh() override;

private:
    std::optional<int> shown_;
    // The banner for having run out is asked for once of each kind.
    bool showBanner_ = true;
    bool showMoonBanner_ = true;
};

}  // namespace game
