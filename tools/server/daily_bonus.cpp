#include "server/feature.h"

namespace practice {

namespace {

void offer(Call& call, Value& answer) {
    const Value& days = call.rules()["daily"]["days"];
    Value& kept = call.kept();
    const int takenOn = kept.integer("takenOn");
    if (takenOn == call.today() || days.size() == 0) return;

    const int taken = kept.integer("taken");
    const bool goesOn = takenOn == call.today() - 1 && taken > 0 && taken < static_cast<int>(days.size());
    const int day = goesOn ? taken + 1 : 1;
    kept.set("offered", day);
    answer.set("daily", Value::object({{"day", day}, {"days", days}}));
}

/// Pushes go on naming the bonus until the next login; only the first counts.
void noteTaken(Call& call) {
    Value& kept = call.kept();
    const int offered = kept.integer("offered");
    if (offered == 0 || call.body["dailyBonus"].integer("day") != offered) return;
    kept = Value::object({{"taken", offered}, {"takenOn", call.today()}});
}

}  // namespace

/// One bonus a calendar day, each better than the last; a missed day starts the row again.
Feature dailyBonus() { return {.name = "dailyBonus", .onLogin = offer, .onPush = noteTaken}; }

}  // namespace practice
