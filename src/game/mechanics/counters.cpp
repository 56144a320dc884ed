/*
 * Keeps the room's numbers: a count tells its listeners of each new value, and the proxy derives
 * stars from the score and resets everything together.
 */
#include "game/mechanics/counters.h"

namespace game {

void Count::set(int value) {
    // Only the first value after a refresh is kept as the start: setting 30 and then 29 leaves
    // first_ at 30.
    if (std::exchange(fresh_, false)) first_ = value;
    current_ = value;
    listeners_.dispatch(*this);
}

void Count::refresh() {
    first_ = current_ = -1;
    fresh_ = true;
}

int GameRoomProxy::stars() const {
    int stars = 0;
    for (const int points : {bronzeScoreGoal, silverScoreGoal, goldScoreGoal}) {
        // Goals are 0 after a refresh, so without the first test a score of 0 would earn three
        // stars.
        if (score_->current() > 0 && score_->current() >= points) ++stars;
    }
    return stars;
}

void GameRoomProxy::addConfig(std::shared_ptr<platform::Value> config) {
    config_ = std::move(config);
    config_->edit(SPEC_VALUES) = platform::Value::object();
}

void GameRoomProxy::writeToConfig(std::string_view name, const platform::Value& value) const {
    if (config_) config_->edit(SPEC_VALUES).edit(name) = value;
}

void GameRoomProxy::refresh() {
    for (const auto& count : {ballsInCannon_, ballsOnTopLine_, hostagesCount_, score_, goalProgress_})
        count->refresh();
    bulletBooster.clear();
    mode = NO_MODE;
    bronzeScoreGoal = silverScoreGoal = goldScoreGoal = shots = goal = 0;
}

}  // namespace game
