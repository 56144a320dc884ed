#pragma once

namespace game {

/// A window (also one that still loads), a scene, a comic or a screen switch is over it.
bool isStageCovered();

/// Nothing asks for the player's attention: nothing covers the stage, and no motion has taken his input. What
/// can wait for its moment asks this first.
bool isStageFree();

}  // namespace game
