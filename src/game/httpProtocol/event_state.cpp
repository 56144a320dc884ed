/*
 * Keeps a rating event going in the player's state while the server is away, and reconciles it
 * with what the server says later. EventState holds only a reference; the data is the server's
 * block, to which the device adds its own keys. Points raise the score through count, confirm
 * records the server's part, and take merges a new block without losing the rest. At the end win
 * stores the rewards, takePrize hands them out and close leaves only a trace of the event.
 */
#include "game/httpProtocol/event_state.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "game/httpProtocol/translation.h"
#include "game/lookup.h"

namespace game {

using platform::Value;

namespace {

// Of the server's block.
constexpr std::string_view typeKey = "type", hostKey = "cha", startKey = "start", secondsKey = "end",
                           scoreKey = "score", rivalsKey = "top";
// What the device adds to it: the part of "score" that the server knows of, the progress panel, and when the
// last event began whose prize was taken.
constexpr std::string_view confirmedKey = "confirmed", doubtKey = "inDoubt", panelKey = "panel",
                           takenKey = "taken";
constexpr std::string_view collectedKey = "collected";
constexpr std::string_view noType = "empty";

Value asList(const Value& value) { return value.isList() ? value : Value::list(); }

int sumOf(int score, int points) {
    // Adds no more than the room that is left and nothing for negative points. The score must not
    // be negative, or the subtraction would overflow.
    return score + std::clamp(points, 0, std::numeric_limits<int>::max() - score);
}

/// Not every server tells when an event starts.
bool isLater(const Value& block, double start) { return start > 0 && block.number(startKey) > start; }

}  // namespace

bool EventsDataAliases::isType(std::string_view type) { return contains(TYPES, type); }

EventState LocalState::event() { return EventState(*this); }

// ---- Where it stands ----

EventState::Stage EventState::stage(TimeStamp now) const {
    if (type().empty()) return Stage::none;
    if (seconds(now) > 0) return Stage::running;
    return isTaken(state_.offlineEventData) ? Stage::taken : Stage::over;
}

bool EventState::isSame(const Value& block) const {
    const Value& mine = state_.offlineEventData;
    // With a start of 100 here, a block of the same type that starts at 200 is another event. If
    // no start is known here, the type alone decides.
    return block[typeKey] == mine[typeKey] && !isLater(block, mine.number(startKey));
}

bool EventState::isTaken(const Value& block) const {
    return block[typeKey] == state_.gotEventReward &&
           !isLater(block, state_.offlineEventData.number(takenKey));
}

std::string EventState::type() const {
    const std::string type = state_.eventEnable ? state_.offlineEventData.text(typeKey) : "";
    return EventsDataAliases::isType(type) ? type : "";
}

std::string EventState::character() const { return state_.offlineEventData.text(hostKey); }

int EventState::score() const { return std::max(state_.offlineEventData.integer(scoreKey), 0); }

int EventState::unreported() const {
    // Score 50 with 30 confirmed leaves 20; a server that is ahead leaves 0, not a negative
    // number.
    return std::max(score() - state_.offlineEventData.integer(confirmedKey), 0);
}

bool EventState::isInDoubt() const { return state_.offlineEventData.flag(doubtKey); }

const Value& EventState::rivals() const { return state_.offlineEventData[rivalsKey]; }

const Value& EventState::getTopUserById(int id) const {
    std::size_t place = 0;
    while (place < rivals().size() && rivals().at(place)["i"] != Value(id)) ++place;
    return rivals().at(place);
}

const Value& EventState::panel() const { return state_.offlineEventData[panelKey]; }

Value EventState::block(TimeStamp now) const {
    Value block = state_.offlineEventData;
    // The stored number is from the block's arrival, so it is replaced by what is left now.
    return block.set(secondsKey, seconds(now));
}

// ---- What happens to it ----

void EventState::take(Value block, TimeStamp now) {
    // A reference into the state: whatever is needed of the old block must be read before the new
    // one is moved in below.
    const Value& mine = state_.offlineEventData;
    const bool goesOn = isSame(block);
    // Once the confirmed part has come along, the merging below is skipped and the points stay as
    // they are.
    if (goesOn && !block.has(scoreKey))
        block = pick(mine, {scoreKey, confirmedKey, doubtKey}, std::move(block));
    if (!block.has(confirmedKey)) {
        const int known = std::max(block.integer(scoreKey), 0);
        // With score 50, 30 confirmed and 45 from the server, the 20 due come on top: 65. In
        // doubt, the 45 may already contain them, so nothing is added and the larger number, 50,
        // stands.
        const int due = goesOn && mine.has(confirmedKey) && !isInDoubt() ? unreported() : 0;
        block.set(confirmedKey, known);
        block.set(scoreKey, goesOn ? std::max(sumOf(known, due), score()) : known);
    }
    // If no start is known, one just before the running event is assumed: a start of 200 gives
    // 199, so isTaken sees the event as later and not as taken.
    double taken = mine.number(takenKey);
    // This device has never heard when that one began; but one that still runs is another.
    if (taken <= 0 && block.number(secondsKey) > 0) taken = block.number(startKey) - 1;
    block.set(takenKey, taken);
    // The panel is stored by setPanel and would otherwise go with the old block.
    if (goesOn && panel().isObject()) block.set(panelKey, panel());
    if (!block.has(hostKey)) block.set(hostKey, character());

    state_.offlineEventData = std::move(block);
    state_.eventEnable = true;
    state_.eventTimeEndCount = std::max(state_.offlineEventData.integer(secondsKey), 0);
    state_.eventTimeStamp = now;
    // A type that stays is told apart by its start, through takenKey.
    if (state_.gotEventReward != type()) state_.gotEventReward = noType;
}

void EventState::count(int points) { state_.offlineEventData.set(scoreKey, sumOf(score(), points)); }

void EventState::confirm(int serverScore) {
    state_.offlineEventData.set(confirmedKey, serverScore);
    // Never lowers the score: 50 here and 45 there leave 5 to report.
    state_.offlineEventData.set(scoreKey, std::max(score(), serverScore));
}

void EventState::setInDoubt(bool inDoubt) { state_.offlineEventData.set(doubtKey, inDoubt); }

void EventState::updateRivals(const Value& scores) {
    // A rival whom the news leaves out keeps his score, and nobody is added.
    for (std::size_t i = 0; i < rivals().size(); ++i) {
        const auto& news = scores.items();
        const auto his =
            std::ranges::find(news, rivals().at(i)["i"], [](const Value& one) { return one["i"]; });
        if (his != news.end()) state_.offlineEventData.edit(rivalsKey).edit(i).set("s", his->number("s"));
    }
}

/// The prizes are paid here, so the server may not know that one was taken.
void EventState::setPanel(Value block) {
    // Prizes taken here are joined with the server's: 10 and 20 with 10 and 30 give 10, 20 and 30.
    Value collected = asList(panel()[collectedKey]);
    for (const Value& count : block[collectedKey].items()) {
        if (!contains(collected.items(), count)) collected.push(count);
    }
    block.set(collectedKey, collected);
    state_.offlineEventData.set(panelKey, std::move(block));
}

void EventState::setCollected(const Value& thresholds) {
    if (panel().isObject()) state_.offlineEventData.edit(panelKey).set(collectedKey, asList(thresholds));
}

Value EventState::takeSection(const Value& count) {
    Value collected = asList(panel()[collectedKey]);
    if (!count.isNumber() || count.asNumber() > score() || contains(collected.items(), count)) return {};
    for (const Value& section : panel()["template"]["sections"].items()) {
        if (section["count"] != count) continue;
        const Value rewards = section["rewards"];
        // Marked as collected before the rewards go out, so a second call gets nothing. They are
        // taken out first because this edits the panel being looped over, and the loop is left
        // right after.
        setCollected(collected.push(count));
        return rewards;
    }
    return {};
}

bool EventState::awaitsResultOf(std::string_view type, TimeStamp now) const {
    if (!this->type().empty() && this->type() != type) return false;
    // While one of the same type as the last runs, it can only be the last one's.
    return state_.gotEventReward != type || stage(now) == Stage::over;
}

void EventState::win(const Value& rewards) { state_.offlineEventReward = asList(rewards); }

// Leaves an empty list, so the rewards are handed out once.
Value EventState::takePrize() { return std::exchange(state_.offlineEventReward, Value::list()); }

void EventState::close(std::string_view type) {
    state_.gotEventReward = type;
    state_.eventTimeEndCount = 0;
    state_.eventTimeStamp = 0;
    state_.gotEventInfo = false;
    // Only the start is kept, against which isTaken measures later blocks. A prize not yet fetched
    // by takePrize is dropped below.
    state_.offlineEventData = Value().set(takenKey, state_.offlineEventData.number(startKey));
    state_.offlineEventReward = Value::list();
}

bool EventState::markTold() { return !std::exchange(state_.gotEventInfo, true); }

}  // namespace game
