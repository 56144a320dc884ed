/*
 * Merges the results of a push into the best ones kept, and at login tells the player's state from
 * the last push. The server stores the push itself as the snapshot once keep has run. The snapshot
 * and "pushedAt" must therefore belong to the same push, because giveBack moves the timers on by
 * the seconds between that time and now. World and moon share the results and the arithmetic for
 * lives.
 */
#include <algorithm>
#include <cmath>

#include "server/feature.h"

// Kept: the best "results" by level, {"score", "star"}; "pushedAt", when the player's state was last told;
// and "pushes", the number of the last one by device.

namespace practice {

namespace {

constexpr int fullSet = 5;
constexpr double secondsForALife = 1800;
// Whatever is pushed, the memory does not grow beyond these.
constexpr int mostLevels = 1000;
constexpr std::size_t mostDevices = 50;

/// What a push calls it, and what a login answer does.
constexpr std::pair<std::string_view, std::string_view> names[]{
    {"curentLvl", "level"},
    {"feather", "feather"},
    {"fortunaSpins", "fortuna_spins"},
    {"lang", "lang"},
    {"items", "items"},
    {"tutorials", "tutorials"},
    {"metaQ", "meta"},
    {"globQ", "globq"},
    {"tucans", "tucans"},
    {"chests", "opened_chests"},
    {"bonusLevels", "eplv"},
};

// The alias must read exactly as its number is written, so "level_07" is refused and cannot stand
// beside "level_7" as a second entry.
bool isLevel(const std::string& alias) {
    const int number = numberOfLevel(alias);
    return number <= mostLevels &&
           (alias == "level_" + std::to_string(number) || alias == "moon_" + std::to_string(number));
}

void keep(Call& call) {
    Value& kept = call.kept();
    for (const char* list : {"lvlResults", "moonResults"}) {
        for (const Value& result : call.body[list].items()) {
            if (!isLevel(result.text("alias"))) continue;
            Value& best = kept.edit("results").edit(result.text("alias"));
            // Score and stars are compared apart: 900 points with 1 star, then 700 with 3, leave
            // 900 and 3.
            for (const char* figure : {"score", "star"})
                best.set(figure, std::max(best.integer(figure), result.integer(figure)));
        }
    }
    kept.set("pushedAt", call.now);
    if (!call.body["device"].isText()) return;
    Value& pushes = kept.edit("pushes");
    pushes.set(call.body.text("device"), call.body["number"]);
    // A push adds at most one device, so dropping one entry is enough.
    if (pushes.size() > mostDevices) pushes.erase(std::string(pushes.fields().front().first));
}

/// Lives grow and time without limit runs while nobody plays.
void addSet(double lives, double untilNext, double unlimited, double secondsSince, Value& answer) {
    if (lives < fullSet) {
        // Counts from the start of the life now growing. With 3 lives, 600 seconds to go and 2000
        // gone, this is 2000 + 1800 - 600 = 3200: one life more, and 1800 - 1400 = 400 seconds to
        // the next. The clamp keeps a wait of 0 from granting a life at once, and one above 1800
        // from making this negative.
        const double grown = secondsSince + secondsForALife - std::clamp(untilNext, 1.0, secondsForALife);
        lives = std::min(lives + std::floor(grown / secondsForALife), double{fullSet});
        untilNext = secondsForALife - std::fmod(grown, secondsForALife);
    }
    answer.set("lives", lives);
    // Rounded up, so that a wait still running is not told as 0.
    answer.set("life_time", lives < fullSet ? std::ceil(untilNext) : 0);
    if (unlimited > secondsSince) answer.set("unlimit_life", unlimited - secondsSince);
}

Value gate(const Value& player, double secondsSince) {
    if (player.text("lockedEA").empty()) return Value::object();
    const double left = player.number("unlockETC");
    // A wait that has run out since the push is told as 1 second; 0 means that the push itself had
    // none left.
    return Value::object({{"alias", player["lockedEA"]},
                          {"time_end", left > 0 ? std::max(left - secondsSince, 1.0) : 0},
                          {"helpers", player["helpers"]}});
}

/// The result of a level stands at its place in the world.
void addWorld(const Call& call, const Value& results, Value& answer) {
    Value scores = Value::list(), stars = Value::list();
    int missing = 0;
    for (const Value& episode : call.rules()["gameplay_map"]["episodes"].items()) {
        for (const Value& level : episode["levels"].items()) {
            const Value& alias = level["alias"];
            const Value& best = results[alias.asText()];
            // Counts the levels since the last result, this one included. With results for levels
            // 1 and 4 only, the scores become level 1, null, null, level 4; the stars get no such
            // gaps.
            ++missing;
            if (!best.isSet()) continue;
            while (--missing > 0) scores.push(nullptr);
            scores.push(Value::object({{"alias", alias}, {"score", best["score"]}}));
            stars.push(Value::object({{"alias", alias}, {"star", best["star"]}}));
        }
    }
    answer.set("level_results", scores);
    answer.set("level_stars", stars);
}

void addMoon(const Value& player, const Value& results, double secondsSince, Value& moon) {
    moon.set("level", player["curentLvlMoon"]);
    moon.set("level_results", Value::object());
    for (const auto& [alias, best] : results.fields()) {
        if (alias.starts_with("moon_")) moon.edit("level_results").set(alias, best["score"]);
    }
    if (!player.text("lockedMoonEp").empty())
        moon.set("lock", Value::object({{"alias", player["lockedMoonEp"]}}));
    addSet(player.number("balloons"), player.number("balloonsRT"), player.number("unlimitBC"), secondsSince,
           moon);
}

void giveBack(Call& call, Value& answer) {
    const Value kept = call.kept(), player = call.snapshot();
    answer.set("pushes", kept["pushes"].isObject() ? kept["pushes"] : Value::object());
    if (!kept.has("pushedAt")) return;

    // A clock that was set back counts as no time gone.
    const double secondsSince = std::max(static_cast<double>(call.now) - kept.number("pushedAt"), 0.0);
    for (const auto& [pushed, told] : names) {
        if (player.has(pushed)) answer.set(told, player[pushed]);
    }
    answer.set("ep_unlock", gate(player, secondsSince));
    addSet(player.number("lives"), player.number("livesRT"), player.number("unlimitLC"), secondsSince,
           answer);
    addWorld(call, kept["results"], answer);
    addMoon(player, kept["results"], secondsSince, answer.edit("moon"));
}

}  // namespace

/// Keeps what the player has reached and owns, and hands it to whichever device he plays on.
Feature progress() { return {.name = "progress", .onLogin = giveBack, .onPush = keep}; }

}  // namespace practice
