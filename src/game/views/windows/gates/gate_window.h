#pragma once

#include "game/views/windows/gates/puzzle_window.h"

namespace game {

/// The shut gate: its countdown, and the ways to shorten the wait that it has. Once the gate is open, by
/// whatever means, it hands over to the window of the completed episode.
class Puzzle2Mediator final : public PuzzleWindow {
public:
    static constexpr std::string_view NAME = "Puzzle2Mediator";
    Puzzle2Mediator();

    void refresh() override;
    void askFriends();
    void buy();
    void watchVideo();

private:
    void fill() override;
    void follow();
    void offerWays(bool asks, bool sells);
};

}  // namespace game
