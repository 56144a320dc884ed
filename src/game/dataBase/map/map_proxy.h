#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "game/dataBase/data_proxy.h"
#include "tarvex/framework/common/progress.h"

namespace game {

/// The map of one episode: its picture, and what the picture's children stand for.
class EpisodeConfig final : public platform::Object {
public:
    // The "type" of an element; all others are decorations.
    static constexpr std::string_view LAUNCHER = "launcher";
    static constexpr std::string_view NUMBER = "number";

    /// Takes an entry of the map's settings, and asks for the file of its elements.
    explicit EpisodeConfig(const platform::Value& entry);

    const std::string& compositionURN() const { return compositionURN_; }
    /// {"type", "level", "start", "commands"}; empty for an element without options.
    platform::Value getViewElementOptions(std::string_view element) const;
    /// Ends when the file of the elements has come, or has failed to.
    void waitForElements(const platform::Ref<tarvex::Progress>& progress);

private:
    void onElements(const tarvex::Result& result);

    std::string compositionURN_;
    platform::Value elements_;
    bool answered_ = false;
    std::vector<platform::Ref<tarvex::Progress>> waiting_;
};

/// What all maps have in common.
struct MapSettings {
    std::string hero, raven, playerFrame, friendFrame;  // links
    double heroFPS = 31, ravenFPS = 31, splashFPS = 40;
    /// How high above its marker the player's frame floats.
    double avatarOffsetY = 0;
    /// Of the pictures in the frames; 0: as the layout of the frame has it.
    double faceWidth = 0, faceHeight = 0;
};

/// Feathers that a level has brought, and that the map has yet to show.
struct ChicksTweenInfo {
    bool requestIsActual = false;
    std::string levelAlias;
    int prevCount = 0;
    int newCount = 0;
};

/// The settings of the maps, and what has to last from one visit of the map to the next.
class MapProxy final : public DataProxy {
public:
    /// With the order of a level: the map has shown the hero's way there.
    static constexpr std::string_view SET_ACTIVE_LEVEL = "SetActiveLevelOnMapCommand";

    void onRegister() override;

    const MapSettings& settings() const { return settings_; }
    /// Null for an episode without a map.
    EpisodeConfig* getEpisodeConfig(std::string_view episodeAlias) const;

    /// The order of the level at which the hero stands. After a win it lags behind the player's progress,
    /// until the map has played his flight. 0 before the login.
    int activeLevel() const { return activeLevel_; }
    /// That flight is under way.
    bool mapMoving = false;

    /// The booster that has just become available; empty for none.
    const std::string& presentBooster() const { return presentBooster_; }
    void initBoosterPresentation(std::string_view alias) { presentBooster_ = alias; }
    void boosterPresented() { presentBooster_.clear(); }

    ChicksTweenInfo& featherTweenInfo() { return featherTweenInfo_; }
    void initFeathersReceiveTween(std::string_view levelAlias, int prevCount, int newCount) {
        featherTweenInfo_ = {true, std::string(levelAlias), prevCount, newCount};
    }

private:
    friend class SetStartActiveLevelCommand;
    friend class SetActiveLevelOnMapCommand;

    MapSettings settings_;
    std::map<std::string, platform::Ref<EpisodeConfig>, std::less<>> episodes_;
    int activeLevel_ = 0;
    std::string presentBooster_;
    ChicksTweenInfo featherTweenInfo_;
};

class SetActiveLevelOnMapCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
};

}  // namespace game
