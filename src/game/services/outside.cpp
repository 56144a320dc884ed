/*
 * Puts together the outside addresses from the launch parameters, the hosting page or
 * "config.json", in that order of precedence. An empty result means that there is no address, and
 * `open` then refuses.
 */
#include "game/services/outside.h"

#include "platform/app/device.h"
#include "platform/app/files.h"
#include "platform/services/hosting_page.h"
#include "platform/services/other_apps.h"
#include "platform/services/services.h"

namespace game {

std::string Outside::url(const Address& address, std::string_view rest) {
    if (!platform::Device::launchParameter("offline").empty()) return {};
    const bool pageNamesIt = address.setting == HOST.setting || address.setting == APPLICATION_PAGE.setting;
    if (pageNamesIt && platform::Services::instance().page)
        return pageConfig().text(address.setting).append(rest);
    std::string base = platform::Device::launchParameter("server");
    if (base.empty()) {
        base = setting(address.setting);
    } else {
        if (!base.ends_with('/')) base += '/';
        // With the server "x", `LOGS` and the rest "upload.php" this gives "x/", then "x/logs/",
        // and at the end "x/logs/upload.php".
        base += address.onServer;
    }
    // Without a base the rest is dropped too, or a bare "upload.php" would pass for an address.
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
    // The file is read again only when the content folder changes. A missing file is remembered in
    // the same way, as an absent value.
    if (readFrom != platform::Files::contentFolder()) {
        readFrom = platform::Files::contentFolder();
        const auto file = platform::Files::read(readFrom / "config.json");
        values = file ? platform::parseJson(platform::textOf(*file))["values"] : platform::Value();
    }
    return values.text(key);
}

platform::Value Outside::pageConfig() {
    const auto& page = platform::Services::instance().page;
    return page ? platform::parseJson(page->call("config", {}).asText()) : platform::Value();
}

}  // namespace game
