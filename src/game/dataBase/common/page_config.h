#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/core/value.h"

namespace game {

/// What only a hosting page knows of this run. On a device all of it is empty.
struct PageConfig {
    /// Of the page's "config" and the variables of its address. One that lacks what the game cannot do
    /// without is an error.
    static PageConfig read(const platform::Value& config, const platform::Value& variables);

    std::string pageTrackerKey;
    std::vector<std::string> testers;
    std::string socialUserId;

    // By which advertisement the player has come
    std::string trafficAdID;
    std::string trafficSmSt1;
    std::string trafficLeadID;
    std::string trafficRef;
    std::string trafficMarketingPix;

    std::string serverInstallData;
    /// This run is the player's first.
    bool serverInstallResult = false;
};

/// The pairs behind the "?" of a page's address and of its referrer's, which win. A value that is a query
/// itself gives its pairs too. A query counts as far as it can be decoded.
platform::Value pageVariables(std::string_view address, std::string_view referrer);

}  // namespace game
