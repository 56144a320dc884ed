#pragma once

#include "game/dataBase/common/user_control.h"
#include "game/views/lobby/lobby_piece.h"

namespace game {

/// Decides when the steps of the tutorial that belong to the map, the planet and their windows are offered,
/// and the comics. The overlay shows them (views/tutorial/).
class LobbyLessons final : public LobbyPiece {
public:
    explicit LobbyLessons(LobbyGUI& gui);
    void enter() override { lookAround(); }

private:
    /// A screen has come, or a repair on it has played to its end.
    void lookAround();
    void checkTutorial();
    std::string_view dueOnPlanet() const;
    void checkMap();
    std::string_view dueInside(const platform::Notification& window) const;
    void onMediatorRegistered(const platform::Notification& notification);
    void onWindowShowed(const platform::Notification& notification);
    void onWindowClosed(const platform::Notification& notification);
    void onScreenClosed(const platform::Notification& notification);
    void offerComics() const;

    InputLock input_;
    bool repairsAnnounced_ = false;
    /// The first repair is made, and the map has finished showing it.
    bool repairSeen_ = false;
    /// He has left the windows of the first gate, behind whose level the moon opens.
    bool gateSeen_ = false;
};

}  // namespace game
