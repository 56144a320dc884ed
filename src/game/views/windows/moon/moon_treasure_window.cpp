#include "game/views/windows/moon/moon_treasure_window.h"

#include "game/dataBase/gameplay/current_level.h"
#include "game/dataBase/moon/moon_proxy.h"
#include "game/dataBase/progress/world.h"
#include "game/views/widgets/reward_row.h"
#include "tarvex/utils/log.h"

namespace game {

namespace {

class MoonTreasureTextUpdateCommand final : public WindowTexts<MoonTreasureMediator> {
    void write(MoonTreasureMediator& window) override {
        window.setText("kessuSay.text", localized("window_moon_reward_say"));
    }
};

}  // namespace

MoonTreasureMediator::MoonTreasureMediator()
    : GameWindow(NAME, Priority::PRIORITY_NORMAL, commands<MoonTreasureTextUpdateCommand>()) {
    ceremonious = true;
    openingSound = {};
}

void MoonTreasureMediator::fill() {
    model().get<MoonMediatorProxy>()->needShowTreasure = false;
    const LevelData* const level = model().get<CurrentLevelProxy>()->levelData();
    const MoonEpisodeTreasure* const treasure =
        level ? moon().getTreasureByEpisode(level->episode()->alias()) : nullptr;
    const Products rewards = treasure ? treasure->fillProductsList() : Products();
    if (rewards.empty()) tarvex::log::errorWithoutStackTrace("Нет наград");
    showRewards(part("rewards"), rewards);
}

}  // namespace game
