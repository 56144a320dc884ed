#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace platform {

/// The lines that the game says about itself. Warnings and errors also go to the terminal.
class Log {
public:
    enum class Level { info, log, warning, error };
    using Sink = std::function<void(Level, std::string_view channel, std::string_view text)>;

    static void info(std::string_view text) { write(Level::info, {}, text); }
    static void log(std::string_view text) { write(Level::log, {}, text); }
    static void warning(std::string_view text) { write(Level::warning, {}, text); }
    static void error(std::string_view text) { write(Level::error, {}, text); }
    static void write(Level level, std::string_view channel, std::string_view text);

    /// Where the lines go from now on (the console); returns the former place. An empty one means the
    /// terminal.
    static Sink redirect(Sink sink);
    static void toTerminal(Level level, std::string_view channel, std::string_view text);
};

}  // namespace platform
