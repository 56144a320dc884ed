#pragma once

#include <chrono>

#include "support/data_trials.h"

/// A whole game takes as long as many thousand readings, and would leave them no turn: it gets half of the
/// time. Answers what libFuzzer wants to hear: -1 for bytes that were not tried.
inline int tryInTurn(void (*trial)(std::span<const std::uint8_t>), std::span<const std::uint8_t> bytes) {
    using Clock = std::chrono::steady_clock;
    static Clock::time_point nextGame;
    if (!areEdits(bytes)) return trial(bytes), 0;

    const Clock::time_point start = Clock::now();
    if (start < nextGame) return -1;
    trial(bytes);
    nextGame = Clock::now() + (Clock::now() - start);
    return 0;
}
