#include <algorithm>
#include <cmath>

#include "server/feature.h"

// Kept: the "number", "type", "start" and "score" of the latest event, whether it is "closed", and the
// "result" of the last one that was; the "device" that has logged in last, and the "winner", which has asked
// for that result.

namespace practice {

namespace {

constexpr int botsCount = 10;
/// The bots have this share of their points from the start, so that the list is never a row of noughts.
constexpr double headStart = 0.1;
/// The game counts the time by itself, and may ask so much too early.
constexpr double leewaySeconds = 60;

const Value& settings(const Call& call) { return call.content("settings/practice_events.json"); }

const Value& kindOf(Call& call) {
    static const Value none;
    for (const Value& kind : settings(call)["kinds"].items()) {
        if (kind["type"] == call.kept()["type"]) return kind;
    }
    return none;
}

double secondsLeft(Call& call) {
    const double length = settings(call).number("seconds");
    return std::clamp(call.kept().number("start") + length - static_cast<double>(call.now), 0.0, length);
}

/// The kinds take turns; one that the player could not feed is passed over.
void beginNext(Call& call) {
    const auto& kinds = settings(call)["kinds"].items();
    Value& kept = call.kept();
    const int former = std::clamp(kept.integer("number"), 0, 1'000'000);
    for (int number = former + 1; number <= former + std::ssize(kinds); ++number) {
        const Value& kind = kinds[static_cast<std::size_t>(number - 1) % kinds.size()];
        const bool fits =
            call.level() >= kind.integer("from") && call.level() <= kind.integer("until", call.level());
        if (!fits || kind["type"] == kept["type"]) continue;
        kept.set("number", number);
        kept.set("type", kind["type"]);
        kept.set("start", call.now);
        kept.set("score", 0);
        kept.set("closed", false);
        return;
    }
}

/// The best aims at the kind's "best", and each of the others a step lower; who is which is drawn.
Value bots(Call& call, double timeGone) {
    const int number = call.kept().integer("number");
    const int shift = static_cast<int>(call.chance("eventOrder", number) * botsCount);
    Value top = Value::list();
    for (int id = 1; id <= botsCount; ++id) {
        const double step =
            (id * 3 + shift) % botsCount + call.chance("eventBot", std::int64_t{number} * botsCount + id);
        const double target = kindOf(call).number("best") * step / botsCount;
        top.push(Value::object({{"i", id}, {"s", std::floor(target * std::lerp(headStart, 1.0, timeGone))}}));
    }
    return top;
}

/// One that is over stays until its result is asked for: a newer one would push it out unpaid.
Value currentEvent(Call& call) {
    if (call.kept().flag("closed") || !kindOf(call).isSet()) beginNext(call);
    // Or it would stand still until a clock that was set back comes there again.
    if (call.kept().number("start") > static_cast<double>(call.now)) call.kept().set("start", call.now);
    const Value& kind = kindOf(call);
    const double left = secondsLeft(call);
    return Value::object({{"type", kind["type"]},
                          {"cha", kind["cha"]},
                          {"start", call.kept()["start"]},
                          {"end", left},
                          {"score", call.kept().integer("score")},
                          {"top", bots(call, 1 - left / settings(call).number("seconds"))}});
}

Value rank(Call& call, double score) {
    if (score <= 0) return nullptr;
    const Value rivals = bots(call, 1);
    const auto ahead =
        std::ranges::count_if(rivals.items(), [&](const Value& bot) { return bot.number("s") >= score; });
    const int place = static_cast<int>(ahead) + 1;
    Value reward = Value::list();
    for (const Value& prize : settings(call)["prizes"].items()) {
        if (reward.size() == 0 && place <= prize.integer("upTo")) reward.push(prize["reward"]);
    }
    const Value& kind = kindOf(call);
    return Value::object(
        {{"place", place}, {"reward", reward}, {"type", kind["type"]}, {"cha", kind["cha"]}});
}

/// The answer may be lost, so a result is repeated; but only one of the player's devices takes its prize. One
/// that asks for an earlier contest would not know this one's.
Value close(Call& call, double score) {
    Value& kept = call.kept();
    const std::string device = call.body.text("device", kept.text("device"));
    const std::string asked = call.body.text("type");
    const auto isMeant = [&](const Value& type) { return asked.empty() || type == asked; };
    if (isMeant(kept["type"]) && kindOf(call).isSet() && !kept.flag("closed") &&
        secondsLeft(call) <= leewaySeconds) {
        kept.set("result", rank(call, score));
        kept.set("closed", true);
        kept.set("winner", device);
    }
    const Value& result = kept["result"];
    const bool isHis = result.isObject() && isMeant(result["type"]) && kept.text("winner", device) == device;
    return isHis ? Value::object({{"erating_reward", result}}) : Value::object();
}

Value eventInfo(Call& call) { return Value::object({{"erating", currentEvent(call)}}); }
Value cacheEventReward(Call& call) { return close(call, call.body.number("score")); }
Value eventTimeEnd(Call& call) { return close(call, call.kept().number("score")); }

/// The points may be of a contest that is over here: the device has been away for long.
Value gainedRating(Call& call) {
    Value& kept = call.kept();
    if (call.body.has("type") && call.body["type"] != kept["type"]) return Value::object({{"score", 0}});
    if (!call.isRetry && !kept.flag("closed"))
        kept.set("score", kept.number("score") + std::max(call.body.integer("count"), 0));
    return Value::object({{"score", kept.integer("score")}});
}

void addToLogin(Call& call, Value& answer) {
    call.kept().set("device", call.body.text("device"));
    answer.set("erating", currentEvent(call));
}

}  // namespace

/// Contests against ten bots, one after the other.
Feature ratingEvents() {
    using enum Value::Kind;
    return {.name = "ratingEvents",
            .requests = {{"cacheEventInfo", eventInfo},
                         {"cacheEventReward", cacheEventReward, {{"score", number}}},
                         {"gainedRating", gainedRating, {{"key", text}, {"count", number}}},
                         {"showBotRating", eventInfo, {{"key", text}}},
                         {"eventTimeEnd", eventTimeEnd, {{"key", text}}}},
            .onLogin = addToLogin};
}

}  // namespace practice
