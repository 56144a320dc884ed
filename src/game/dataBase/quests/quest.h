#pragma once

#include <map>
#include <string>
#include <string_view>

namespace game {

/// What the player has done, by the names under which quests ask for it.
struct Quest {
    static void add(std::string_view key, int value = 1) { counts[std::string(key)] += value; }
    static inline std::map<std::string, int, std::less<>> counts;
};

/// The same for the events that run for a time.
struct EventDataInfo {
    static void add(std::string_view type, int value = 1) { counts[std::string(type)] += value; }
    static inline std::map<std::string, int, std::less<>> counts;
};

}  // namespace game
