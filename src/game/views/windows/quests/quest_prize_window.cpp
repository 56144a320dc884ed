/*
 * Shows up to three of the day's quests together with the prize of the day, and asks the server
 * for that prize when a button is pressed. fill() reads the slots and the prize from QuestProxy
 * once, as the window is built. It also registers QuestWindowProxy if nobody has yet, because the
 * button command later writes takedReward there. The window closes after a press, whether or not
 * the request went out.
 */
#include "game/views/windows/quests/quest_prize_window.h"

#include "game/dataBase/ask.h"
#include "game/dataBase/quests/day_quests.h"
#include "game/httpProtocol/connection.h"
#include "game/httpProtocol/requests/quests.h"
#include "game/screens.h"
#include "game/services/fb_connect_manager.h"
#include "game/views/widgets/reward_row.h"

namespace game {

namespace {

class QuestPrizeButtonsCommand final : public WindowButtons<QuestPrizeWindowMediator> {
    void pressed(const std::string&) override {
        // Without a connection or without the Facebook login the same notice opens, and
        // takedReward stays as it was.
        if (ConnectionObserver::isOnline() && FBConnectManager::isFBConnected()) {
            ask<RequestDailyQuestDone>({.server = true});
            model().get<QuestWindowProxy>()->takedReward = true;
        } else {
            screens::openNoInternet();
        }
        closeWindow();
    }
};

std::string descriptionOf(const QuestTaskInProgress& task) {
    return task.isLastLevel ? localized("quest_level_plus_norm", {task.progress})
                            : localized(task.kind.descriptionKey, {task.goal});
}

}  // namespace

QuestPrizeWindowMediator::QuestPrizeWindowMediator()
    : GameWindow(NAME, Priority::PRIORITY_HIGH, commands<QuestPrizeButtonsCommand>()) {
    backdrop = Backdrop::never;
    openingSound = PRIZE_APPEARS;
}

void QuestPrizeWindowMediator::fill() {
    if (!model().has<QuestWindowProxy>()) model().reg<QuestWindowProxy>();
    const QuestProxy& quests = *model().get<QuestProxy>();
    constexpr std::array rows{"taskEasy", "taskNormal", "taskHard"};
    for (std::size_t i = 0; i < rows.size(); ++i) {
        // Slot i belongs to row i, so an empty slot hides its own row and the others don't move
        // up.
        const auto& task = quests.actual().slots[i];
        setVisible(rows[i], task != nullptr);
        if (task) setText(std::string(rows[i]) + ".txt", descriptionOf(*task));
    }
    const QuestDayPrize* const prize = quests.getDayPrize(quests.currentDay());
    // Of several products only the first is shown; a day without any hides the box.
    const bool hasPrize = prize && !prize->products.empty();
    setVisible("prizeBox", hasPrize);
    if (hasPrize) showReward(part("prizeBox"), prize->products.front());
}

}  // namespace game
