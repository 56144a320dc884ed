#pragma once

#include <map>
#include <string>
#include <string_view>

#include "platform/app/files.h"
#include "platform/core/value.h"

namespace practice {

/// All that the server knows of its one player.
struct Memory {
    std::string key;
    std::string seed;
    bool hasLoggedIn = false;
    platform::Value snapshot = platform::Value::object();
    platform::Value owed = platform::Value::object();
    platform::Value told = platform::Value::object();  // what a login has carried of that since the last push
    platform::Value features = platform::Value::object();

    bool operator==(const Memory&) const = default;
};

/// The memory with its file, and the game's content.
class State {
public:
    /// Starts afresh when there is nothing to read; with `fixedChances` every new player has the same luck.
    State(platform::Path folder, bool fixedChances);

    Memory memory;

    /// Writes the memory when it has changed. Where that fails it is as last saved again.
    bool save();
    void forgetChanges() { memory = saved_; }

    const platform::Value& content(std::string_view file);
    const platform::Path& folder() const { return folder_; }

private:
    platform::Path folder_;
    platform::SavedFile file_;
    Memory saved_;
    bool isOnDisk_ = false;
    std::map<std::string, platform::Value, std::less<>> content_;
};

}  // namespace practice
