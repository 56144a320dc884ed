#pragma once

#include <string_view>

namespace tarvex {
class Composition2D;
}

// The switches for music and sounds: "btnMusicOn", "btnMusicOff", "btnSoundOn" and "btnSoundOff" of a clip.
// Each shows how things are, and is named after what it does.

namespace game {

/// One of each pair.
void showSoundSwitches(tarvex::Composition2D& holder);

bool isSoundSwitch(std::string_view button);
void flipSoundSwitch(tarvex::Composition2D& holder, std::string_view button);

}  // namespace game
