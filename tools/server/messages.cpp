#include <algorithm>
#include <cmath>

#include "server/feature.h"

// Kept: "letters", a list of {"type", "from", "due"}; "asked", the day of the last request by kind and bird;
// "answers", what was said to each letter taken since the login.

namespace practice {

namespace {

constexpr int mostLives = 5;
constexpr std::size_t helpersOfAGate = 3;
constexpr double soonestReply = 2 * 60, latestReply = 10 * 60;

constexpr std::pair<std::string_view, std::string_view> replies[]{
    {"send_life_ask", "accept_life"},
    {"send_balloon_ask", "accept_balloon"},
    {"send_help_me", "accept_help"},
    {"send_help_me_moon", "accept_help_moon"},
};
/// What the birds write by themselves, in turn; the last two only to one who has been to the moon.
constexpr std::string_view unasked[]{"accept_life", "accept_life_ask", "accept_helping", "accept_balloon_ask",
                                     "accept_helping_moon"};

/// Answers how many have gone.
template <class Condition>
std::size_t dropLetters(Call& call, Condition goes) {
    Value::List letters = call.kept()["letters"].items();
    const std::size_t gone = std::erase_if(letters, goes);
    call.kept().set("letters", letters);
    return gone;
}

bool drop(Call& call, const Value& type, const Value& from) {
    return dropLetters(call, [&](const Value& letter) {
               return letter["type"] == type && letter["from"] == from;
           }) > 0;
}

void write(Call& call, std::string_view type, const Value& from, double due) {
    for (const Value& letter : call.kept()["letters"].items()) {
        if (letter["type"] == type && letter["from"] == from) return;
    }
    call.kept().edit("letters").push(
        Value::object({{"type", type}, {"from", from}, {"due", std::floor(due)}}));
}

Value sendMessage(Call& call) {
    const std::string kind = call.body.text("alias");
    const auto* reply = std::ranges::find(replies, kind, [](const auto& pair) { return pair.first; });
    Value reached = Value::list();
    for (const Value& id : call.body["friends"].items()) {
        if (!call.isBird(id)) continue;
        reached.push(id);
        const std::string request = kind + '/' + id.asText();
        if (reply == std::end(replies) || call.kept()["asked"].integer(request) == call.today()) continue;
        call.kept().edit("asked").set(request, call.today());
        const double wait = std::lerp(soonestReply, latestReply, call.chance(request, call.today()));
        write(call, reply->second, id, static_cast<double>(call.now) + wait);
    }
    return reached;
}

// ---- Gifts ----

int oneMore(Call& call, std::string_view stock) {
    const int before = call.snapshot().integer(stock);
    const int total = before < mostLives ? before + 1 : before;
    call.snapshot().set(stock, total);
    return total;
}

bool waitsAt(Call& call, std::string_view gate) { return !call.snapshot().text(gate).empty(); }

void helpAtTheGate(Call& call, const Value& from, Value& answer) {
    Value& player = call.snapshot();
    if (std::ranges::count(player["helpers"].items(), from) == 0) player.edit("helpers").push(from);
    answer.set("ep_unlock", Value::object({{"time_end", player["unlockETC"]},
                                           {"alias", player["lockedEA"]},
                                           {"helpers", player["helpers"]}}));
    if (player["helpers"].size() < helpersOfAGate) return;
    answer.set("level", "level_" + std::to_string(call.level() + 1));
    player.set("lockedEA", "");
}

Value take(Call& call, const std::string& type, const Value& from) {
    Value answer = Value::object({{"accepted", Value::list({from})}});
    if (type == "accept_life") answer.set("lives", oneMore(call, "lives"));
    if (type == "accept_balloon") answer.edit("moon").set("lives", oneMore(call, "balloons"));
    if (type == "accept_help") {
        // "accepted" alone would lock the gate again.
        if (!waitsAt(call, "lockedEA")) return Value::object();
        helpAtTheGate(call, from, answer);
    }
    if (type == "accept_help_moon" && waitsAt(call, "lockedMoonEp")) {
        answer.set("level", "moon_" + std::to_string(call.moonLevel() + 1));
        call.snapshot().set("lockedMoonEp", "");
    }
    return answer;
}

Value acceptMessage(Call& call) {
    const std::string type = call.body.text("alias");
    const Value& from = call.body["friends"].at(0);
    const std::string letter = type + '/' + from.asText();
    if (drop(call, type, from)) {
        const Value answer = take(call, type, from);
        call.kept().edit("answers").set(letter, answer);
    }
    const Value& answer = call.kept()["answers"][letter];
    return answer.isObject() ? answer : Value::object();
}

Value removeMessage(Call& call) {
    for (const Value& from : call.body["friends"].items()) drop(call, call.body["alias"], from);
    return Value::object();
}

// ---- The post, which comes only with a login ----

/// Not on his first day: there is enough to see.
void writeUnasked(Call& call) {
    const Value& birds = call.body["friends"];
    const bool isNewDay = call.hasLoggedIn() && call.kept().integer("writtenOn") != call.today();
    call.kept().set("writtenOn", call.today());
    if (!isNewDay || birds.size() == 0) return;

    const auto turn = static_cast<std::size_t>(std::max(call.kept().integer("turn"), 0));
    const Value& from = birds.at(turn % birds.size());
    const std::size_t kinds = call.moonLevel() > 1 ? 5 : 3;
    if (call.isBird(from)) write(call, unasked[turn % kinds], from, 0);
    call.kept().set("turn", turn + 1);
}

void deliver(Call& call, Value& answer) {
    call.kept().erase("answers");
    const bool atGate = waitsAt(call, "lockedEA"), atCrow = waitsAt(call, "lockedMoonEp");
    dropLetters(call, [&](const Value& letter) {
        return (letter["type"] == "accept_help" && !atGate) ||
               (letter["type"] == "accept_help_moon" && !atCrow);
    });
    writeUnasked(call);
    for (const Value& letter : call.kept()["letters"].items()) {
        const double wait = letter.number("due") - static_cast<double>(call.now);
        if (wait <= 0 || wait > latestReply)  // or the clock was set back
            answer.edit("messages").edit(letter.text("type")).push(letter["from"]);
    }
}

}  // namespace

/// The birds answer requests after a few minutes, once a day, and write one letter a day by themselves.
Feature messages() {
    using enum Value::Kind;
    const std::vector<Request::Field> ofALetter{{"key", text}, {"alias", text}, {"friends", list}};
    return {.name = "messages",
            .requests = {{"sendMessage", sendMessage, {{"key", text}, {"friends", list}}},
                         {"acceptMessage", acceptMessage, ofALetter},
                         {"removeMessage", removeMessage, ofALetter}},
            .onLogin = deliver};
}

}  // namespace practice
