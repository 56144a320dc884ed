#include "game/services/outside.h"

#include "platform/app/device.h"
#include "platform/app/files.h"
#include "platform/core/value.h"
#include "platform/services/other_apps.h"
#include "platform/services/services.h"

namespace game {

std::string Outside::url(const Address& address, std::string_view rest) {
    if (!platform::Device::launchParameter("offline").empty()) return {};
    std::string base = platform::Device::launchParameter("server");
    if (base.empty()) {
        base = setting(address.setting);
    } else {
        if (!base.ends_with('/')) base += '/';
        base += address.onServer;
    }
    return base.empty() ? base : base.append(rest);
}

bool Outside::open(const Address& page, std::string_view rest) {
    const auto& apps = platform::Services::instance().otherApps;
    const std::string address = url(page, rest);
    return apps && !address.empty() && apps->openPage(address);
}

std::string Outside::setting(std::string_view key) {
    static platform::Path readFrom;
    static platform::Value values;
    if (readFrom != platform::Files::contentFolder()) {
        readFrom = platform::Files::contentFolder();
        const auto file = platform::Files::read(readFrom / "config.json");
        values = file ? platform::parseJson(platform::textOf(*file))["values"] : platform::Value();
    }
    return values.text(key);
}

}  // namespace game
