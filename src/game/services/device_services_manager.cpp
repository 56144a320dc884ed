/*
 * Passes the game's wishes on to the platform's device services, which are looked up anew at every
 * call, and settles the answer where there are none: no details, a made-up identifier, leave to
 * upload, and silence for notifications.
 */
#include "game/services/device_services_manager.h"

#include "platform/core/clock.h"
#include "platform/services/services.h"

namespace game {

namespace {
platform::DeviceServices* device() { return platform::Services::instance().device.get(); }
}  // namespace

bool DeviceServicesManager::isSupported() { return device() != nullptr; }

std::string DeviceServicesManager::getUniqueID() {
    if (device()) return device()->uniqueId();
    constexpr double range = 100'000'000;
    // The sum of two draws, so a number from 0 up to 200,000,000. It is not kept here; a caller
    // who needs the same one again has to store it.
    return platform::numberText(platform::Random::between(0, range) + platform::Random::between(0, range));
}

std::optional<platform::DeviceDetails> DeviceServicesManager::getDeviceDetails() {
    if (!device()) return std::nullopt;
    return device()->details();
}

bool DeviceServicesManager::mayUpload() { return !device() || device()->isOnWiFi(); }

void DeviceServicesManager::clearAllNotifications() {
    if (device()) device()->cancelAllNotifications();
}

void DeviceServicesManager::createNotification(int id, int timeInFuture, std::string title,
                                               std::string message) {
    if (device()) device()->schedule({id, timeInFuture, std::move(title), std::move(message), "Cool!"});
}

}  // namespace game
