#pragma once

#include <cstdint>

#include "platform/core/callback.h"

namespace platform {

/// Calls after a time. They advance with the steps of the game, and stand still in the background.
class Timers {
public:
    using Id = std::uint32_t;  // never 0

    static Id after(double ms, Callback<> f);
    /// Late firings are not made up for.
    static Id every(double ms, Callback<> f);
    /// As `every`, but it goes on in the background, and who hurries the game does not hurry it: clocks hang
    /// on it.
    static Id always(double ms, Callback<> f);
    /// An id that has ended, or 0, is fine.
    static void cancel(Id id);

    /// For the main loop.
    static void advance(double ms, bool inBackground = false);
};

}  // namespace platform
