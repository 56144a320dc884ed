#pragma once

#include "game/views/world/gestures.h"
#include "tarvex/framework/render/compositions/composition.h"

// What stands along the way over the moon, and answers a finger.

namespace game {

class EpisodeData;
class LevelData;

/// One level. A tap opens its window, when the moon and the earth both allow it.
class MoonLevelMarker final : public platform::Object {
public:
    MoonLevelMarker(tarvex::Composition2D& view, LevelData& level);

    /// Within the whole land.
    platform::Point position() const;
    /// Asks the moon alone.
    void refreshLevelTouchable();
    /// For the hero's flight: the bud is shut again, and bursts when the raven has left it.
    void cover();
    void uncover(double fps);

private:
    void onTouch(const platform::Event& event);
    void choose();

    platform::Ref<tarvex::Composition2D> view_;
    platform::Ref<LevelData> level_;
    FingerWay finger_;
};

/// What waits at the end of an episode, until its last level is won. A touch tells what it is.
class MoonTreasureController final : public platform::Object {
public:
    static constexpr std::string_view TREASURE_FLAG = "treasure";

    MoonTreasureController(tarvex::Composition2D& view, const EpisodeData& episode);
    /// After a change of the language.
    void writeHint();

private:
    platform::Ref<tarvex::Composition2D> view_;
};

/// A barrier before a level, with a crow for each task that is open: "crow_0" for the level on the earth,
/// "crow_1" for the episode's lock. Once the player stands before it, a tap opens the window of the tasks.
class LockCrowOnMoon final : public platform::Object {
public:
    LockCrowOnMoon(tarvex::Composition2D& view, LevelData& moonLevel);

    const LevelData& iMoonLevel() const { return *level_; }
    /// After every change of the data.
    void refresh();
    /// It flutters up and fades away, for good.
    void hide();

private:
    bool isReached() const;
    bool waitsForHelp() const;
    bool letsPass() const;

    platform::Ref<tarvex::Composition2D> view_;
    platform::Ref<LevelData> level_;
    bool gone_ = false;
};

}  // namespace game
