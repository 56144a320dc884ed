#pragma once

#include "platform/core/callback.h"

namespace game {

/// A window (also one that still loads), a scene, a comic or a screen switch is over it.
bool isStageCovered();

/// Nothing asks for the player's attention: nothing covers the stage, no motion has taken his input, and no
/// ceremony is on. What can wait for its moment asks this first.
bool isStageFree();
/// Then. It asks a moment later, because the end of one such thing is often the beginning of the next.
/// Those who begin to wait in the same step go in that order; of others, any may be the first.
void whenStageRests(const platform::Callback<>& then);

}  // namespace game
