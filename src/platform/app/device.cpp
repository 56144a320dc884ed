#include "platform/app/device.h"

#include <SDL.h>
#include <sys/utsname.h>

#include <map>

namespace platform {

namespace {
std::map<std::string, std::string, std::less<>>& launchParameters() {
    static std::map<std::string, std::string, std::less<>> given;
    return given;
}
}  // namespace

std::string Device::launchParameter(std::string_view name) {
    const auto found = launchParameters().find(name);
    return found == launchParameters().end() ? std::string() : found->second;
}

void Device::setLaunchParameter(std::string_view name, std::string value) {
    launchParameters().insert_or_assign(std::string(name), std::move(value));
}

std::string Device::language() {
    std::string found;
    if (SDL_Locale* locales = SDL_GetPreferredLocales()) {
        if (locales->language) found = locales->language;
        SDL_free(locales);
    }
    return found.size() >= 2 ? found.substr(0, 2) : "en";
}

std::string Device::description() {
    utsname system{};
    uname(&system);
    std::string text;
    for (const char* part : {system.sysname, system.nodename, system.release, system.machine})
        text += part, text += ' ';
    return text;
}

bool Device::open(const std::string& url) {
    return (url.starts_with("https://") || url.starts_with("http://")) && SDL_OpenURL(url.c_str()) == 0;
}

}  // namespace platform
