#pragma once

#include "game/httpProtocol/local_state.h"
#include "tarvex/utils/log.h"

namespace game {

class ProgressBuffer;

/// The player's state as it lies on the device: one flat object.
struct SavedState {
    static platform::Value write(const LocalState& state, TimeStamp now);
    static void write(const ProgressBuffer& buffer, platform::Value& file);

    /// Fills a state that has its rules data, brings impossible values into range, and counts the time away.
    static void read(const platform::Value& file, LocalState& state, TimeStamp now);
    static void read(const platform::Value& file, ProgressBuffer& buffer);
};

// A field of the state from data that cannot be trusted: a file, or a server. A value of another type leaves
// the field as it is, and the answer is false; numbers are brought into range, and broken entries of a list
// are left out.
bool readField(const platform::Value& value, bool& field);
bool readField(const platform::Value& value, int& field);
bool readField(const platform::Value& value, double& field);
bool readField(const platform::Value& value, TimeStamp& field);
bool readField(const platform::Value& value, std::string& field);
bool readField(const platform::Value& value, LocalState::Aliases& field);
bool readField(const platform::Value& value, std::vector<LocalState::Item>& field);
bool readField(const platform::Value& value, std::vector<LocalState::LevelScore>& field);
bool readField(const platform::Value& value, std::vector<LocalState::LevelStars>& field);
bool readField(const platform::Value& value, std::vector<LocalState::BonusLevel>& field);
bool readField(const platform::Value& value, std::map<std::string, int, std::less<>>& field);

/// The server's value takes the place of the field's. Answers whether it had one.
template <class Field>
bool take(const platform::Value& answer, std::string_view key, Field& field) {
    if (readField(answer[key], field)) return true;
    if (answer[key].isSet()) tarvex::log::warning("The server's answer has a wrong value at ", key);
    return false;
}

}  // namespace game
