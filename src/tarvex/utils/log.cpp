/*
 * Sends a log line to the terminal, then to the debug console, then to the listeners. Until a
 * console has been started on a stage, lines and slash commands wait in a state shared by all
 * functions here, and the start hands them over. The start also leads the platform's own log and
 * error reports into the same path, and hooks the stage's keys so that typing the password shows
 * or hides the console.
 */
#include "tarvex/utils/log.h"

#include <cstdio>
#include <cstdlib>
#include <deque>
#include <functional>
#include <memory>

#include "platform/app/native_stage.h"
#include "platform/console/console.h"
#include "platform/core/call_stack.h"
#include "platform/core/clock.h"
#include "platform/core/date.h"
#include "platform/core/errors.h"
#include "platform/facade/facade.h"
#include "platform/scene/display_object.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/common/debug.h"

namespace tarvex {

namespace {

// Counted in bytes and applied to each part by itself, so an entry that already holds earlier
// parts can come out longer.
constexpr std::size_t longestEntry = 5000;
// Past this number the oldest line is dropped: the 3001st pushes out the first.
constexpr std::size_t mostWaitingLines = 3000;

// A line kept until there is a console. It owns its texts, since the views passed by the caller
// may be gone by then.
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

std::string timeOfDay() { return platform::localTimeText(platform::Clock::epochMs(), "%H:%M:%S"); }

struct State {
    std::deque<Line> waitingLines;
    std::vector<std::function<void(platform::Console&)>> waitingCommands;
    platform::ListenerList<const std::vector<std::string>*> listeners;

    platform::Weak<platform::NativeStage> stage;
    platform::Ref<platform::Console> console;
    std::string password;
    std::size_t typed = 0;  // how much of the password
};
// Built on first use, so code that logs while other static objects are still being constructed
// finds it ready.
State& state() {
    static State state;
    return state;
}

std::string joined(const std::vector<std::string>& parts) {
    std::string text;
    for (const std::string& part : parts) text += part;
    return text;
}

// Follows the password one key at a time: a matching key moves `typed` on, another sets it back to
// 0. Shift and Caps Lock are passed over, otherwise reaching for a capital letter would break the
// sequence. An empty password matches nothing.
void onKeyDown(const platform::KeyPress& key) {
    constexpr int shift = 16, capsLock = 20;
    if (key.keyCode == shift || key.keyCode == capsLock) return;
    State& its = state();
    // The cast keeps bytes above 127 from turning negative where char is signed.
    if (its.password.empty() || key.character != static_cast<unsigned char>(its.password[its.typed])) {
        its.typed = 0;
    } else if (++its.typed == its.password.size()) {
        // Back to the start before toggling, so that `typed` stays a valid index and the next
        // entry begins afresh.
        its.typed = 0;
        log::setVisible(!log::visible());
    }
}

/// What the platform has to say goes the same way as everything else.
void joinPlatformLog() {
    platform::Log::redirect([](log::Level level, std::string_view channel, std::string_view text) {
        log::write(level, channel, {std::string(text)});
    });
    // An error is logged first and then announced for saving. One raised during that announcement
    // is still logged, but `saving` stops it from being announced again, which could go round
    // without end.
    platform::ThrowError::witness = [](const std::string& message) {
        log::error(message);
        static bool saving = false;
        if (std::exchange(saving, true)) return;  // the log files themselves fail
        platform::Facade::instance().send(BaseNotifications::SAVE_ERROR_IN_LOG, message);
        saving = false;
    };
}

/// Only what went wrong reaches the terminal, and in debug mode everything.
void traceEntry(log::Level level, const std::string& text) {
    if (level == log::Level::error || Debug::ENABLE) std::fprintf(stderr, "%s\n", text.c_str());
}

// Joins the parts into one entry but breaks up long ones: a part of 12000 bytes gives entries with
// 5000, 5000 and 2000 of them. The first also carries the parts before it, the last those after
// it, and each continuation starts with a line break.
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
    // Without a channel the time goes behind the first part, so "a", "b" becomes "a", time, "b";
    // with a channel it goes in front.
    if (showTime)
        parts.insert(channel.empty() && !parts.empty() ? parts.begin() + 1 : parts.begin(), timeOfDay());
    // A separate copy with the level in front. The console gets the level as an argument instead,
    // and `parts` can later be moved into the queue without emptying what the listeners see.
    std::vector<std::string> traced{std::string(prefix(level))};
    traced.insert(traced.end(), parts.begin(), parts.end());
    // A server that has gone is no fault of the game: the log has each failed request, the terminal none.
    if (useTrace && (channel != LogChannel::HTTP || Debug::ENABLE)) trace(level, traced);

