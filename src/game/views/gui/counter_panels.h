#pragma once

#include <vector>

#include "game/views/world/gestures.h"
#include "platform/core/geometry.h"
#include "platform/scene/filter.h"
#include "tarvex/framework/render/compositions/composition.h"

// The figures on the bar above a level.

namespace game {

class GameRoomProxy;
class Tooltip;

/// The score with its stars, and the shots that are left. A finger on a star is told the points for it.
class ScorePanel final : public platform::Object {
public:
    /// The hint is shown in `hints`.
    ScorePanel(tarvex::Composition2D& layout, platform::Container& hints);
    ~ScorePanel() override;
    void dispose() override;

    /// Shows the level that has just been built, and from then on every change.
    void follow(GameRoomProxy& counters);

private:
    void showScore();
    void showStars();
    void fillGroove();
    void showShots();
    void onTouch(const platform::Event& event);
    void glideToStar();

    platform::Ref<tarvex::Composition2D> layout_;
    platform::Weak<GameRoomProxy> counters_;
    platform::Ref<Tooltip> tooltip_;
    FingerWay finger_;
    std::vector<platform::Ref<platform::DisplayObject>> starAreas_;
    platform::Rect askedStar_;
};

/// The goal's picture and "3/7". It flashes when the number changes.
class GoalsPanel final : public platform::Object {
public:
    explicit GoalsPanel(tarvex::Composition2D& panel) : panel_(&panel) {}

    /// Shows the level that has just been built, and from then on every change.
    void follow(GameRoomProxy& counters);
    /// On the stage.
    platform::Point iconGlobalPosition() const;

private:
    void showProgress();
    void flash();

    platform::Ref<tarvex::Composition2D> panel_;
    platform::Weak<GameRoomProxy> counters_;
    int shown_ = -1;
    double flashTime_ = 0;  // from -1 to 1, brightest at 0
};

}  // namespace game
