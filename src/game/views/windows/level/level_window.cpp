/*
 * Supplies what windows about the current level have in common: score text, friends' boards,
 * rewards, life icon and goal progress. The helpers read the current level and the running game's
 * counters through their proxies and write into clips of the layout, so they keep no state.
 * Pictures of goals are requested and put in place when they arrive.
 */
#include "game/views/windows/level/level_window.h"

#include "game/dataBase/bonusLevel/bonus_level.h"
#include "game/lookup.h"
#include "game/mechanics/counters.h"
#include "game/mechanics/graphics_links.h"
#include "game/proxies.h"
#include "game/views/widgets/picture.h"
#include "game/views/widgets/reward_row.h"
#include "game/views/windows/level/friends_panel.h"
#include "tarvex/framework/render/render.h"

namespace game {

using tarvex::Composition2D;
using tarvex::LevelMode;

CurrentLevelProxy& LevelWindow::level() { return proxy<CurrentLevelProxy>(); }

std::string LevelWindow::bestScoreText(std::string_view key, std::string_view withoutScore) {
    const int best = level().bestScore();
    return best > 0 ? localized(key, {groupedNumber(best)}) : localized(withoutScore);
}

void LevelWindow::showFriends(const LevelData* board) const {
    if (board) {
        display()->addComponent<FriendsPanelController>(*board);
    } else {
        FriendsPanelController::hide(*display());
    }
}

Products LevelWindow::bonusRewards() {
    // A level without bonus data gives an empty list.
    const BonusLevelData* bonus = proxy<BonusLevelProxy>().getBonusLevelByAlias(level().alias());
    return bonus ? bonus->rewardProductList : Products();
}

void LevelWindow::showBonusRewards() const { showRewards(part("rewards"), bonusRewards()); }

void LevelWindow::showLifeIcon(Composition2D& clip) const {
    clip.child("heart").setVisible(!onMoon());
    clip.child("balloon").setVisible(onMoon());
}

void LevelWindow::showGoalProgress(Composition2D& clip) {
    const auto& counters = proxy<GameRoomProxy>();
    // A bonus level is shown as 0 of 1 with the icon of HIT, whatever the counters hold.
    const bool bonus = level().isBonus();
    showGoalIcon(clip.child<Composition2D>("neededIcon"), bonus ? LevelMode::HIT : level().mode());
    showProgress(clip.child<Composition2D>("groove"), bonus ? 0 : counters.goalProgress().current(),
                 bonus ? 1 : counters.goal);
}

void showGoalIcon(Composition2D& place, std::string_view mode) {
    using Icon = std::pair<std::string_view, std::string_view>;
    constexpr Icon icons[]{{LevelMode::CLASSIC, GraphicsLinks::ICON_CLASSIC},
                           {LevelMode::HIT, GraphicsLinks::ICON_HIT},
                           {LevelMode::SAVE, GraphicsLinks::ICON_SAVE},
                           {LevelMode::WHEEL, GraphicsLinks::ICON_WHEEL}};
    const auto* const icon = findBy(icons, &Icon::first, mode);
    // An unknown mode leaves the clip as it was.
    if (!icon) return;
    const auto show = [&place](const tarvex::Result& result) {
        // Checked on arrival, not on request: two calls may both be waiting, and the second
        // picture must not be laid over the first.
        if (const auto picture = viewFrom(result); picture && place.exemplarsCount() == 0)
            place.addChild(picture);
    };
    tarvex::Render::getView(std::string(icon->second), {&place, show});
}

}  // namespace game
