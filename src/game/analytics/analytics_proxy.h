#pragma once

#include <optional>

#include "game/analytics/analytics_service_manager.h"
#include "game/analytics/page_trackers.h"
#include "game/analytics/tracking_data.h"
#include "game/dataBase/data_proxy.h"

namespace game {

/// Where every "SendAnalytics" arrives. It hands the event on to all that are there: the analytics service,
/// the attribution service, and the page that hosts the game. It also hears of tutorial steps and tasks.
class AnalyticsProxy final : public DataProxy {
public:
    /// Of the collected payloads.
    static constexpr int PROTOCOL_VERSION = 7;

    void onRegister() override;
    /// Reads the tags of the wares, "InstallDate", "IsInstall" and the service's log switch.
    void updateData(const platform::Value& data);

    ServiceTrackingData service;
    SocialTrackingData social;
    PaymentTrackingData payment;
    /// From the login on, where the device has the service.
    std::optional<AnalyticsServiceManager> iAnalyticsService;

private:
    std::optional<PageViewTracker> pageViews_;
};

}  // namespace game
