#pragma once

#include "game/views/lobby/lobby_piece.h"

namespace game {

/// The host of the running event with the time that is left. It also brings the result, when the event is
/// over and the player is not busy.
class EventsButton final : public LobbyPiece {
public:
    explicit EventsButton(LobbyGUI& gui);
    void refresh() override;

private:
    void open();
    void onTick();
    void updateEvent();
};

}  // namespace game
