#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/core/callback.h"
#include "platform/core/log.h"
#include "tarvex/utils/string_utility.h"

namespace platform {
class Console;
class DisplayObject;
class NativeStage;
}  // namespace platform

namespace tarvex {

/// The channels that several parts share. Any other text is a channel too.
struct LogChannel {
    static constexpr std::string_view HTTP = "http";
    static constexpr std::string_view SCORES = "score";
    static constexpr std::string_view ANALYTICS = "track";
    static constexpr std::string_view QUEST = "quest";
    static constexpr std::string_view ADVERTISING = "adv";
};

/// The one way to log: `log::warning("No level ", alias)`. A line goes to the trace (the terminal), to the
/// listeners (the log files) and to the debug console; while that is hidden, lines and slash commands wait
/// for it.
class log {
public:
    using Level = platform::Log::Level;
    /// Gets the parts of the line, the level's prefix first; none while `useTrace` is off.
    using Listener = platform::Callback<const std::vector<std::string>*>;
    using SlashCommand = platform::Callback<const std::string&>;

    template <class... Parts>
    static void info(const Parts&... parts) {
        write(Level::info, {}, {toText(parts)...});
    }
    template <class... Parts>
    static void logs(const Parts&... parts) {
        write(Level::log, {}, {toText(parts)...});
    }
    template <class... Parts>
    static void warning(const Parts&... parts) {
        write(Level::warning, {}, {toText(parts)...});
    }
    /// With the call stack in front.
    template <class... Parts>
    static void error(const Parts&... parts) {
        write(Level::error, {}, {callStack(), toText(parts)...});
    }
    template <class... Parts>
    static void errorWithoutStackTrace(const Parts&... parts) {
        write(Level::error, {}, {toText(parts)...});
    }

    template <class... Parts>
    static void infoch(std::string_view channel, const Parts&... parts) {
        write(Level::info, channel, {toText(parts)...});
    }
    template <class... Parts>
    static void logch(std::string_view channel, const Parts&... parts) {
        write(Level::log, channel, {toText(parts)...});
    }
    template <class... Parts>
    static void warningch(std::string_view channel, const Parts&... parts) {
        write(Level::warning, channel, {toText(parts)...});
    }
    template <class... Parts>
    static void errorch(std::string_view channel, const Parts&... parts) {
        write(Level::error, channel, {callStack(), toText(parts)...});
    }

    static inline bool useTrace = true;
    /// The time of day in every line. Switched on for one line and off again.
    static inline bool showTime = false;

    static void addLogListener(const Listener& listener);
    static void removeLogListener(const Listener& listener);

    /// The console lives on this stage from now on; typing the password there shows and hides it.
    static void startOnScene(platform::NativeStage& stage, std::string_view password = {});
    static void setPassword(std::string_view password);
    static bool visible();
    static void setVisible(bool visible);
    /// Whether the console has been started on a stage.
    static bool enable() { return console() != nullptr; }
    static platform::Console* console();
    /// Touching the view shows and hides the console.
    static void addCallByTouch(platform::DisplayObject* target);
    /// The callback gets the text typed after the name, up to the end marker; an empty one when there is
    /// none.
    static void addSlashCommand(std::string_view name, const SlashCommand& callback,
                                std::string_view description = {}, bool alwaysAvailable = true,
                                std::string_view endOfArgsMarker = ";");

    /// The parts as they are, without a call stack.
    static void write(Level level, std::string_view channel, std::vector<std::string> parts);

private:
    static std::string callStack();
};

}  // namespace tarvex
