/*
 * Shows the treasure of the moon episode to which the current level belongs. The constructor
 * collects the goods into prizes_ and announces them as counted, fill lays them out in the rewards
 * row, and leaving takes them from that row and lets them fly.
 */
#include "game/views/windows/moon/moon_treasure_window.h"

#include "game/dataBase/gameplay/current_level.h"
#include "game/dataBase/moon/moon_proxy.h"
#include "game/dataBase/progress/world.h"
#include "game/proxies.h"
#include "game/views/widgets/reward_row.h"
#include "tarvex/utils/log.h"

namespace game {

namespace {

class MoonTreasureTextUpdateCommand final : public WindowTexts<MoonTreasureMediator> {
    void write(MoonTreasureMediator& window) override {
        window.setText("kessuSay.text", localized("window_moon_reward_say"));
    }
};

// Gives an empty list when there is no current level or its episode has no treasure; fill then
// logs an error, and the window still opens.
Products treasureOfThisEpisode() {
    const LevelData* const level = proxy<CurrentLevelProxy>().levelData();
    const MoonEpisodeTreasure* const treasure =
        level ? moon().getTreasureByEpisode(level->episode()->alias()) : nullptr;
    return treasure ? treasure->fillProductsList() : Products();
}

}  // namespace

MoonTreasureMediator::MoonTreasureMediator()
    : GameWindow(NAME, Priority::PRIORITY_NORMAL, commands<MoonTreasureTextUpdateCommand>()),
      prizes_(platform::make<Prizes>(treasureOfThisEpisode())) {
    ceremonious = true;
    openingSound = {};
    send(Prizes::COUNTED);  // the lobby behind the splash has them all already
}

void MoonTreasureMediator::fill() {
    // The request to show the treasure is lowered as soon as the window is filled, so that it does
    // not stand for a second showing.
    model().get<MoonMediatorProxy>()->needShowTreasure = false;
    if (prizes_->goods().empty()) tarvex::log::errorWithoutStackTrace("Нет наград");
    showRewards(part("rewards"), prizes_->goods());
}

void MoonTreasureMediator::leaving() { prizes_->flyFrom(takeRewards(part("rewards"))); }

}  // namespace game
