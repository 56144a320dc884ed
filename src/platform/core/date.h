#pragma once

#include <cstdint>
#include <string>

namespace platform {

/// A moment, in milliseconds since 1970, by the player's clock and in the pattern of `strftime`.
std::string localTimeText(std::int64_t epochMs, const char* pattern);
/// The same in UTC.
std::string utcTimeText(std::int64_t epochMs, const char* pattern);
/// The number of its day by the player's calendar.
std::int64_t localDay(std::int64_t epochMs);

/// A length of time, split up as it is written.
struct TimeParts {
    explicit TimeParts(std::int64_t wholeSeconds);
    /// For a dial without days, whose hours have no bound.
    std::int64_t allHours() const { return days * 24 + hours; }

    std::int64_t days, hours, minutes, seconds;
};

/// With noughts in front, up to so many figures.
std::string figures(std::int64_t number, std::size_t least = 2);

}  // namespace platform
