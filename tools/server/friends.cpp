/*
 * Makes up where the birds stand on the earth and the moon, and keeps the books on invitations. A
 * login notes which friends play, and both boards show only those birds. Each board hands a Way to
 * leaderboard, where placeOf moves a bird on and resultOf scores its levels. An invitation only
 * notes the bird's id; its coins fall due at the first login whose friends include that bird. All
 * of this lives in the kept state.
 */
#include <algorithm>
#include <cmath>
#include <functional>

#include "server/feature.h"

namespace practice {

namespace {

constexpr int levelsOfTheViralQuest = 15;

// ---- Results ----

/// The earth or the moon.
struct Way {
    std::string prefix;  // of its levels' aliases
    int length = 0;
    int player = 0;
};

int countLevels(const Value& episodes) {
    std::size_t count = 0;
    for (const Value& episode : episodes.items()) count += episode["levels"].size();
    return static_cast<int>(count);
}

/// A bird keeps its distance from the player, and never goes back.
int placeOf(Call& call, const Value& bird, const Way& way) {
    Value& places = call.kept().edit(way.prefix);
    // std::clamp needs its bounds in order, so the upper one is at least 1 even when there are no
    // levels. With 50 levels, a player on 10 and a distance of 3, the bird belongs on 13; with the
    // player on 49, on 50.
    const int beside = std::clamp(way.player + bird.integer("distance"), 1, std::max(way.length, 1));
    // The kept place wins while it is ahead: 20 stays 20 against 13. Should the map become
    // shorter, it is cut to the last level.
    const int place = std::clamp(places.integer(bird.text("id")), beside, std::max(way.length, beside));
    places.set(bird.text("id"), place);
    return place;
}

Value resultOf(const Call& call, const Value& bird, const std::string& level) {
    const Value& stars = call.content("levels/" + level + ".json")["level"]["starlevel"];
    // Marks of 1000 and 3000 with a chance of 0.3333 give 1666.6, which is then rounded up to
    // 1670.
    const double score =
        std::lerp(stars.at(0).asNumber(), stars.at(2).asNumber(), call.chance(bird.text("id") + level));
    return Value::object({{"alias", level}, {"score", std::ceil(score / 10) * 10}});
}

/// The game puts a friend on the highest level that it hears of, so that one is always among them.
Value leaderboard(Call& call, const Way& way, const std::function<bool(const std::string&)>& isAsked) {
    Value board = Value::list();
    for (const Value& bird : call.birds().items()) {
        if (!lists(call.kept()["playing"], bird["id"])) continue;
        const int place = placeOf(call, bird, way);
        Value results = Value::list();
        for (int number = 1; number <= place; ++number) {
            const std::string level = way.prefix + std::to_string(number);
            if (number == place || isAsked(level)) results.push(resultOf(call, bird, level));
        }
        board.push(Value::object({{"id", bird["id"]}, {"results", results}}));
    }
    return Value::object({{"leaderboard", board}});
}

Value episodeBoard(Call& call) {
    const Value& episodes = call.rules()["gameplay_map"]["episodes"];
    Value asked = Value::list();
    for (const Value& episode : episodes.items()) {
        if (episode["alias"] != call.body["alias"]) continue;
        for (const Value& level : episode["levels"].items()) asked.push(level["alias"]);
    }
    // An alias that no episode has leaves the list empty, and each bird then sends just its
    // highest level.
    return leaderboard(call, {"level_", countLevels(episodes), call.level()},
                       [&](const std::string& level) { return lists(asked, level); });
}

Value moonBoard(Call& call) {
    return leaderboard(call, {"moon_", countLevels(call.rules()["moon_data"]["locations"]), call.moonLevel()},
                       [](const std::string&) { return true; });
}

// ---- Invitations ----

Value invite(Call& call) {
    for (const Value& id : call.body["users"].items()) {
        if (call.isBird(id) && !lists(call.kept()["invited"], id)) call.kept().edit("invited").push(id);
    }
    return Value::object();
}

void rewardInvitations(Call& call) {
    const int coins = call.rules()["game_config"]["settings"].integer("invite_reward_coin_per_user");
    const Value invited = call.kept()["invited"];
    for (const Value& id : invited.items()) {
        if (!lists(call.body["friends"], id) || lists(call.kept()["joined"], id)) continue;
        // Noted at once, so that a bird listed twice, or again at a later login, brings no second
        // reward.
        call.kept().edit("joined").push(id);
        const Value owed = call.owed("invited");
        // A debt that still stands grows: 50 coins for one bird and 50 for the next make 100, with
        // both ids joined by a comma.
        const std::string users = owed.isSet() ? owed.text("users") + ',' + id.asText() : id.asText();
        call.owe("invited", Value::object({{"coins", owed.integer("coins") + coins}, {"users", users}}));
    }
}

void onLogin(Call& call, Value& answer) {
    call.kept().set("playing", call.body["friends"]);
    rewardInvitations(call);
    if (call.snapshot().flag("viralquestdone")) return;
    // The count is of birds invited, whether they have joined or not.
    answer.set("viralq", Value::object({{"level", levelsOfTheViralQuest},
                                        {"invited", call.kept()["invited"].size()},
                                        {"posted", call.snapshot().flag("viralpostdone") ? 1 : 0}}));
}

}  // namespace

/// Where the birds stand and what they have scored; who was invited; the viral quest.
Feature friends() {
    using enum Value::Kind;
    return {.name = "friends",
            .requests = {{"leaderBoard", episodeBoard, {{"key", text}, {"alias", text}}},
                         {"moonLeaderBoard", moonBoard, {{"key", text}}},
                         {"invite", invite, {{"id", text}, {"users", list}}}},
            .onLogin = onLogin};
}

}  // namespace practice
