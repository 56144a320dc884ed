#include "server/feature.h"

// Kept: which day of the row was "taken" last, and the day of the calendar "takenOn".

namespace practice {

namespace {

/// Without a bonus it is 0. A day that lies in the future, as the clock was set back, becomes today.
int takenOn(Call& call) {
    if (call.kept().integer("takenOn") > call.today()) call.kept().set("takenOn", call.today());
    return call.kept().integer("takenOn");
}

void offer(Call& call, Value& answer) {
    const Value& days = call.rules()["daily"]["days"];
    if (takenOn(call) == call.today() || days.size() == 0) return;

    const int taken = call.kept().integer("taken");
    const bool goesOn =
        takenOn(call) == call.today() - 1 && taken > 0 && taken < static_cast<int>(days.size());
    answer.set("daily", Value::object({{"day", goesOn ? taken + 1 : 1}, {"days", days}}));
}

/// By the date of taking: the push that tells of it may come days later, and more than once.
void noteTaken(Call& call) {
    const Value& bonus = call.body["dailyBonus"];
    const std::int64_t date = bonus.has("date")
                                  ? platform::localDay(static_cast<std::int64_t>(bonus.number("date")))
                                  : call.today();
    if (bonus.integer("day") > 0 && date > takenOn(call))
        call.kept() = Value::object({{"taken", bonus["day"]}, {"takenOn", date}});
}

}  // namespace

/// One bonus a calendar day, each better than the last; a missed day starts the row again.
Feature dailyBonus() { return {.name = "dailyBonus", .onLogin = offer, .onPush = noteTaken}; }

}  // namespace practice
