#pragma once

#include <string>

#include "support/player.h"

struct Manner;

// What the test player does in levels.
//
//     Player player({.level = 5});
//     startLevel(player, "level_5");
//     winLevel(player);
//     player.tap("btnContinue");

/// Opens the window of a level or a moon level, wherever he is, unless one is open; taps Play, and waits
/// until he may shoot.
void startLevel(Player& player, const std::string& alias);
/// Taps the goal and any offer away, and waits until he may shoot.
void waitForFirstShot(Player& player);

/// All that the running level asks for is done: the feast begins.
void reachGoal();
/// Ends the running level at once, and waits for the window of the result.
void winLevel(Player& player, int stars = 3);
void loseLevel(Player& player);
void throwShotsAway(Player& player, int kept = 0);
/// One ball, to the left, where many may pile up without hiding the raven.
void shoot(Player& player);
/// Shoots when only one ball more than these is left: the raven may have a word about it.
void provokeRaven(Player& player, int shotsLeft = 5);
/// Throws them all away, and waits for the window that offers more.
void runOutOfShots(Player& player);

/// With real shots, and with more for nothing when he runs out; waits for the window of the result.
/// Throws when a hundred more have not helped.
void playToWin(Player& player);
void playToWin(Player& player, const Manner& manner);

/// Counts how often a notification is told, while it lives.
struct Told : platform::Object {
    explicit Told(std::string_view name) {
        platform::Facade::instance().addListener(name, {this, [this] { ++times; }});
    }
    int times = 0;
};
