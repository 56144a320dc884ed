#pragma once

#include <string_view>

#include "game/mechanics/game.h"

namespace game {

/// Plays the sounds of a level that must not overlap themselves.
class AudioProcess final : public tarvex::Process {
public:
    /// Once, unless it is already heard in that group.
    void play(std::string_view soundName, std::string_view group);
};

}  // namespace game
