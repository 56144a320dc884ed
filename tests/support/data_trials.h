#pragma once

#include <cstdint>
#include <span>

// Saved states and answers that a fuzzer has spoilt. A trial throws when a count is below 0, or when no level
// can be reached any more. Error lines are allowed: they are how the game refuses.

/// Random bytes would hardly ever be a state or an answer, so those that begin with a control character are
/// read as edits of sound ones ("put 1e300 in the place of the 17th value"), and the whole game plays on the
/// outcome. All others are the file or the login's answer itself, and are only read.
inline bool areEdits(std::span<const std::uint8_t> bytes) { return !bytes.empty() && bytes[0] < ' '; }

/// The state of a player who has seen much. It begins after the first byte; an odd one connects him.
void trySavedState(std::span<const std::uint8_t> bytes);
/// The practice server's answers, while he uses everything that asks it.
void tryServerAnswers(std::span<const std::uint8_t> bytes);
