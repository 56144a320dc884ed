#pragma once

#include <map>
#include <string>
#include <string_view>

#include "game/dataBase/data_proxy.h"

namespace game {

class EpisodeData;

/// What the planet remembers while its screen is away, and its settings ("settings/lobby.json").
class PlanetProxy final : public DataProxy {
public:
    void onRegister() override;

    /// The script of the decorations of this name; absent when they have none.
    const platform::Value& getElementConfig(std::string_view name) const { return settings_[name]; }
    /// Whether the player has seen this episode's land wake up. What he had reached at the start counts.
    bool isShown(std::string_view episodeAlias) const;
    void prepareMarkersStates();
    /// The player finds his way on the planet: since the lesson that leads there, or since his first gate.
    static bool isKnown();
    /// The last unlocked one, or the next while he waits at its gate. Null before the login.
    EpisodeData* heroEpisode() const;

    /// By alias; see `isShown`.
    std::map<std::string, bool, std::less<>> episodes;
    /// The planet opens on this one.
    std::string targetContinent;
    /// The start-up has queued its windows. Until then nothing wakes up, since one might cover it.
    bool windowsReadyFlag = false;
    /// The planet is to show the gate before this episode as it opens.
    std::string openingGate;
    /// Cleared while the windows of a finished episode are on their way.
    bool showEpisodeMarker = true;

private:
    platform::Value settings_;
};

}  // namespace game
