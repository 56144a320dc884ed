#include "platform/core/date.h"
#include "server/feature.h"

// Kept: the "device" that has logged in last.

namespace practice {

namespace {

constexpr int pushEverySeconds = 10;
/// Otherwise a minimised game would end after five minutes.
constexpr int secondsInBackground = 24 * 60 * 60;

/// The game's own: a higher one would send the player to the store.
const Value& build(const Call& call) { return call.content("config.json")["values"]["buildVersion_android"]; }

Value serverTest(Call& call) {
    return Value::object({{"status", true},
                          {"build", build(call)},
                          {"checkpointDelay", pushEverySeconds},
                          {"inactiveDelay", secondsInBackground}});
}

/// Of a date of birth, "1990-03-15", the year does not count.
bool isBirthday(const Call& call) {
    constexpr std::size_t yearAndDash = 5;
    const std::string born = call.body.text("birthday");
    const std::string today = platform::localTimeText(call.now * 1000, "%m-%d");
    return born.size() > yearAndDash && born.substr(yearAndDash) == today;
}

/// No push tells whether the reward for connecting has arrived. The device knows, and takes it only once.
Value auth(Call& call) {
    call.kept().set("device", call.body.text("device"));
    Value answer = Value::object({{"key", call.sessionKey()}, {"mobile_bonus", true}});
    if (isBirthday(call)) answer.set("birthday", true);
    return answer;
}

/// Another device has logged in since, and may have pushed what this one does not know. Who names none is
/// accepted.
bool isOutdated(Call& call) {
    const std::string newest = call.kept().text("device"), device = call.body.text("device");
    return !newest.empty() && !device.empty() && newest != device;
}

Value mergeProgress(Call& call) {
    return Value::object({{"status", !isOutdated(call)},
                          {"checkpointDelay", pushEverySeconds},
                          {"build", build(call)},
                          {"key", call.sessionKey()}});
}

}  // namespace

/// The build check, the login and the push.
Feature session() {
    using enum Value::Kind;
    return {.name = "session",
            .requests = {
                {"serverTest", serverTest},
                {"auth", auth, {{"id", text}, {"friends", list}}},
                {"mergeProgress", mergeProgress, {{"social_id", text}, {"curentLvl", text}}},
            }};
}

}  // namespace practice