    if (state().console) {
        state().console->print(level, channel, joined(parts));
    } else {
        auto& waiting = state().waitingLines;
        waiting.push_back({level, std::string(channel), std::move(parts)});
        if (waiting.size() > mostWaitingLines) waiting.pop_front();
    }
    // The pointer leads to a local vector, so a listener must copy whatever it wants to keep after
    // the call.
    state().listeners.dispatch(useTrace ? &traced : nullptr);
}

std::string log::callStack() { return platform::callStack(1) + "\n\t"; }

// An empty password leaves the earlier one in force. Calling again with the same stage changes
// only the password state; another stage gets a new console.
void log::startOnScene(platform::NativeStage& stage, std::string_view password) {
    State& its = state();
    if (!password.empty()) its.password = password;
    its.typed = 0;
    if (its.stage.get() == &stage) return;
    its.stage = &stage;
    joinPlatformLog();
    static const auto keyDown = platform::Callback<const platform::KeyPress&>::unowned(onKeyDown);
    // The console hears a key first: the letter that opens it is not typed into it.
    its.console = platform::make<platform::Console>(stage);
    stage.keyDown.add(keyDown);
    // The console is already set here, so whatever a command logs or registers goes straight to
    // it. Both queues are emptied before they are walked, and commands come before the old lines.
    for (const auto& command : std::exchange(its.waitingCommands, {})) command(*its.console);
    for (const Line& line : std::exchange(its.waitingLines, {})) {
        its.console->print(line.level, line.channel, joined(line.parts));
    }
}

void log::setPassword(std::string_view password) {
    // Progress in the old password means nothing in the new one, and could point past its end if
    // that is shorter.
    state().password = password;
    state().typed = 0;
}

// Null before the first start and again once the stage, held only weakly, is gone; new slash
// commands then wait.
platform::Console* log::console() { return state().stage ? state().console.get() : nullptr; }

bool log::visible() { return console() && console()->visible(); }

void log::setVisible(bool visible) {
    if (console()) console()->setVisible(visible);
}

void log::addCallByTouch(platform::DisplayObject* target) {
    if (!target) return;
    target->setTouchable(true);
    target->addEventListener(platform::Event::touched,
                             {target, [target](const platform::Event& event) {
                                  // Only the end of a touch counts, so one tap toggles once.
                                  if (event.touch(*target, platform::TouchPhase::ended))
                                      setVisible(!visible());
                              }});
}

void log::addSlashCommand(std::string_view name, const SlashCommand& callback, std::string_view description,
                          bool alwaysAvailable, std::string_view endOfArgsMarker) {
    // Takes its own copies of the texts, because it may run long after the caller's views have
    // expired.
    const auto add = [name = std::string(name), callback, description = std::string(description),
                      alwaysAvailable, marker = std::string(endOfArgsMarker)](platform::Console& on) {
        on.addSlashCommand(name, callback, description, alwaysAvailable, marker);
    };
    if (console()) {
        add(*console());
    } else {
        state().waitingCommands.push_back(add);
    }
}

void log::addLogListener(const Listener& listener) { state().listeners.add(listener); }
void log::removeLogListener(const Listener& listener) { state().listeners.remove(listener); }

}  // namespace tarvex
