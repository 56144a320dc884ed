#pragma once

#include "game/dataBase/gameplay/current_level.h"
#include "game/dataBase/products/products.h"
#include "game/views/windows/game_window.h"

namespace game {

/// A window about the current level.
class LevelWindow : public GameWindow {
public:
    static CurrentLevelProxy& level();
    /// "Best score: 18 650"; before the first win, the text of the second key.
    static std::string bestScoreText(std::string_view key, std::string_view withoutScore);

protected:
    using GameWindow::GameWindow;
    bool onMoon() const override { return level().isMoonLevel(); }

    /// Fills the boards of friends below the panel with the results on a level; null takes them away.
    void showFriends(const LevelData* board) const;
    /// What the bonus level pays, and the row "rewards" that shows it.
    static Products bonusRewards();
    void showBonusRewards() const;
    /// Shows "heart" or "balloon" of a clip: what a try costs here.
    void showLifeIcon(tarvex::Composition2D& clip) const;
    /// Fills a `goalProgress` of the layouts from the running level. A bonus level's goal is the raven's
    /// chest.
    static void showGoalProgress(tarvex::Composition2D& clip);
};

/// Puts the picture of a mode's goal into a clip, unless it has one.
void showGoalIcon(tarvex::Composition2D& place, std::string_view mode);

}  // namespace game
