#pragma once

#include <functional>

#include "platform/core/callback.h"

namespace tarvex {
class Text2D;
}

namespace game {

/// Keeps a text at the `dialText` of what `secondsLeft` says, for as long as it is on the stage, in the
/// place of what it counted before. The time is the proxy's: the text only shows it. `onZero` is called once,
/// in a later step.
void showCountdown(tarvex::Text2D& text, std::function<double()> secondsLeft,
                   platform::Callback<> onZero = {});

}  // namespace game
