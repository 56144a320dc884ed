/*
 * Gives a feature its view of one request. A Call keeps little itself: it reaches through to the
 * State for memory, debts and content, and derives levels and chances from what it finds there.
 */
#include "server/feature.h"

#include <algorithm>
#include <charconv>

#include "platform/app/codec.h"
#include "server/state.h"

namespace practice {

int numberOfLevel(const std::string& alias) {
    constexpr int beyondAnyMap = 1'000'000;
    int number = 1;
    // from_chars leaves the number at 1 when it finds no digits or a value too large for an int.
    // Without a "_", npos + 1 wraps to 0, the start of the text.
    std::from_chars(alias.data() + (alias.rfind('_') + 1), alias.data() + alias.size(), number);
    return std::clamp(number, 1, beyondAnyMap);
}

bool lists(const Value& list, const Value& item) { return std::ranges::count(list.items(), item) > 0; }

// The body and the feature's name are only referred to, so both must outlive the Call.
Call::Call(State& state, std::string_view feature, const Value& sent, std::int64_t time, bool again)
    : body(sent), now(time), isRetry(again), state_(state), feature_(feature) {}

Value& Call::kept() { return state_.memory.features.edit(feature_); }
Value& Call::snapshot() { return state_.memory.snapshot; }

int Call::level() { return numberOfLevel(snapshot().text("curentLvl")); }
int Call::moonLevel() { return numberOfLevel(snapshot().text("curentLvlMoon")); }

bool Call::hasLoggedIn() const { return state_.memory.hasLoggedIn; }
const std::string& Call::sessionKey() const { return state_.memory.key; }

void Call::owe(std::string_view key, Value value) {
    state_.memory.owed.set(key, std::move(value));
    // The new value has not been told yet; with the old mark left, a push could settle it before
    // any login carried it.
    state_.memory.told.erase(key);
}

const Value& Call::owed(std::string_view key) const { return state_.memory.owed[key]; }

double Call::chance(std::string_view subject, std::int64_t number) const {
    const std::string text = state_.memory.seed + '/' + std::string(subject) + '/' + std::to_string(number);
    const std::string digest = platform::sha1(platform::bytesOf(text));
    // Eight hex digits are 32 bits, scaled to stay below 1: "80000000" gives .5.
    return static_cast<double>(std::stoul(digest.substr(0, 8), nullptr, 16)) * 0x1.0p-32;
}

const Value& Call::content(std::string_view file) const { return state_.content(file); }
const platform::Path& Call::folder() const { return state_.folder(); }

bool Call::isBird(const Value& id) const {
    return std::ranges::any_of(birds().items(), [&](const Value& bird) { return bird["id"] == id; });
}

Value refusal(Error code) { return Value::object({{"error", static_cast<int>(code)}}); }

}  // namespace practice
