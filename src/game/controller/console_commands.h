#pragma once

namespace game {

/// The commands of the debug console, for tests and support. Registering them again changes nothing.
void registerConsoleCommands();
/// The bubbles of the running level, line by line; nothing outside a level.
void logLevelGrid();

}  // namespace game
