#pragma once

#include <set>
#include <string>
#include <vector>

#include "support/player.h"

/// Finds his way through the game without knowing its windows: he closes what is in the way, touches what a
/// tutorial leaves him, and heads for the next level.
class Wanderer {
public:
    explicit Wanderer(Player& player) : player_(player) {}

    /// By touches alone, from wherever he is, until he may shoot: in the open level of the earth, unless a
    /// level runs already or is offered on the way. He waits for lives and for the gate.
    void findALevel();
    /// Where a finger would meet each of the buttons on the screen.
    std::vector<platform::Point> buttons() const;
    bool mayShoot() const;

    /// The names of the windows that he has come across.
    std::set<std::string> met;

private:
    void takeAStep();
    bool tapFirstOf(std::initializer_list<std::string> names);
    void tapAnything();
    void crossTheMap();

    Player& player_;
    int steps_ = 0;
};
