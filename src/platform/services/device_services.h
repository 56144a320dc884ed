#pragma once

#include <string>

#include "platform/core/value.h"

namespace platform {

struct DeviceDetails {
    std::string deviceName;
    std::string deviceModel;
    std::string deviceManufacturer;
    std::string deviceOS;

    Value toValue() const {
        return Value::object({{"deviceName", deviceName},
                              {"deviceModel", deviceModel},
                              {"deviceManufacturer", deviceManufacturer},
                              {"deviceOS", deviceOS}});
    }
};

struct LocalNotification {
    int id = 0;
    int seconds = 0;  // from now
    std::string title;
    std::string message;
    std::string actionLabel;
};

/// What only the device itself can do or tell.
class DeviceServices {
public:
    virtual ~DeviceServices() = default;

    virtual std::string uniqueId() = 0;
    virtual DeviceDetails details() const = 0;
    virtual bool isOnWiFi() const = 0;

    /// Takes the place of one with the same id.
    virtual void schedule(const LocalNotification& notification) = 0;
    virtual void cancelAllNotifications() = 0;
};

}  // namespace platform
