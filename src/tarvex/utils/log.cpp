#include "tarvex/utils/log.h"

#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>

#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <memory>

#include "platform/core/clock.h"
#include "tarvex/framework/common/debug.h"

namespace tarvex {

namespace {

constexpr std::size_t longestEntry = 5000;
constexpr std::size_t mostWaitingLines = 3000;

struct Line {
    log::Level level;
    std::string channel;
    std::vector<std::string> parts;
};

std::string_view prefix(log::Level level) {
    switch (level) {
        case log::Level::info:
            return "INFO:";
        case log::Level::log:
            return "LOG:";
        case log::Level::warning:
            return "WARNING:";
        case log::Level::error:
            return "ERROR:";
    }
    return {};
}

std::string timeOfDay() {
    const std::time_t seconds = static_cast<std::time_t>(platform::Clock::epochMs() / 1000);
    std::tm local{};
    localtime_r(&seconds, &local);
    char text[16];
    std::strftime(text, sizeof text, "%H:%M:%S", &local);
    return text;
}

struct State {
    std::deque<Line> waitingLines;
    platform::ListenerList<const std::vector<std::string>*> listeners;
};
State& state() {
    static State state;
    return state;
}

/// Only what went wrong reaches the terminal, and in debug mode everything.
void traceEntry(log::Level level, const std::string& text) {
    if (level == log::Level::error || Debug::ENABLE) std::fprintf(stderr, "%s\n", text.c_str());
}

void trace(log::Level level, const std::vector<std::string>& parts) {
    std::string entry;
    for (std::string_view part : parts) {
        for (; part.size() > longestEntry; part.remove_prefix(longestEntry)) {
            traceEntry(level, entry.append(part.substr(0, longestEntry)));
            entry = "\n";
        }
        entry.append(part);
    }
    traceEntry(level, entry);
}

}  // namespace

void log::write(Level level, std::string_view channel, std::vector<std::string> parts) {
    if (showTime)
        parts.insert(channel.empty() && !parts.empty() ? parts.begin() + 1 : parts.begin(), timeOfDay());
    std::vector<std::string> traced{std::string(prefix(level))};
    traced.insert(traced.end(), parts.begin(), parts.end());
    if (useTrace) trace(level, traced);

    auto& waiting = state().waitingLines;
    waiting.push_back({level, std::string(channel), std::move(parts)});
    if (waiting.size() > mostWaitingLines) waiting.pop_front();

    state().listeners.dispatch(useTrace ? &traced : nullptr);
}

std::string log::callStack() {
    void* frames[24];
    const int count = backtrace(frames, static_cast<int>(std::size(frames)));
    std::string text;
    for (int i = 2; i < count; ++i) {
        Dl_info info{};
        if (!dladdr(frames[i], &info) || !info.dli_sname) continue;
        const std::unique_ptr<char, void (*)(void*)> name(
            abi::__cxa_demangle(info.dli_sname, nullptr, nullptr, nullptr), std::free);
        text += std::string("at ") + (name ? name.get() : info.dli_sname) + "\n";
    }
    return text + "\n\t";
}

void log::addLogListener(const Listener& listener) { state().listeners.add(listener); }
void log::removeLogListener(const Listener& listener) { state().listeners.remove(listener); }

}  // namespace tarvex
