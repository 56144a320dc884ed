#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/core/value.h"

// The trackers of a web page that hosts the game. Without one they are silent.

namespace game {

/// Counts one view of the game's page when it is made.
class PageViewTracker {
public:
    PageViewTracker(std::string accountKey, std::string_view pageURL);
    const std::string& account() const { return account_; }

private:
    std::string account_;
};

struct FBAnalytics {
    static void sendFacebookAnalitics(std::string_view event, std::optional<double> valueToSum,
                                      const platform::Value& parameters);
};

}  // namespace game
