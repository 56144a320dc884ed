#pragma once

#include <cstdint>
#include <span>

// The whole game on data that a fuzzer has spoilt. Each trial plays a little, and throws when a count is
// below 0, or when no level can be reached any more. Error lines are allowed: they are how the game refuses.
//
// Random bytes would hardly ever be a saved state or an answer, so the bytes are read as edits of sound ones:
// "put 1e300 in the place of the 17th value".

/// The state of a player who has seen much. The first byte says whether he is connected, or that the rest is
/// the file itself.
void trySavedState(std::span<const std::uint8_t> bytes);
/// The practice server's answers, while he uses everything that asks it.
void tryServerAnswers(std::span<const std::uint8_t> bytes);
