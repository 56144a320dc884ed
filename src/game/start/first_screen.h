#pragma once

#include "tarvex/framework/common/progress.h"

namespace game {

/// After the login: opens the screen on which the player goes on (the first level for a new one, else the
/// map), and queues the windows that greet him. `shown` ends when that screen takes touches.
void openFirstScreen(const platform::Ref<tarvex::Progress>& shown);

}  // namespace game
