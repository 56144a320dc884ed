#include "platform/core/date.h"

#include <ctime>

namespace platform {

namespace {

std::string timeText(std::int64_t epochMs, const char* pattern,
                     std::tm* (*split)(const std::time_t*, std::tm*)) {
    const auto seconds = static_cast<std::time_t>(epochMs / 1000);
    std::tm parts{};
    char text[64];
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

}  // namespace platform
