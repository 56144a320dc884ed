/*
 * Shows which tasks stand before the next moon level and offers a way through each. fill works out
 * the earth level that is needed and whether an episode's lock adds a second task; refresh then
 * ticks what is done, and runs again at each DATA_UPDATED. The buttons lead to the map, to the
 * friends or to a payment, and the window closes once both tasks count as done.
 */
#include "game/views/windows/moon/unlock_moon_window.h"

#include <initializer_list>

#include "game/controller/unlock_moon.h"
#include "game/dataBase/moon/moon_proxy.h"
#include "game/dataBase/moon/moon_unlock.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/progress/world.h"
#include "game/game_notifications.h"
#include "game/screens.h"
#include "game/views/widgets/picture.h"
#include "game/views/windows/ask/ask_window.h"

namespace game {

using platform::make;
using tarvex::Composition2D;

namespace {

class UnlockMoonLevelButtonsCommand final : public WindowButtons<UnlockMoonLevelMediator> {
    void pressed(const std::string& button) override {
        if (button == "btnSearch") window().search();
        if (button == "btnAsk") window().askFriends();
        if (button == "btnBuy") window().buy();
        if (button == "btnClose") closeWindow();
    }
};

class UnlockMoonLevelTextUpdateCommand final : public WindowTexts<UnlockMoonLevelMediator> {
    void write(UnlockMoonLevelMediator& window) override {
        window.setText("panels.panel_1.txt", localized("window_unlock_moon_task", {window.earthLevel()}));
    }
};

/// A task that is done gets its tick, and its buttons fall asleep.
void showTask(Composition2D& panel, bool done, std::initializer_list<const char*> buttons) {
    panel.child("check").setVisible(done);
    // A task that is not done leaves its buttons untouched. Nothing here wakes a button again, so
    // a task is expected to stay done.
    if (!done) return;
    for (const char* name : buttons) {
        panel.child(name).setTouchable(false);
        fallAsleep(panel.child(name));
    }
}

}  // namespace

UnlockMoonLevelMediator::UnlockMoonLevelMediator()
    : GameWindow(NAME, Priority::PRIORITY_NORMAL,
                 commands<UnlockMoonLevelButtonsCommand, UnlockMoonLevelTextUpdateCommand>()) {}

void UnlockMoonLevelMediator::fill() {
    model().get<MoonMediatorProxy>()->lockWinShowed = true;
    const LevelData* level = moon().lastUnlockedLevel();
    // What is blocked is the level after the last unlocked one: if level 12 is the last unlocked,
    // the relation of 13 is read. At the end of the chain the last level itself is used.
    if (level && level->next()) level = level->next();
    // Without a level or a relation earthLevel_ stays 0 and earthDone_ stays true, so the first
    // task counts as done.
    if (const RelationData* way = level ? moon().getRelation(level->alias()) : nullptr) {
        earthLevel_ = way->worldLevel->order();
        earthDone_ = moon().conformityByWorld(way->moonLevel->alias());
    }

    // A lock that the player has left behind is no task any more.
    const LockEpisodeMoonData* const lock = model().get<MoonUnlockProxy>()->currentLock();
    const EpisodeData* const behindLock = lock ? moon().getEpisodeByAlias(lock->episodeAlias) : nullptr;
    // The second panel needs both a current lock and an episode behind it that is still locked;
    // the price is written only then, as it is read from the lock.
    const bool twoTasks = behindLock && behindLock->locked();
    part("panels").gotoLabel(twoTasks ? "2tasks" : "1task");
    if (twoTasks) setText("panels.panel_2.btnBuy.txtPriceSet", std::to_string(lock->unlockCost));
    // A friend's help may come while it waits behind the letters: then nothing is left to pay for.
    addNotificationListener(GameNotifications::DATA_UPDATED, {this, &UnlockMoonLevelMediator::refresh});
    // The first call draws the ticks, and it may already close the window if both tasks are done.
    refresh();
}

// earthDone_ is worked out once in fill, while the help is asked for anew on each call. So only
// the second task can turn done while the window is open.
void UnlockMoonLevelMediator::refresh() {
    const bool helped = model().get<MoonUnlockProxy>()->isSecondTaskComplete();
    showTask(part("panels.panel_1"), earthDone_, {"btnSearch"});
    showTask(part("panels.panel_2"), helped, {"btnAsk", "btnBuy"});
    if (earthDone_ && helped) close();
}

void UnlockMoonLevelMediator::search() {
    // The target is set before OPEN_MAP is sent, so that the map can open at the player's current
    // episode on the earth.
    world().targetEpisode = world().currentEpisode()->alias();
    close();
    send(GameNotifications::OPEN_MAP);
}

void UnlockMoonLevelMediator::askFriends() {
    close();
    // An AskMediator from an earlier request is removed first, so that the one opened next is made
    // for the moon's help.
    view().del<AskMediator>();
    openWindow<AskMediator>(ConfigWindows::ASK_HELP_MOON);
}

void UnlockMoonLevelMediator::buy() {
    const LockEpisodeMoonData* const lock = model().get<MoonUnlockProxy>()->currentLock();
    if (model().get<PlayerProxy>()->coins() < lock->unlockCost) return screens::openBank();
    // Paying only sends the request and leaves the window open. The tick and the closing come from
    // refresh, when the data is updated.
    send(GameNotifications::UNLOCK_MOON_WAY, make<MoonUnlockVO>(MoonUnlockProxy::UNLOCK_BY_COINS));
}

}  // namespace game
