#include <algorithm>

#include "server/feature.h"

namespace practice {

namespace {

const Value& settings(Call& call) { return call.content("settings/practice_tasks.json"); }

std::size_t draw(Call& call, std::string_view subject, int id, std::size_t count) {
    return static_cast<std::size_t>(call.chance(subject, id) * static_cast<double>(count));
}

/// Ids never repeat, also when this server has lost its memory and the game has not.
int nextId(Call& call) {
    int last = std::max(call.kept().integer("lastId"), call.body.integer("quest_id"));
    for (const Value& id : call.body["completed"].items()) last = std::max(last, id.asInt());
    const int id = last % 1'000'000'000 + 1;
    call.kept().set("lastId", id);
    return id;
}

/// From this level to the end of its episode, both included.
int levelsAhead(Call& call, int level) {
    int last = 0;
    for (const Value& episode : call.rules()["gameplay_map"]["episodes"].items()) {
        last += static_cast<int>(episode["levels"].size());
        if (level <= last) return last - level + 1;
    }
    return 0;
}

/// On the last map of a continent.
bool isEndOfContinent(Call& call, int level) {
    const auto& episodes = call.rules()["gameplay_map"]["episodes"].items();
    std::size_t at = 0;
    for (int last = 0; at < episodes.size(); ++at) {
        if (level <= (last += static_cast<int>(episodes[at]["levels"].size()))) break;
    }
    if (at + 1 >= episodes.size()) return true;
    const auto& continents = call.content("settings/lobby.json").fields();
    return std::ranges::none_of(continents, [&](const Value::Field& continent) {
        const Value& maps = continent.second["queue"];
        return lists(maps, episodes[at]["alias"]) && lists(maps, episodes[at + 1]["alias"]);
    });
}

/// Those that fit the player, and that no character has or has just had.
Value::List kindsFor(Call& call, const Value& former) {
    // The game asks from its first level on, and shows the tasks only after the start level.
    const int start = numberOfLevel(call.rules()["game_config"]["settings"].text("dailyqStart"));
    const int level = std::max(numberOfLevel(call.body.text("level")), start + 1);
    const int ahead = levelsAhead(call, level);
    const auto given = call.kept()["given"].fields();
    Value::List kinds = settings(call)["kinds"].items();
    std::erase_if(kinds, [&](const Value& kind) {
        return level < kind.integer("from") || ahead < kind.integer("ahead") ||
               ahead > kind.integer("within", ahead) ||
               (kind.flag("endOfContinent") && !isEndOfContinent(call, level)) ||
               (kind.flag("social") && !call.hasLoggedIn()) || kind["cond"] == former ||
               std::ranges::find(given, kind["cond"], &Value::Field::second) != given.end();
    });
    return kinds;
}

Value makeTask(Call& call, const std::string& character, const Value::List& kinds) {
    const int id = nextId(call);
    const Value& kind = kinds[draw(call, "task kind", id, kinds.size())];
    const std::size_t size = draw(call, "task size", id, kind["goals"].size());
    const bool timed = call.chance("task limit", id) < settings(call).number("timedShare");
    const std::size_t rewardClass = static_cast<std::size_t>(kind.integer("class")) + size + (timed ? 1 : 0);
    const Value& rewards = settings(call)["rewards"].at(rewardClass);
    call.kept().edit("given").set(character, kind["cond"]);

    Value task =
        Value::object({{"id", id},
                       {"cha", character},
                       {"cond", kind["cond"]},
                       {"cond_op", kind["goals"].at(size)},
                       {"progress", 0},
                       {"reward", Value::list({rewards.at(draw(call, "task reward", id, rewards.size()))})}});
    if (timed) task.set("timeout", settings(call)["timeout"]);
    return task;
}

/// A free exchange begins the wait for the next one. While that runs, a video has paid, and it runs on.
double waitForExchange(Call& call) {
    const double wait = settings(call).number("questReroll");
    const double left = call.kept().number("freeAgain") - static_cast<double>(call.now);
    if (left > 0 && left <= wait) return left;
    call.kept().set("freeAgain", static_cast<double>(call.now) + wait);
    return wait;
}

Value answerTasks(Call& call) {
    const std::string event = call.body.text("event");
    if (event == "done") return Value::object({{"cooldown", call.now + settings(call).integer("cooldown")}});
    if (event != "create" && event != "timeout" && event != "roll") return refusal(Error::postDataRequired);

    Value answer = Value::object({{"quests", Value::list()}});
    for (const char* character : {"tucan", "father", "mother", "chicks"}) {
        if (!call.body["types"].has(character)) continue;
        const Value::List kinds = kindsFor(call, call.body["types"][character]);
        if (!kinds.empty()) answer.edit("quests").push(makeTask(call, character, kinds));
    }
    if (event == "roll") answer.set("questReroll", waitForExchange(call));
    return answer;
}

}  // namespace

/// The characters' tasks. The server only chooses them: the device counts, and pays.
Feature quests() {
    using enum Value::Kind;
    return {.name = "quests",
            .requests = {
                {"questsGetInfoCache", answerTasks, {{"level", text}, {"types", object}, {"event", text}}}}};
}

}  // namespace practice
