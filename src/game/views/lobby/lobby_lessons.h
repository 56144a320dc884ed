#pragma once

#include "game/views/lobby/lobby_piece.h"

namespace game {

/// Decides when the steps of the tutorial that belong to the map, the planet and their windows are offered,
/// and the comics. The overlay shows them (views/tutorial/).
class LobbyLessons final : public LobbyPiece {
public:
    explicit LobbyLessons(LobbyGUI& gui);
    void enter() override { checkTutorial(false); }

private:
    /// `checkOpenMoon`: the player has just left the first gate, behind whose level the moon opens.
    void checkTutorial(bool checkOpenMoon);
    std::string_view dueOnPlanet(bool checkOpenMoon) const;
    void checkMap();
    void onWindowShowed(const platform::Notification& notification);
    void onWindowClosed(const platform::Notification& notification);
    void onScreenClosed(const platform::Notification& notification);
    void offerComics() const;

    bool repairsAnnounced_ = false;
};

}  // namespace game
