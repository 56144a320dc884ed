#pragma once

#include <map>
#include <string>
#include <string_view>

#include "game/views/map/map_camera.h"
#include "game/views/world/traveller.h"
#include "game/views/world/world_screen.h"
#include "platform/app/timers.h"
#include "platform/core/guard.h"

namespace game {

class BonusLevelSpot;
class ChestController;
class EpisodeConfig;
class EpisodeData;
class FeathersReceiveTween;
class LevelData;
class MapChicks;
class MapToucan;
class MapFriends;
class MapProxy;
class MapRepairs;
class MiniDialogs;

/// What stands for one level on the map; either may be missing.
struct LevelGroup {
    platform::Ref<tarvex::Composition2D> launcher;
    platform::Ref<tarvex::Composition2D> numplate;
};

/// The map of the world's target episode: a picture to drag, with a marker for each level, the hero on the
/// level that he has reached and the raven on the next. It is built anew for every visit ("OpenMap").
///
/// After a win it plays the advance: the raven gives way, the new marker bursts open, the hero flies there,
/// and the new level's window opens. Input is off meanwhile.
class MapMediator final : public WorldScreen {
public:
    static constexpr std::string_view NAME = "MapMediator";

    explicit MapMediator(platform::Ref<tarvex::Progress> built = {});
    ~MapMediator() override;
    void dispose() override;

    /// Moves the map, as far as its edges allow.
    void updateMapPos(double dx, double dy);
    /// Brings a point of the map to the middle of the stage: at once, or before the player's eyes.
    void onMetaMove(double x, double y);
    void glideTo(platform::Point onMap);
    /// Empty for a level that is not on this map.
    LevelGroup& getLevelGroup(const std::string& levelAlias) { return groups_[levelAlias]; }

private:
    void load(tarvex::Progress& loading) override;
    void build() override;
    void opened() override;

    platform::DisplayObject* findLand() const;
    void buildElement(platform::DisplayObject& element);
    void buildLauncher(tarvex::Composition2D& launcher, const LevelData& level);
    void reportMissingMarkers();
    void reportMissing(const std::string& what) const;
    tarvex::Composition2D* required(const char* name) const;
    void placeFriends();
    /// Without the friends' faces.
    Sights landSights();
    Sights sights();
    void placeTravellers();
    void buildTreasures();
    void showNewFeathers();

    void onTouch(const platform::Event& event);
    void chooseLevel(const std::string& alias);
    void onHeroMove();
    void tutorialBonusMove();
    void onDataTransfer();
    void onLanguageChanged();

    // The advance, in its order.
    void startAdvance();
    void moveRaven();
    void openNewLevel();
    void moveHero();
    void finishAdvance();
    void catchUp();
    void catchUpSoon();
    /// Moves the map there without the player's hand.
    void glide(double seconds, std::initializer_list<platform::Goal> place, platform::Ease ease,
               const platform::Callback<>& then);
    bool panForDueLesson();
    bool panForLesson(std::string_view step, std::string_view element, std::string_view then);

    MapProxy& state() const;
    /// Null when the level of this order is not on this map.
    tarvex::Composition2D* markerOf(int order);

    platform::Ref<EpisodeData> episode_;
    platform::Ref<EpisodeConfig> config_;
    platform::Ref<tarvex::Composition2D> map_;
    MapCamera camera_;
    platform::Switch::Guard gliding_;
    /// The level whose window comes behind all news of the hero's landing: the new one, or what he taps.
    std::string invited_;
    platform::Timers::Id catchingUp_ = 0;
    std::map<std::string, LevelGroup> groups_;
    Party party_;
    platform::Ref<ChestController> chest_;
    platform::Ref<BonusLevelSpot> bonusLevel_;
    platform::Ref<MapChicks> chicks_;
    platform::Ref<MapRepairs> repairs_;
    platform::Ref<MapToucan> toucan_;
    platform::Ref<MapFriends> friends_;
    platform::Ref<MiniDialogs> smallTalk_;
    platform::Ref<FeathersReceiveTween> feathers_;
};

}  // namespace game
