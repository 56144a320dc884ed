#pragma once

#include "platform/core/guard.h"

namespace game {

/// On while there is something to watch, and the player's input stays on: a tap then lets the game run faster
/// (`HurryMediator`). Whoever plays a ceremony holds it:
///
///     ceremony_ = ceremonies().hold();      // a `platform::Switch::Guard`
inline platform::Switch& ceremonies() {
    static platform::Switch running;
    return running;
}

/// On while words stand there to be read. Nobody is hurried through them: a tap leads on to what follows.
inline platform::Switch& wordsToRead() {
    static platform::Switch standing;
    return standing;
}

}  // namespace game
