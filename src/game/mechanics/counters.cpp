#include "game/mechanics/counters.h"

namespace game {

void Count::set(int value) {
    if (std::exchange(fresh_, false)) first_ = value;
    current_ = value;
    listeners_.dispatch(*this);
}

void Count::refresh() {
    first_ = current_ = -1;
    fresh_ = true;
}

void GameRoomProxy::refresh() {
    for (const auto& count : {ballsInCannon_, ballsOnTopLine_, hostagesCount_, score_, goalProgress_})
        count->refresh();
    bulletBooster.clear();
    mode = NO_MODE;
    bronzeScoreGoal = silverScoreGoal = goldScoreGoal = shots = goal = 0;
}

}  // namespace game
