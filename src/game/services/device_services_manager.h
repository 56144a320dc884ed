#pragma once

#include <optional>
#include <string>

#include "platform/services/device_services.h"

namespace game {

/// The game's way to the device's own services. Where it has none, nothing happens.
class DeviceServicesManager {
public:
    static bool isSupported();
    /// Without device services a random number, another one at every call.
    static std::string getUniqueID();
    static std::optional<platform::DeviceDetails> getDeviceDetails();
    /// False only where the device says that it is on another network than Wi-Fi.
    static bool mayUpload();

    static void clearAllNotifications();
    static void createNotification(int id, int timeInFuture, std::string title, std::string message);
};

}  // namespace game
