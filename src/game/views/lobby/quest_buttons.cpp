/*
 * Drives the buttons of the daily quests and of the repairs. Neither keeps state of its own:
 * visibility, marks and numbers are worked out from the proxies on enter(), refresh() or a
 * notification, and both buttons refuse to open their window while the splash screen is up.
 */
#include "game/views/lobby/quest_buttons.h"

#include <algorithm>

#include "game/dataBase/metaGame/meta_game.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/progress/world.h"
#include "game/dataBase/quests/daily_quests.h"
#include "game/dataBase/tutorial/tutorial.h"
#include "game/game_notifications.h"
#include "game/views/mediators.h"
#include "game/views/prizes.h"
#include "game/views/splash_screen.h"
#include "game/views/windows/metaGame/meta_game_window.h"
#include "game/views/windows/quests/quests_window.h"

namespace game {

QuestsButton::QuestsButton(LobbyGUI& gui) : LobbyPiece(gui) {
    show("btnQuest.icon_new", false);
    onPress("btnQuest", {this, &QuestsButton::open});
    listen(GameNotifications::CONNECTION_EXISTS, {this, &QuestsButton::updateQuests});
    listen(tarvex::WindowsCommands::WINDOW_CLOSED, {this, &QuestsButton::updateQuests});
}

void QuestsButton::enter() {
    DailyQuestsProxy& quests = proxy<DailyQuestsProxy>();
    // Activation comes before isActive() is asked, so quests that have just become due show their
    // button on this same entry.
    if (!isOver(LobbyMode::planet)) quests.activateByLevel();
    show("btnQuest", !isOver(LobbyMode::planet) && quests.isActive());
}

void QuestsButton::refresh() {
    // A completed task counts even when it is paused, a new one only when it isn't.
    const auto isNews = [](const auto& task) {
        return task->isCompleted() || (task->isNew && !task->isPause());
    };
    // This only sets the mark; open() clears it. While the quests window is up no mark is set, as
    // the player is looking at the tasks.
    if (!isUp<QuestsWindowMediator>() &&
        std::ranges::any_of(proxy<DailyQuestsProxy>().actualTascks(), isNews))
        show("btnQuest.icon_new", true);
    updateQuests();
}

void QuestsButton::updateQuests() {
    proxy<DailyQuestsProxy>().checkActualTascks();
    proxy<DailyQuestsProxy>().checkNeedToChange();
}

void QuestsButton::open() {
    updateQuests();
    if (isUp<SplashScreenMediator>()) return;
    openWindow<QuestsWindowMediator>();
    show("btnQuest.icon_new", false);
}

MetaIconController::MetaIconController(LobbyGUI& gui) : LobbyPiece(gui) {
    onTap("metaGameIcon", {this, &MetaIconController::open});
    listen(GameNotifications::OPEN_META_WINDOW, {this, &MetaIconController::refresh});
    listen(GameNotifications::META_QUEST_RESTORE_EFFECT_COMPLETE, {this, &MetaIconController::refresh});
    // Feathers in flight are left out of the number, so it has to be written again once they are
    // counted.
    listen(Prizes::COUNTED, {this, &MetaIconController::refresh});
}

void MetaIconController::refresh() {
    const MetaGameProxy& repairs = proxy<MetaGameProxy>();
    const MetaQuestDataVO* const next = repairs.getEpisodeActiveQuest(world().targetEpisode);
    // Strictly greater: if the step belongs to level 5, the button comes once level 6 is reached.
    const bool taught = reachedLevelOrder() > TutorialProxy::levelOrderOf(TutorialStep::META_GAME_1);
    show("metaGameIcon", isOver(LobbyMode::map) && taught && next);
    // `next` is null when no repair is active, so it is tested before it is dereferenced.
    show("metaGameIcon.meta_done", next && repairs.isReached(*next) && !isUp<MetaGameMediator>());
    // With 10 feathers owned and 3 still awaited it says 7.
    setText("metaGameIcon.txtFeathers",
            std::to_string(proxy<PlayerProxy>().feathers() - Prizes::awaited<FeathersProduct>()));
}

void MetaIconController::open() {
    if (!isUp<SplashScreenMediator>()) openWindow<MetaGameMediator>(world().targetEpisode);
}

}  // namespace game
