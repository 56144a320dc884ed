/*
 * Keeps pending calls in one table and counts them down as the main loop passes time to `advance`,
 * which first gathers the ids that are due and then calls them. Callbacks may start or cancel
 * timers meanwhile, so nothing from the first pass is relied on but the ids.
 */
#include "platform/app/timers.h"

#include <map>
#include <vector>

#include "platform/core/errors.h"
#include "platform/core/pace.h"

namespace platform {

namespace {

struct Timer {
    double left;
    double period;  // 0 = once
    bool always;
    Callback<> f;
};

std::map<Timers::Id, Timer>& timers() {
    static auto* const table = new std::map<Timers::Id, Timer>;
    return *table;
}

Timers::Id start(Timer timer) {
    static Timers::Id last = 0;
    // Skips 0 and ids still in use when the counter has wrapped around.
    while (++last == 0 || timers().contains(last)) {
    }
    timers().emplace(last, std::move(timer));
    return last;
}

// Sixty steps make a second, whatever the sixtieth parts add up to.
constexpr double rounding = 0.001;

}  // namespace

Timers::Id Timers::after(double ms, Callback<> f) { return start({ms, 0, false, std::move(f)}); }
Timers::Id Timers::every(double ms, Callback<> f) { return start({ms, ms, false, std::move(f)}); }
Timers::Id Timers::always(double ms, Callback<> f) { return start({ms, ms, true, std::move(f)}); }
void Timers::cancel(Id id) { timers().erase(id); }

void Timers::advance(double ms, bool inBackground) {
    const double livedMs = inBackground ? ms : ms / Pace::steps;
    std::vector<Id> due;  // a timer that is started by another one waits for the next step
    for (auto& [id, timer] : timers()) {
        if (inBackground && !timer.always) continue;
        timer.left -= timer.always ? livedMs : ms;
        if (timer.left <= rounding) due.push_back(id);
    }
    for (const Id id : due) {
        const auto entry = timers().find(id);
        // An earlier callback of this pass may have cancelled it.
        if (entry == timers().end()) continue;
        Timer& timer = entry->second;
        // A copy, since the callback may cancel its own timer and so erase the entry.
        const Callback<> f = timer.f;
        if (timer.period > 0 && f) {
            timer.left += timer.period;
            // With a period of 100, -30 becomes 70 and keeps the beat; -250 becomes -150, so it
            // restarts at 100.
            if (timer.left <= rounding) timer.left = timer.period;
        } else {
            timers().erase(entry);
        }
        guarded("timer", f);
    }
}

}  // namespace platform
