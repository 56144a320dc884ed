#pragma once

namespace game {

/// The commands of the debug console, for tests and support. Registering them again changes nothing.
void registerConsoleCommands();

}  // namespace game
