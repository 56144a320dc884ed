#pragma once

#include <map>
#include <string>
#include <string_view>

#include "game/dataBase/map/map_proxy.h"

namespace game {

/// The settings of the moon's screen, and what has to last from one visit to the next. The player's way
/// there is in `MoonProxy`.
class MoonMediatorProxy final : public DataProxy {
public:
    void onRegister() override;

    const MapSettings& settings() const { return settings_; }
    const std::string& cloudsURN() const { return cloudsURN_; }
    /// Null for an episode without a picture. Its elements have "level" (a crow), "chest" or "treasure".
    EpisodeConfig* getEpisodeConfig(std::string_view moonEpisodeAlias) const;

    /// The level at which the hero stands. It lags behind the player's progress until his flight begins.
    std::string heroLevelPosition;
    /// The window of the lock opens by itself only once.
    bool lockWinShowed = false;
    /// An episode's treasure has been paid, and not shown yet.
    bool needShowTreasure = false;
    /// The server has told of the friends' levels here; until then each visit asks for them.
    bool friendsLoaded = false;

private:
    MapSettings settings_;
    std::string cloudsURN_;
    std::map<std::string, platform::Ref<EpisodeConfig>, std::less<>> episodes_;
};

}  // namespace game
