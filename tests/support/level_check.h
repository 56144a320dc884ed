#pragma once

#include <string>

#include "platform/app/files.h"
#include "support/scripted_player.h"

/// What the game asks of its levels: the scripted player, with the hand of a beginner, wins most of its
/// games, but not all.
struct LevelCheck {
    static constexpr double tremor = 0.03;
    static constexpr bool fair(int winsInPerCent) { return winsInPerCent >= 50 && winsInPerCent <= 95; }

    /// A level of the game's content; absent when there is none.
    static platform::Value design(const std::string& alias) {
        const auto bytes =
            platform::Files::read(platform::Files::contentFolder() / "levels" / (alias + ".json"));
        if (!bytes) return {};
        return platform::parseJson({reinterpret_cast<const char*>(bytes->data()), bytes->size()});
    }
};
