/*
 * Builds the requests for messages between friends and turns the answers into client state.
 * Sending looks its type up in outgoing, for the name on the wire and the permission it uses up.
 * Accepting removes the messages, counts those that are new to this device, and lets the matching
 * handler in gifts change the client state and the local state together before the latter is
 * saved. A new type that gives something needs an entry in gifts, and a new type to send needs one
 * in outgoing.
 */
#include "game/httpProtocol/requests/messages.h"

#include "game/game_notifications.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/support_record.h"
#include "game/httpProtocol/translation.h"
#include "game/lookup.h"
#include "game/proxies.h"
#include "platform/core/clock.h"
#include "tarvex/utils/string_utility.h"

namespace game {

using platform::Value;

namespace {

// A kind of message the player can send: its type in the client, its alias in the request, and the
// field that turns false for each friend it went to. In the table below only SEND_HELP_ASK changes
// its name: send_help_ask goes out as send_help_me.
struct Outgoing {
    std::string_view type;
    std::string_view onTheWire;
    std::string_view spentPermission;
};

constexpr Outgoing outgoing[]{
    {SendType::SEND_HELP_ASK, "send_help_me", "availableHelpEpisode"},
    {SendType::SEND_LIFE_ASK, "send_life_ask", "availableAskLife"},
    {SendType::SEND_LIFE, "send_life", "availableSendLife"},
    {SendType::SEND_HELP_ASK_MOON, "send_help_me_moon", "availableHelpMoon"},
    {SendType::SEND_BALLOON_ASK, "send_balloon_ask", "availableAskBalloon"},
    {SendType::SEND_BALLOON, "send_balloon", "availableSendBalloon"},
};

const Outgoing* outgoingOf(std::string_view type) { return findBy(outgoing, &Outgoing::type, type); }

/// The server's total is that of a push which may have been the last to arrive long ago: what was spent since
/// then would come back with it, so only the gifts are added here. False when it names none.
bool takeGifts(int gifts, const Value& total, LocalState::Stock stock) {
    // A missing total reads as -1 and is refused like a negative one, while 0 counts as named.
    if (total.asInt(-1) < 0) return false;
    const TimeStamp now = platform::Clock::epochMs();
    // Growth that is due is settled on the old count before the gifts are added, and catchUp then
    // runs again on the new one. A count of 2 and one gift make 3 before that second call,
    // whatever total the server names.
    stock.catchUp(now);
    stock.count += gifts;
    stock.catchUp(now);
    return true;
}

void takeLife(const Value& answer, int gifts, LocalState& local, Value& state) {
    if (!takeGifts(gifts, answer["lives"], local.earth())) return;
    state.edit("lives").set("lives", local.lives);
    if (answer.has("life_time")) state.edit("lives").set("life_time", answer["life_time"]);
}

void takeBalloon(const Value& answer, int gifts, LocalState& local, Value& state) {
    const Value& moon = answer["moon"];
    translateCoins(answer, state);
    // Without a total only the count is skipped; coins and times are still taken over, whereas
    // takeLife then writes nothing at all.
    if (takeGifts(gifts, moon["lives"], local.moon()))
        state.edit("balloons").set("balloons_count", local.balloons);
    if (moon.has("life_time")) state.edit("balloons").set("balloons_time", moon["life_time"]);
    if (moon.has("unlim")) state.edit("balloons").set("balloons_unlimit_time", moon["unlim"]);
}

void takeHelp(const Value& answer, int, LocalState& local, Value& state) {
    // A full gate takes precedence over the bare list of accepted friends.
    if (const Value& gate = answer["ep_unlock"]; gate.isObject()) {
        if (const Value told = translateGate(gate); told.size() > 0) state.set("ep_unlock", told);
    } else if (answer.has("accepted")) {
        state.edit("ep_unlock").set("helpers", answer["accepted"]);
    }
    // Read back from the client state, so the helpers reach the local state whichever branch
    // supplied them. The local list is replaced, not extended, and stays as it is when no list
    // came.
    if (const Value& helpers = state["ep_unlock"]["helpers"]; helpers.isList()) {
        local.helpers.clear();
        for (const Value& id : helpers.items()) local.helpers.push_back(tarvex::toText(id));
    }
    translateOpenLevel(answer["level"], state);
}

void takeMoonHelp(const Value& answer, int, LocalState& local, Value& state) {
    // Only the first accepted friend becomes the helper.
    if (answer["accepted"].size() > 0) state.edit("moon_helper").set("helper", answer["accepted"].at(0));
    // Who has got past meanwhile is not led one level further.
    if (!answer.has("level") || local.lockedMoonEpisode.empty()) return;
    translateOpenMoonLevel(answer["level"], state);
    local.passMoonLock();
}

struct Gift {
    std::string_view type;
    /// `gifts`: how many are new to this device.
    void (*take)(const Value& answer, int gifts, LocalState& local, Value& state);
};

// A type without an entry, such as ACCEPT_LIFE_ASK, gives the player nothing: its messages are
// only removed.
constexpr Gift gifts[]{
    {SrvAcceptMessageType::ACCEPT_LIFE, takeLife},
    {SrvAcceptMessageType::ACCEPT_BALLOON, takeBalloon},
    {SrvAcceptMessageType::ACCEPT_HELP, takeHelp},
    {SrvAcceptMessageType::ACCEPT_HELP_MOON, takeMoonHelp},
};

}  // namespace

std::string takenMessage(std::string_view type, const Value& sender) {
    return std::string(type) + '/' + tarvex::toText(sender);
}

// Type accept_life and sender 1002 give {"messagesData": {"remove": [{"type": "accept_life",
// "friendID": 1002}]}}.
Value messagesRemoved(std::string_view type, const Value& senders) {
    Value gone = Value::list();
    for (const Value& id : senders.items()) gone.push(Value::object({{"type", type}, {"friendID", id}}));
    return Value::object({{"messagesData", Value::object({{"remove", gone}})}});
}

Value MessageRequest::prepareRequestData(std::string_view type, const std::vector<std::string>& friends) {
    return Value::object({{SEND_TYPE, type}, {RECIPIENTS, toValue(friends)}});
}

Value RequestAcceptMessage::packing(const Value& data) const {
    return MessageRequest::packing(data).set("device", OfflineProxy::get().deviceId);
}

Value RequestAcceptMessage::response(const Value& answer) {
    Value state = messagesRemoved(type(), answer["accepted"]);
    OfflineProxy& local = OfflineProxy::get();
    int newGifts = 0;
    // Each id is recorded as soon as it is counted, so one that stands twice in the answer, or
    // comes again later, yields a single gift.
    for (const Value& id : answer["accepted"].items()) {
        std::string taken = takenMessage(type(), id);
        if (contains(local.takenMessages, taken)) continue;
        local.takenMessages.push_back(std::move(taken));
        ++newGifts;
    }
    const Gift* const gift = findBy(gifts, &Gift::type, type());
    // Called even with no new gifts, since the answer may still bring times, helpers or an opened
    // level.
    if (gift) gift->take(answer, newGifts, local, state);
    // Saved after the handler, so that the taken message and its gift are stored together. Saved
    // earlier, the message could be remembered while its gift was lost.
    local.save();
    send(GameNotifications::SAVE_ITEMS_INFO_IN_LOG,
         platform::make<SupportObjectLog>("RequestAcceptMessage", answer, gift ? &local : nullptr));
    return state;
}

/// Whatever the server says, the player has thrown it away.
Value RequestRemoveMessage::response(const Value&) {
    return messagesRemoved(type(), requestData()[RECIPIENTS]);
}

Value RequestSendMessage::packing(const Value& data) const {
    Value body = MessageRequest::packing(data);
    // A type that is not in the table, such as INVITE, goes out without an alias.
    if (const Outgoing* kind = outgoingOf(data.text(SEND_TYPE))) {
        body.set(SEND_TYPE, kind->onTheWire);
    } else {
        body.erase(SEND_TYPE);
    }
    return body;
}

Value RequestSendMessage::response(const Value& answer) {
    const Outgoing* kind = outgoingOf(type());
    Value friends = Value::object();
    // The answer lists the friends concerned. For send_life and the id 1002 the entry is "1002":
    // {"id": 1002, "availableSendLife": false}; for an unknown type it holds only the id.
    for (const Value& id : answer.items()) {
        Value& entry = friends.edit(tarvex::toText(id));
        entry.set("id", id);
        if (kind) entry.set(kind->spentPermission, false);
    }
    return Value::object({{"friends", friends}});
}

}  // namespace game
