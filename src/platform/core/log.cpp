/*
 * Hands lines to a replaceable sink or, while that is empty, to stderr, which drops those below
 * warning.
 */
#include "platform/core/log.h"

#include <cstdio>
#include <utility>

namespace platform {

namespace {
Log::Sink& currentSink() {
    static Log::Sink sink;
    return sink;
}
}  // namespace

void Log::write(Level level, std::string_view channel, std::string_view text) {
    // A copy, so that a sink may call redirect without destroying itself while it runs.
    const Sink sink = currentSink();
    if (sink) {
        sink(level, channel, text);
    } else {
        toTerminal(level, channel, text);
    }
}

Log::Sink Log::redirect(Sink sink) { return std::exchange(currentSink(), std::move(sink)); }

void Log::toTerminal(Level level, std::string_view channel, std::string_view text) {
    if (level < Level::warning) return;
    // A string_view need not end in a zero byte, hence the explicit lengths.
    std::fprintf(stderr, "%s%s%.*s%s%.*s\n", level == Level::error ? "error" : "warning",
                 channel.empty() ? "" : " [", static_cast<int>(channel.size()), channel.data(),
                 channel.empty() ? ": " : "]: ", static_cast<int>(text.size()), text.data());
}

}  // namespace platform
