#pragma once

#include "platform/core/value.h"

// What is written down when the current level ends.

namespace platform {
struct Class;
}

namespace game {

/// The request that books its end.
const platform::Class& resultRequest(bool won);
/// What that request says of a win.
void addWin(platform::Value& body, int score, int oldStars);

/// Has the running level written down as won with so many points, until its true end is booked.
void assumeWin(int score);

}  // namespace game
