#include "platform/core/date.h"
#include "platform/services/practice/stand_in.h"
#include "server/feature.h"

// Kept: the last "login" with its "device", and the "number" of the last push since.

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
    const std::string login = platform::randomId();
    call.kept() = Value::object({{"device", call.body.text("device")}, {"login", login}});
    Value answer = Value::object({{"key", call.sessionKey()}, {"login", login}, {"mobile_bonus", true}});
    if (isBirthday(call)) answer.set("birthday", true);
    return answer;
}

/// The push has left before the last login, and may not know what another device has told since; or a newer
/// one has overtaken it. What it does not name is not held against it.
bool isOutdated(Call& call) {
    const auto isAnother = [&](std::string_view key) {
        const std::string last = call.kept().text(key), its = call.body.text(key);
        return !last.empty() && !its.empty() && last != its;
    };
    const double last = call.kept().number("number");
    return isAnother("device") || isAnother("login") || call.body.number("number", last) < last;
}

Value mergeProgress(Call& call) {
    const bool accepted = !isOutdated(call);
    Value answer = Value::object({{"status", accepted},
                                  {"checkpointDelay", pushEverySeconds},
                                  {"build", build(call)},
                                  {"key", call.sessionKey()}});
    if (!accepted) {
        answer.set("device", call.kept()["device"]);
    } else if (call.body["number"].isNumber()) {
        call.kept().set("number", call.body["number"]);
    }
    return answer;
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
