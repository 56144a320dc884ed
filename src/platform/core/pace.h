#pragma once

#include <cstdint>

namespace platform {

/// How many steps the running game takes where one is due. Whoever hurries it sets it back.
struct Pace {
    static inline int steps = 1;
    /// The game's time as who looks on lives through it, in milliseconds: hurried steps share the time of
    /// one.
    static std::int64_t now();
};

}  // namespace platform
