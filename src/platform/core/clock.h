#pragma once

#include <cstdint>

namespace platform {

/// The game's time. It advances with the steps of the main loop, so that the same steps give the same frames.
class Clock {
public:
    static constexpr double stepMs = 1000.0 / 60.0;

    /// Milliseconds of game time since the start.
    static std::int64_t now();
    static void advance(double ms);

    /// The machine's own monotonic time, for measuring work and for limits on it. Never for rules of the
    /// game.
    static double realMs();

    /// The date, in milliseconds since 1970.
    static std::int64_t epochMs();
    /// Tests set the date; it then advances with the game, by the time that a player lives through.
    static void setEpochMs(std::int64_t ms);
};

/// The game's only source of chance.
class Random {
public:
    static void seed(std::uint64_t seed);
    /// In [0, 1).
    static double unit();
    static double between(double low, double high) { return low + (high - low) * unit(); }
    /// A whole number in [0, count); 0 when count is not positive.
    static int below(int count);

    struct State {
        std::uint64_t words[2];
    };
    static State state();
    static void restore(const State& state);
};

}  // namespace platform
