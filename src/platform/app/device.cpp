/*
 * Keeps the launch parameters in a map shared by the whole program and asks the system for the
 * rest: uname for the names of the machine, SDL for the language, for opening addresses and for
 * message boxes. Mail goes out as a mailto address, so its parts are percent-encoded before SDL
 * hands it to the desktop.
 */
#include "platform/app/device.h"

#include <SDL.h>
#include <sys/utsname.h>

#include <cctype>
#include <cstdio>
#include <map>

namespace platform {

namespace {
// Made at the first use, so it is ready whichever caller comes first. The transparent comparison
// lets find take a string_view without building a string.
std::map<std::string, std::string, std::less<>>& launchParameters() {
    static std::map<std::string, std::string, std::less<>> given;
    return given;
}

utsname names() {
    utsname told{};
    uname(&told);
    return told;
}

std::string percentEncoded(std::string_view text, std::string_view plainMarks) {
    std::string encoded;
    for (const char letter : text) {
        const auto byte = static_cast<unsigned char>(letter);
        // The other three places are zero, so a plain letter is already a finished string; "%0A"
        // with its end fills all four.
        char code[4] = {letter};
        // Bytes above 127 are encoded whatever the locale calls a letter: "ä" in UTF-8 becomes
        // "%C3%A4", and a space "%20".
        if ((byte > 127 || !std::isalnum(byte)) && plainMarks.find(letter) == std::string_view::npos)
            std::snprintf(code, sizeof code, "%%%02X", byte);
        encoded += code;
    }
    return encoded;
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
    // SDL lists the preferred language first. Anything shorter than two letters, or no list at
    // all, gives "en".
    return found.size() >= 2 ? found.substr(0, 2) : "en";
}

std::string Device::description() {
    const utsname system = names();
    std::string text;
    for (const char* part : {system.sysname, system.nodename, system.release, system.machine})
        text += part, text += ' ';
    return text;
}

std::string Device::system() { return std::string(names().sysname) + ' ' + names().release; }
std::string Device::machine() { return names().machine; }

bool Device::writeMail(std::string_view address, std::string_view body) {
    const std::string url =
        "mailto:" + percentEncoded(address, "@+-_.") + "?body=" + percentEncoded(body, "-_.!~*'()");
    return SDL_OpenURL(url.c_str()) == 0;
}

void Device::tell(const std::string& message) {
    const char* const driver = SDL_GetCurrentVideoDriver();
    // Compared as text, not as pointers. The driver is null while SDL's video is not running, and
    // then there is no box.
    const bool onDesktop =
        driver && (driver == std::string_view("x11") || driver == std::string_view("wayland"));
    SDL_Window* const window = SDL_GL_GetCurrentWindow();  // wherever the mouse is
    if (onDesktop && window)
        SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, "Zovedu Reduzu", message.c_str(), window);
}

bool Device::open(const std::string& url) {
    return (url.starts_with("https://") || url.starts_with("http://")) && SDL_OpenURL(url.c_str()) == 0;
}

}  // namespace platform
