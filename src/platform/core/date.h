#pragma once

#include <cstdint>
#include <string>

namespace platform {

/// A moment, in milliseconds since 1970, by the player's clock and in the pattern of `strftime`.
std::string localTimeText(std::int64_t epochMs, const char* pattern);
/// The same in UTC.
std::string utcTimeText(std::int64_t epochMs, const char* pattern);

}  // namespace platform
