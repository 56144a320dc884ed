#pragma once

namespace game {

/// Nothing asks for the player's attention: no window (not even one that still loads), scene, comic or
/// screen switch, and no motion that has taken his input. What can wait for its moment asks this first.
bool isStageFree();

}  // namespace game
