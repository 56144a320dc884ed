/*
 * Forwards page views and app events to functions of the hosting page by name, and does nothing
 * where there is no page.
 */
#include "game/analytics/page_trackers.h"

#include "platform/services/hosting_page.h"
#include "platform/services/services.h"

namespace game {

using platform::Services;
using platform::Value;

PageViewTracker::PageViewTracker(std::string accountKey, std::string_view pageURL)
    : account_(std::move(accountKey)) {
    if (const auto page = Services::instance().page) page->call("trackPageview", {account_, pageURL});
}

void FBAnalytics::sendFacebookAnalitics(std::string_view event, std::optional<double> valueToSum,
                                        const Value& parameters) {
    // A missing sum is passed as null, so that the parameters remain the third argument.
    if (const auto page = Services::instance().page)
        page->call("FB.AppEvents.logEvent", {event, valueToSum ? Value(*valueToSum) : nullptr, parameters});
}

}  // namespace game
