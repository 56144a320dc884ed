#pragma once

namespace tarvex {

/// Two switches that any part may read and set.
struct Debug {
    /// Diagnostic warnings, debug displays, and errors that reach the player's screen.
    static inline bool ENABLE = false;
    /// Rewarded videos.
    static inline bool ADV = true;
};

}  // namespace tarvex
