#pragma once

#include <string>

namespace tarvex {

/// A file of the game is missing or damaged, and the player would wait in vain: a message of the desktop says
/// so.
void tellOfMissingPart(const std::string& part);

}  // namespace tarvex
