#pragma once

#include "game/mechanics/game_room.h"

namespace game {

/// Decides how a level ends, on behalf of the game room. It hears the goals of the four modes and the end of
/// the ammunition, plays the feast or offers to go on, and sends "LevelComplete" once.
class LevelEnd final : public platform::Object {
public:
    explicit LevelEnd(GameRoomMediator& room) : room_(&room) {}

    // The room calls these for every level.
    void start();         // before the building: the level is being played
    void listen();        // before the building: to the goals
    void listenToOver();  // after it: to the end of the ammunition
    void resumed();       // the room goes on after a pause
    void reset();         // drops every wait

private:
    platform::Weak<GameRoomMediator> room_;
};

}  // namespace game
