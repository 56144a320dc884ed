#pragma once

#include <string>
#include <string_view>

namespace platform {

/// What the game asks of the machine and its desktop.
class Device {
public:
    /// What the game was started with ("level", "revision"); empty when it was not given.
    static std::string launchParameter(std::string_view name);
    static void setLaunchParameter(std::string_view name, std::string value);

    /// The player's language, two letters: "de".
    static std::string language();
    /// A text that differs from machine to machine.
    static std::string description();
    /// "Linux 6.1", and "x86_64".
    static std::string system();
    static std::string machine();
    /// In the browser, or whatever else the desktop opens it with. Only web addresses.
    static bool open(const std::string& url);
    /// A message over the game's window, which waits for its button. Without a window it says nothing.
    static void tell(const std::string& message);
    /// A new letter in the desktop's mail program.
    static bool writeMail(std::string_view address, std::string_view body);
};

}  // namespace platform
