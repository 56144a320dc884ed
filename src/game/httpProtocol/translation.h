#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "platform/core/value.h"

// The pieces that many answers share, each carried from the server's words into its block of the client
// state. What an answer lacks leaves the state alone. The rewards have their own: rewards.h.

namespace game {

/// A key that keeps its name, or takes another: `"alias"`, `{"level", "levelAlias"}`.
struct Renaming {
    constexpr Renaming(const char* same) : from(same), to(same) {}
    constexpr Renaming(std::string_view same) : from(same), to(same) {}
    constexpr Renaming(const char* before, const char* after) : from(before), to(after) {}
    std::string_view from;
    std::string_view to;
};

/// Those of the keys that are there, in this order and under their new names.
platform::Value pick(const platform::Value& source, std::initializer_list<Renaming> keys,
                     platform::Value into = platform::Value::object());

// These three take the whole answer.
void translateCoins(const platform::Value& answer, platform::Value& state);
void translateLives(const platform::Value& answer, platform::Value& state);
void translateBalloons(const platform::Value& answer, platform::Value& state);

/// Takes the answer's "ep_unlock". An empty one says that there is no gate.
platform::Value translateGate(const platform::Value& gate);

// These two take the alias of the level that is open now.
void translateOpenLevel(const platform::Value& alias, platform::Value& state);
void translateOpenMoonLevel(const platform::Value& alias, platform::Value& state);

/// A list of ids, or a text that joins them by commas.
std::vector<std::string> readIds(const platform::Value& ids);
/// The player's new totals, and the notice of maintenance that may come with them.
platform::Value readGains(const platform::Value& answer);

}  // namespace game
