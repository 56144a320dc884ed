#pragma once

#include "game/views/windows/game_window.h"

namespace game {

/// Tells of the repairs, and takes the player to the map where the tutorial shows the first.
class MetaGameNewsMediator final : public GameWindow {
public:
    static constexpr std::string_view NAME = "MetaGameNewsMediator";
    MetaGameNewsMediator();
};

}  // namespace game
