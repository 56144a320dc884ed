#pragma once

#include <string>

// What testers and the support do to the player's state from the console. What takes the typed text does
// nothing when that is empty.

namespace game::cheats {

void addCoins(const std::string& count);
void addFeathers(const std::string& count);
/// Wins every level before this one, and reloads.
void openLevel(const std::string& number);
/// Wins the moon's levels up to this one, opens the next, and reloads.
void openMoonLevel(const std::string& number);
void addEventPoints(const std::string& count);
/// Writes the state to the log, clears the options and the saved file, and reloads. The game goes on with
/// the state that it holds, and saves it anew.
void clearProgress();
/// These two take the first letter of a character.
void completeTask(const std::string& letter);
void rerollTask(const std::string& letter);

}  // namespace game::cheats
