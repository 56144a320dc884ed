#pragma once

#include <memory>

namespace platform {

// The outside services. Each class as it stands here is "not supported", as on a desktop: it answers, and
// keeps the feature behind it quietly off. A service that there is derives from it and takes its place.

class Service {
public:
    virtual ~Service() = default;
    virtual void init() {}
};

/// Whether the internet can be reached.
class ConnectionObserver : public Service {
public:
    virtual bool isOnline() const { return false; }
};

/// The device's own notifications.
class DeviceServicesManager : public Service {
public:
    virtual void clearAllNotifications() {}
};

/// The login to the social network.
class FBConnectManager : public Service {};

/// Rewarded videos.
class AdvertisingManager : public Service {
public:
    virtual void onPause() {}
    virtual void onResume() {}
};

/// The store.
class InAppBillingManager : public Service {};

/// Where the player has heard of the game.
class AttributionManager : public Service {};

/// Those of this run.
struct Services {
    std::unique_ptr<ConnectionObserver> connection = std::make_unique<ConnectionObserver>();
    std::unique_ptr<DeviceServicesManager> device = std::make_unique<DeviceServicesManager>();
    std::unique_ptr<FBConnectManager> social = std::make_unique<FBConnectManager>();
    std::unique_ptr<AdvertisingManager> advertising = std::make_unique<AdvertisingManager>();
    std::unique_ptr<InAppBillingManager> billing = std::make_unique<InAppBillingManager>();
    std::unique_ptr<AttributionManager> attribution = std::make_unique<AttributionManager>();

    static Services& instance() {
        static Services services;
        return services;
    }
};

}  // namespace platform
