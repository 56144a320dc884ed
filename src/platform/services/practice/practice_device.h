#pragma once

#include "platform/services/device_services.h"
#include "platform/services/other_apps.h"
#include "platform/services/practice/sheets.h"
#include "platform/services/practice/stand_in.h"

namespace platform {

/// A desktop as a device: always on Wi-Fi, and its planned notifications only stand in its file.
class PracticeDevice final : public DeviceServices, private StandIn {
public:
    PracticeDevice() : StandIn("device") {}

    std::string uniqueId() override { return keptId(); }
    DeviceDetails details() const override;
    bool isOnWiFi() const override { return true; }
    void schedule(const LocalNotification& notification) override;
    void cancelAllNotifications() override;
};

/// The desktop's browser and mail program.
class PracticeApps final : public OtherApps {
public:
    explicit PracticeApps(Ref<PracticeSheets> sheets) : sheets_(std::move(sheets)) {}

    /// There is no other game, and a sheet says so.
    void startApp(std::string_view applicationId, Callback<const std::string&> onError) override;
    bool openPage(const std::string& url) override;
    /// A letter without an address goes to the garden, by way of a sheet.
    bool writeMail(std::string_view address, std::string_view body) override;

private:
    Ref<PracticeSheets> sheets_;
};

}  // namespace platform
