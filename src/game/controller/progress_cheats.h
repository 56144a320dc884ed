#pragma once

#include <string>

// What testers and the support do to the player's state from the console. Each takes the typed text, and does
// nothing when that is empty.

namespace game::cheats {

void addCoins(const std::string& count);
void addFeathers(const std::string& count);
/// Wins every level before this one, and reloads.
void openLevel(const std::string& number);
/// Wins the moon's levels up to this one, opens the next, and reloads.
void openMoonLevel(const std::string& number);
/// These two take the first letter of a character.
void completeTask(const std::string& letter);
void rerollTask(const std::string& letter);

}  // namespace game::cheats
