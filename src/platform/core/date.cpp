#include "platform/core/date.h"

#include <ctime>

namespace platform {

std::string localTimeText(std::int64_t epochMs, const char* pattern) {
    const auto seconds = static_cast<std::time_t>(epochMs / 1000);
    std::tm local{};
    char text[64];
    return localtime_r(&seconds, &local)
               ? std::string(text, std::strftime(text, sizeof text, pattern, &local))
               : "";
}

}  // namespace platform
