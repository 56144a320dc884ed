/*
 * Turns milliseconds into date text through localtime_r or gmtime_r and strftime, and splits
 * lengths of time by plain division.
 */
#include "platform/core/date.h"

#include <ctime>

namespace platform {

namespace {

std::string timeText(std::int64_t epochMs, const char* pattern,
                     std::tm* (*split)(const std::time_t*, std::tm*)) {
    const auto seconds = static_cast<std::time_t>(epochMs / 1000);
    std::tm parts{};
    char text[64];
    // strftime gives 0 when the text and its end do not fit in 64 bytes; the result is then empty,
    // as it is when the split fails.
    return split(&seconds, &parts) ? std::string(text, std::strftime(text, sizeof text, pattern, &parts))
                                   : "";
}

}  // namespace

std::string localTimeText(std::int64_t epochMs, const char* pattern) {
    return timeText(epochMs, pattern, localtime_r);
}

std::string utcTimeText(std::int64_t epochMs, const char* pattern) {
    return timeText(epochMs, pattern, gmtime_r);
}

std::int64_t localDay(std::int64_t epochMs) {
    const auto seconds = static_cast<std::time_t>(epochMs / 1000);
    std::tm local{};
    localtime_r(&seconds, &local);
    // Adding the offset first makes the division cut at local midnight: 23:30 UTC, seen two hours
    // east, counts to the next day.
    return TimeParts(seconds + local.tm_gmtoff).days;
}

// 90061 seconds give 1 day, 1 hour, 1 minute and 1 second.
TimeParts::TimeParts(std::int64_t wholeSeconds)
    : days(wholeSeconds / 86'400),
      hours(wholeSeconds / 3600 % 24),
      minutes(wholeSeconds / 60 % 60),
      seconds(wholeSeconds % 60) {}

std::string figures(std::int64_t number, std::size_t least) {
    std::string text = std::to_string(number);
    return text.size() < least ? text.insert(0, least - text.size(), '0') : text;
}

}  // namespace platform
