#pragma once

#include "game/views/lobby/lobby_piece.h"

namespace game {

/// Opens the quests. Its mark tells of a task that is new or done; it also sees to it that no character stays
/// without one.
class QuestsButton final : public LobbyPiece {
public:
    explicit QuestsButton(LobbyGUI& gui);
    void enter() override;
    void refresh() override;

private:
    void updateQuests();
    void open();
};

/// Shows the feathers and opens the repairs of the episode, until all are done. Its mark tells that one
/// waits.
class MetaIconController final : public LobbyPiece {
public:
    explicit MetaIconController(LobbyGUI& gui);
    void refresh() override;

private:
    void open();
};

}  // namespace game
