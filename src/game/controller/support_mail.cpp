/*
 * Writes the letter to the support from the saved state and the device's details, opens it in a
 * mail program, then packs the logs and sends them. The logs go out even when no letter could be
 * opened.
 */
#include "game/controller/support_mail.h"

#include "game/dataBase/texts/localized.h"
#include "game/filelog/file_logs.h"
#include "game/filelog/log_folder.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/proxies.h"
#include "game/services/device_services_manager.h"
#include "platform/core/clock.h"
#include "platform/services/other_apps.h"
#include "platform/services/services.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/framework/data/texts/localization_proxy.h"
#include "tarvex/utils/log.h"

namespace game {

namespace {

/// By this the support finds the archive that belongs to the letter.
std::string stamp(const LocalState& state) {
    // Identifiers that are empty leave no slash behind: with device "d1" and no second id the text
    // is the time followed by "/d1"; with "f2" as well it ends in "/d1/f2".
    std::string text = logTimeStamp();
    for (const std::string& id : {state.deviceId, state.fbId}) {
        if (!id.empty()) text += '/' + id;
    }
    return text;
}

std::string letter(const tarvex::AppProxy& app) {
    const LocalState& state = OfflineProxy::get();
    // Read once, so that both timestamp rows show the same milliseconds.
    const std::string now = std::to_string(platform::Clock::epochMs());

    std::string text = localized("support_message") + '\n' + stamp(state);
    const auto add = [&](std::string_view what, const std::string& value) {
        // An empty value is written as "null", so its row stays in the letter.
        text.append("\n").append(what).append(": ").append(value.empty() ? "null" : value);
    };
    add("Server Timestamp", now);
    add("Client Timestamp", now);
    add("User ID", state.fbId);
    add("Device ID", state.deviceId);
    add("Language", proxy<tarvex::LocalizationProxy>().language());
    add("Client version", app.revision().value_or(""));
    add("Client platform", "Android");
    // When the device tells nothing of itself, these two rows are left out altogether.
    if (const auto device = DeviceServicesManager::getDeviceDetails()) {
        add("Model", device->deviceName + '/' + device->deviceModel);
        add("OS", device->deviceOS);
    }
    return text + "\n\n" + localized("support_message2") + '\n';
}

}  // namespace

void contactSupport() {
    const auto& app = proxy<tarvex::AppProxy>();
    const auto& apps = platform::Services::instance().otherApps;
    // Without a mail service, or when it refuses, only a warning is logged and the work goes on.
    if (!apps || !apps->writeMail(app.supportMail, letter(app)))
        tarvex::log::warning("ERROR send support mail!! = ", "no letter was opened");

    auto& log = proxy<FullSupportLogProxy>();
    // The archive is made first, so that it exists when the files are sent.
    log.archiveGZ();
    log.sendFilesToServer();
}

}  // namespace game
