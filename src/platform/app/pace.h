#pragma once

namespace platform {

/// How many steps the running game takes where one is due. Whoever hurries it sets it back.
struct Pace {
    static inline int steps = 1;
};

}  // namespace platform
