#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "game/views/kits.h"
#include "game/views/world/screen_switch.h"
#include "game/views/world/traveller.h"
#include "game/views/world/world_screen.h"

namespace game {

class ChestController;
class EpisodeConfig;
class EpisodeData;
class LevelData;
class LockCrowOnMoon;
class MoonActorsController;
class MoonLevelMarker;
class MoonTreasureController;

/// The moon: all its episodes as one tall picture to drag, the first at the bottom. Those above the hero's
/// lie under clouds until he gets there.
class MoonMediator final : public WorldScreen {
public:
    static constexpr std::string_view NAME = "MoonLayer";
    static constexpr double CLOUDS_SECONDS = 2;

    explicit MoonMediator(platform::Ref<tarvex::Progress> built = {});
    ~MoonMediator() override;
    bool isMoon() const override { return true; }
    void dispose() override;

    /// The clouds over the episode of this order drift apart, and its first crow goes. False without clouds.
    bool openEpisode(int episodeID);
    /// Null for no level, and for one without a marker.
    MoonLevelMarker* markerOf(const LevelData* level) const;
    /// What the hero must not hide.
    Sights sights() const;
    /// The y of its upper edge within the land.
    static double topOf(const EpisodeData& episode);

private:
    void load(tarvex::Progress& loading) override;
    void build() override;

    platform::Ref<tarvex::Composition2D> buildEpisode(const EpisodeData& episode);
    void buildElement(platform::DisplayObject& element, const platform::Value& options,
                      const EpisodeData& episode);
    platform::Ref<tarvex::Composition2D> buildClouds(const EpisodeData& episode);
    void onDataUpdated();
    void onLanguageChanged();

    Kits kits_;
    std::vector<platform::Ref<tarvex::Composition2D>> lands_;     // of the episodes
    std::map<int, platform::Ref<tarvex::Composition2D>> clouds_;  // by the episode's order
    std::map<std::string, platform::Ref<MoonLevelMarker>> markers_;
    std::vector<platform::Ref<LockCrowOnMoon>> crows_;
    std::vector<platform::Ref<ChestController>> chests_;
    std::vector<platform::Ref<MoonTreasureController>> treasures_;
    platform::Ref<MoonActorsController> actors_;
};

/// On "OpenMoon". A treasure that has been won, and the tasks that block the way, are shown on arrival.
class OpenMoonCommand final : public ScreenSwitchCommand {
public:
    OpenMoonCommand();

private:
    void onSplashRegistered() override;
    void openScreen(const platform::Ref<tarvex::Progress>& built) override;
    void onArrival() override;
};

}  // namespace game
