#include <algorithm>
#include <cmath>

#include "server/feature.h"

// Kept: "letters", a list of {"type", "from", "due"}, with "taken" from the first answer to it until a push
// says that the game has heard one, and with "takenOn", the device, for a life or a balloon; the "device"
// that has logged in last; and "asked", the day of the last request by kind and bird.

namespace practice {

namespace {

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

template <class Condition>
void dropLetters(Call& call, Condition goes) {
    Value::List letters = call.kept()["letters"].items();
    std::erase_if(letters, goes);
    call.kept().set("letters", letters);
}

/// A life or a balloon counts once, so the device that has taken it keeps it. Help at a gate may come on
/// each.
bool isOnAnotherDevice(Call& call, const Value& letter) {
    const std::string device = call.body.text("device", call.kept().text("device"));
    const std::string taker = letter.text("takenOn");
    return !device.empty() && !taker.empty() && device != taker;
}

void write(Call& call, std::string_view type, const Value& from, double due) {
    for (const Value& letter : call.kept()["letters"].items()) {
        if (letter["type"] == type && letter["from"] == from && !isOnAnotherDevice(call, letter)) return;
    }
    // A device that has taken one, and never says so, must not keep the next from coming.
    dropLetters(call, [&](const Value& letter) { return letter["type"] == type && letter["from"] == from; });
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
        const bool isFirstToday = call.kept()["asked"].integer(request) != call.today();
        call.kept().edit("asked").set(request, call.today());
        if (reply == std::end(replies) || !isFirstToday) continue;
        const double wait = std::lerp(soonestReply, latestReply, call.chance(request, call.today()));
        write(call, reply->second, id, static_cast<double>(call.now) + wait);
    }
    return reached;
}

// ---- Gifts ----

// A letter stays until a push names it as taken. Until then each answer names all who have given, and the
// game adds those that it has not heard of: so it does no harm when an answer or a push is lost.

bool take(Call& call, const std::string& type, const Value& from) {
    Value::List letters = call.kept()["letters"].items();
    const auto found = std::ranges::find_if(
        letters, [&](const Value& letter) { return letter["type"] == type && letter["from"] == from; });
    if (found == letters.end() || isOnAnotherDevice(call, *found)) return false;
    if (!found->flag("taken")) {
        found->set("taken", true);
        if (type == "accept_life" || type == "accept_balloon") found->set("takenOn", call.body["device"]);
        std::rotate(found, found + 1, letters.end());
        call.kept().set("letters", letters);
    }
    return true;
}

/// Who has given this, and no push has said so yet; in the order of taking.
Value giversOf(Call& call, std::string_view type) {
    Value givers = Value::list();
    for (const Value& letter : call.kept()["letters"].items()) {
        if (letter["type"] == type && letter.flag("taken") && !isOnAnotherDevice(call, letter))
            givers.push(letter["from"]);
    }
    return givers;
}

Value helpAtTheGate(Call& call, const Value& from, const Value& givers) {
    const Value& player = call.snapshot();
    Value helpers = player["helpers"].items();
    for (const Value& giver : givers.items()) {
        if (!lists(helpers, giver) && helpers.size() < helpersOfAGate) helpers.push(giver);
    }
    // "accepted" alone would lock the gate again.
    if (player.text("lockedEA").empty() || !lists(helpers, from)) return Value::object();
    const Value gate = Value::object(
        {{"time_end", player["unlockETC"]}, {"alias", player["lockedEA"]}, {"helpers", helpers}});
    Value answer = Value::object({{"accepted", givers}, {"ep_unlock", gate}});
    if (helpers.size() == helpersOfAGate) answer.set("level", "level_" + std::to_string(call.level() + 1));
    return answer;
}

Value acceptMessage(Call& call) {
    const std::string type = call.body.text("alias");
    const Value& from = call.body["friends"].at(0);
    if (!take(call, type, from)) return Value::object();
    const Value givers = giversOf(call, type);
    const auto with = [&](std::string_view stock) {
        return call.snapshot().integer(stock) + static_cast<int>(givers.size());
    };
    if (type == "accept_help") return helpAtTheGate(call, from, givers);
    if (type == "accept_life") return Value::object({{"accepted", givers}, {"lives", with("lives")}});
    if (type == "accept_balloon")
        return Value::object({{"accepted", givers}, {"moon", Value::object({{"lives", with("balloons")}})}});
    Value answer = Value::object({{"accepted", Value::list({from})}});
    // One friend is enough, and the game lets itself be led on only once.
    if (type == "accept_help_moon" && !call.snapshot().text("lockedMoonEp").empty())
        answer.set("level", "moon_" + std::to_string(call.moonLevel() + 1));
    return answer;
}

Value removeMessage(Call& call) {
    dropLetters(call, [&](const Value& letter) {
        return letter["type"] == call.body["alias"] && lists(call.body["friends"], letter["from"]);
    });
    return Value::object();
}

void hearWhatWasTaken(Call& call) {
    // A push that is repeated does not mean the bird's next letter.
    dropLetters(call, [&](const Value& letter) {
        return letter.flag("taken") && !isOnAnotherDevice(call, letter) &&
               lists(call.body["takenMessages"], letter.text("type") + '/' + letter["from"].asText());
    });
}

// ---- The post, which comes only with a login ----

/// Not on his first day: there is enough to see.
void writeUnasked(Call& call) {
    const Value& birds = call.body["friends"];
    if (birds.size() == 0) return;  // the game does not know them yet, and logs in again
    const bool isNewDay = call.hasLoggedIn() && call.kept().integer("writtenOn") != call.today();
    call.kept().set("writtenOn", call.today());
    if (!isNewDay) return;

    const auto turn = static_cast<std::size_t>(std::max(call.kept().integer("turn"), 0));
    const Value& from = birds.at(turn % birds.size());
    const std::size_t kinds = call.moonLevel() > 1 ? 5 : 3;
    if (call.isBird(from)) write(call, unasked[turn % kinds], from, 0);
    call.kept().set("turn", turn + 1);
}

/// Whom he may not send a life, or ask for one or for help, as he has done so today.
Value penaltiesOf(const Call& call, const Value& asked) {
    constexpr std::pair<const char*, const char*> codes[]{
        {"send_life", "sl"}, {"send_life_ask", "sa"}, {"send_help_me", "sh"}};
    Value friends = Value::list();
    for (const Value& id : call.body["friends"].items()) {
        Value penalties = Value::list();
        for (const auto& [kind, code] : codes) {
            if (asked.integer(std::string(kind) + '/' + id.asText()) == call.today()) penalties.push(code);
        }
        friends.push(Value::object({{"id", id}, {"penalties", penalties}}));
    }
    return friends;
}

void deliver(Call& call, Value& answer) {
    call.kept().set("device", call.body.text("device"));
    answer.set("friends", penaltiesOf(call, call.kept()["asked"]));
    const bool atGate = !call.snapshot().text("lockedEA").empty();
    const bool atCrow = !call.snapshot().text("lockedMoonEp").empty();
    dropLetters(call, [&](const Value& letter) {
        return (letter["type"] == "accept_help" && !atGate) ||
               (letter["type"] == "accept_help_moon" && !atCrow);
    });
    writeUnasked(call);
    answer.set("messages", Value::object());  // an empty post is told, too
    for (const Value& letter : call.kept()["letters"].items()) {
        const double wait = letter.number("due") - static_cast<double>(call.now);
        const bool isThere = wait <= 0 || wait > latestReply;  // or the clock was set back
        if (isThere && !isOnAnotherDevice(call, letter))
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
            .onLogin = deliver,
            .onPush = hearWhatWasTaken};
}

}  // namespace practice
