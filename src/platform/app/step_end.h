#pragma once

#include "platform/core/callback.h"

namespace platform {

/// For what must be done before the player sees what a step has changed.
class StepEnd {
public:
    /// Once, when the step in hand is over, or else the next.
    static void call(Callback<> f);

    /// For the main loop.
    static void reach();
};

}  // namespace platform
