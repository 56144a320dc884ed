#pragma once

#include <string_view>

#include "game/views/windows/game_window.h"

namespace game {

/// What blocks the next level of the moon, and a way through each task: to the earth for the level that is
/// missing there; and, at an episode's lock, friends or coins. It closes when nothing is left to do.
class UnlockMoonLevelMediator final : public GameWindow {
public:
    static constexpr std::string_view NAME = "UnlockMoonLevelMediator";

    UnlockMoonLevelMediator();

    /// The order of the earth's level that the first task names; 0 without one.
    int earthLevel() const { return earthLevel_; }
    void search();
    void askFriends();
    void buy();

private:
    void fill() override;
    void refresh();

    int earthLevel_ = 0;
    bool earthDone_ = true;
};

}  // namespace game
