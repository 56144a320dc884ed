/*
 * Plays the device for a desktop. Notifications are not shown but noted by id under one kept key,
 * while web pages and addressed letters go out through Device. Another game, or a letter without
 * an address, leads to a sheet instead.
 */
#include "platform/services/practice/practice_device.h"

#include "platform/app/device.h"
#include "platform/core/clock.h"

namespace platform {

DeviceDetails PracticeDevice::details() const {
    return {.deviceName = "desktop",
            .deviceModel = Device::machine(),
            .deviceManufacturer = "unknown",
            .deviceOS = Device::system()};
}

void PracticeDevice::schedule(const LocalNotification& notification) {
    Value planned = kept()["notifications"];
    // Keyed by id, so a second notification with the same id replaces the first. The delay becomes
    // a time in epoch seconds: 60 at 1,700,000,000,000 ms gives 1,700,000,060.
    planned.set(std::to_string(notification.id),
                Value::object({{"at", Clock::epochMs() / 1000 + notification.seconds},
                               {"title", notification.title},
                               {"message", notification.message},
                               {"action", notification.actionLabel}}));
    keep("notifications", planned);
}

void PracticeDevice::cancelAllNotifications() {
    // Writes nothing when no notification was ever planned.
    if (kept().has("notifications")) keep("notifications", Value::object());
}

void PracticeApps::startApp(std::string_view, Callback<const std::string&>) {
    sheets_->show({PracticeSheet::Kind::otherGame}, {});
}

bool PracticeApps::openPage(const std::string& url) { return Device::open(url); }

bool PracticeApps::writeMail(std::string_view address, std::string_view body) {
    if (!address.empty()) return Device::writeMail(address, body);
    sheets_->show({PracticeSheet::Kind::letter}, {});
    // A sheet counts as opened.
    return true;
}

}  // namespace platform
