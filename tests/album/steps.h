#pragma once

#include "album/page.h"
#include "game/views/windows/game_window.h"

// What the ways to the pages are made of, besides taps, and the saved states that several chapters share.

namespace album {

/// Whether the window or screen of this class is to be seen.
bool isUp(Player& player, std::string_view screen);

Step until(std::string screen);
Step after(double seconds);
/// For a window that only a server, or a long way, would bring.
template <class Window, class... Args>
Step open(Args... args) {
    return [=](Player&) { game::openWindow<Window>(args...); };
}
/// A piece of the client state, as if a server had sent it.
Step told(std::string json);

Step toMap(int episode);
Step toMoon();
/// Moves the map to a thing on it.
Step lookAt(std::string thing);
Step startWindow(std::string level);
/// Until he may shoot.
Step play(std::string level);
Step win(int stars = 3);

/// He has done every step of the tutorial but these.
Saved lacking(int level, std::vector<std::string> steps);
/// For an hour from the start.
void endlessLives(game::LocalState& state);
/// With the birds, and thanked for it long ago.
Saved connected(int level);
/// The same, before a shut gate: only there a friend's help is of use.
Saved connectedAtGate();

}  // namespace album
