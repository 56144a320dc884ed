#pragma once

#include <memory>

namespace platform {

class AnalyticsService;
class Attribution;
class DeviceServices;
class HostingPage;
class OtherApps;
class RewardedVideos;
class SocialNetwork;
class Store;

/// The outside services of this run. One that is null is not supported on the device, and the feature behind
/// it stays quietly off.
struct Services {
    std::shared_ptr<Store> store;
    std::shared_ptr<RewardedVideos> videos;
    std::shared_ptr<SocialNetwork> social;
    std::shared_ptr<AnalyticsService> analytics;
    std::shared_ptr<Attribution> attribution;
    std::shared_ptr<DeviceServices> device;
    std::shared_ptr<OtherApps> otherApps;
    std::shared_ptr<HostingPage> page;

    static Services& instance() {
        static Services services;
        return services;
    }
};

}  // namespace platform
