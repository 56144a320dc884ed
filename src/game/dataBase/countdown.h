#pragma once

#include <cstdint>
#include <string>

namespace game {

/// Seconds that run out, counted on "TickerStepSecond". A tick takes one, so that a dial runs evenly; after
/// ticks were missed (the machine slept) it takes all that have passed by the clock.
class Countdown {
public:
    int seconds() const { return seconds_; }
    bool running() const { return seconds_ > 0; }

    void set(int seconds);
    /// Counts from now on: the time since it was set is not to be taken.
    void resume() { set(seconds_); }
    void tick();

private:
    int seconds_ = 0;
    std::int64_t countedUntilMs_ = 0;
};

/// The date in whole seconds since 1970, as servers count it.
std::int64_t epochSeconds();

/// "03:59:12". The hours have no bound, and a time that is over reads as none.
std::string dialText(int seconds);

}  // namespace game
