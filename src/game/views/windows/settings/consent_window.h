#pragma once

#include "game/views/windows/game_window.h"

namespace game {

/// Asks the player to accept the terms, at every start until he has. There is no other way out of it.
class InfoWindowMediator final : public GameWindow {
public:
    static constexpr std::string_view NAME = "InfoWindowMediator";
    InfoWindowMediator();
};

/// What the links "url1" and "url2" of a window do: the terms and the privacy policy open in the browser.
/// Without a network a window says that there is none.
void followLegalLink(std::string_view link);

}  // namespace game
