#include "platform/app/device.h"

#include <SDL.h>
#include <sys/utsname.h>

namespace platform {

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
