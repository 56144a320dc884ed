#pragma once

#include "platform/core/callback.h"

namespace game {

/// Loads the profile and the friends, at most once for each start of the game: from the hosting page, or else
/// from the device's network when the player is connected and online. Calls back in any case; at once when
/// there is nothing to load.
void startSocialNetwork(const platform::Callback<>& onReady);

}  // namespace game
