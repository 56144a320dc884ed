#pragma once

#include <string>

#include "tarvex/framework/common/progress.h"

namespace game {

/// The shortest way to play while there is no map: the first level opens at once, and each finished level is
/// followed by the next.
class DirectPlay {
public:
    /// Whether the game was started with a level of its own.
    static bool wanted();
    /// Opens the first level; the handle ends when it is on the screen.
    static void open(const platform::Ref<tarvex::Progress>& shown);
    /// By its number, or the file that holds it.
    static void openLevel(const std::string& level, const platform::Ref<tarvex::Progress>& shown);
};

}  // namespace game
