#pragma once

#include <string>

#include "tarvex/framework/common/progress.h"

// The ways into a level that pass no window. Each handle ends when the level is on the screen.

namespace game {

/// A new player begins at once.
void startFirstLevel(const platform::Ref<tarvex::Progress>& shown);

/// Plays a design in test mode. False when it is no level; then the screen stays as it is.
bool startTestLevel(std::string_view alias, const platform::Value& design);

/// What "--level" has asked for: a number, an alias or a file. Empty once it has been started.
std::string authorsLevel();
/// Starts it in test mode. One that cannot be read leads to the map, with a line in the log.
void startAuthorsLevel(const platform::Ref<tarvex::Progress>& shown);

}  // namespace game
