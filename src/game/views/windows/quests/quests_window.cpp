/*
 * Runs the window of the characters' tasks and the continent quest. fill() wires the panels and
 * listens to DailyQuestsProxy, whose notifications lead back to showTasks(), where tasks are bound
 * to panels by their sorted position. A tap acts on the task bound at that moment; work that
 * outlasts the tap keeps the task's id and looks it up again. Exchanges, videos and claims first
 * pass isStillOnline(), which may close the window. The continent quest is drawn without a
 * connection too.
 */
#include "game/views/windows/quests/quests_window.h"

#include <algorithm>

#include "game/controller/quest_claims.h"
#include "game/dataBase/advertising/advertising.h"
#include "game/dataBase/gates/episodes.h"
#include "game/dataBase/progress/world.h"
#include "game/dataBase/quests/global_quest.h"
#include "game/dataBase/tutorial/tutorial.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/connection.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/lookup.h"
#include "game/proxies.h"
#include "game/screens.h"
#include "game/services/advertising_manager.h"
#include "game/views/widgets/picture.h"
#include "game/views/widgets/reward_row.h"
#include "game/views/widgets/texts.h"
#include "game/views/windows/gates/gate_window.h"
#include "game/views/windows/gates/puzzle_window.h"
#include "game/views/windows/quests/reward_flight.h"
#include "game/views/windows/quests/task_help.h"

namespace game {

using platform::make;
using platform::Ref;
using tarvex::Composition2D;
using tarvex::Text2D;

namespace {

DailyQuestsProxy& quests() { return proxy<DailyQuestsProxy>(); }

class QuestsWindowButtonsCommand final : public WindowButtons<QuestsWindowMediator> {
    void pressed(const std::string& button) override {
        // Goes through closeIfFree() instead of closeWindow(), so that the button does nothing
        // while user control is off.
        if (button == "btnClose") window().closeIfFree();
    }
};

class QuestsWindowTextUpdateCommand final : public WindowTexts<QuestsWindowMediator> {
    void write(QuestsWindowMediator& window) override { window.writeTexts(); }
};

std::string_view labelOf(const GlobalQuestVO& quest) {
    // Completion is tested first, so a completed quest shows "complete" even if isDue() still
    // holds.
    if (quest.isComplited) return "complete";
    return quest.isDue() ? "due" : "planet";
}

}  // namespace

QuestsWindowMediator::QuestsWindowMediator()
    : GameWindow(NAME, Priority::PRIORITY_NORMAL,
                 commands<QuestsWindowButtonsCommand, QuestsWindowTextUpdateCommand>()) {
    backdrop = Backdrop::whenOpen;
}

void QuestsWindowMediator::fill() {
    for (std::size_t i = 0; i < panels_.size(); ++i) {
        // Panels count from 0 and view names from 1: panels_[0] is "task_1", panels_[3] is
        // "task_4".
        panels_[i].view = &part("task_" + std::to_string(i + 1));
        wire(panels_[i]);
    }
    onTap(part("globalQuest.btn_accept"), {this, &QuestsWindowMediator::claimGlobalQuest});
    setVisible("globalQuest.btnPuzzle",
               reachedLevelOrder() >= TutorialProxy::levelOrderOf(TutorialStep::PUZZLE_IN_LOBBY_GUI));
    onTap(part("globalQuest.btnPuzzle"), {this, &QuestsWindowMediator::openPuzzle});

    // Decided once, on filling. If the window opens offline, it has no task listeners and
    // writeTexts() leaves the panels hidden, even if the connection returns meanwhile.
    showsTasks_ = ConnectionObserver::isOnline();
    setVisible("noInternet", !showsTasks_);
    if (!showsTasks_) return;
    addNotificationListener(DailyQuestsProxy::TASKS_UPDATED, {this, &QuestsWindowMediator::onTasksUpdated});
    addNotificationListener(DailyQuestsProxy::SEND_PROGRESS, {this, &QuestsWindowMediator::showTasks});
    addNotificationListener(DailyQuestsProxy::TIMER_UPDATE, {this, &QuestsWindowMediator::onTick});
    // These calls come after the listeners are in place, so that a notification sent from within
    // them is not missed.
    quests().checkNeedToChange();
    quests().checkActualTascks();
}

void QuestsWindowMediator::writeTexts() {
    if (showsTasks_) showTasks();
    showGlobalQuest();
}

void QuestsWindowMediator::opened() {
    send(tarvex::WindowsCommands::WINDOW_SHOWED, Ref<WindowBaseMediator>(this));
    // The tutorial of the global quest goes first and needs no connection; the one for the tasks
    // is sent only online.
    if (TutorialProxy::isDue(TutorialStep::GLOBAL_QUEST)) {
        send(GameNotifications::SHOW_TUTOR_GLOBAL);
    } else if (ConnectionObserver::isOnline()) {
        send(GameNotifications::SHOW_TUTOR_QUEST);
    }
}

void QuestsWindowMediator::closeIfFree() {
    if (CommonProxy::userControlEnable()) close();
}

// ---- The characters' tasks ----

void QuestsWindowMediator::wire(Panel& panel) {
    Composition2D& view = *panel.view;
    // The panel stays hidden until showTasks() binds a task to it.
    view.setVisible(false);
    // All children are switched off before on() switches the named ones back on; the other way
    // round the buttons would be dead.
    view.forEachExemplar([](platform::DisplayObject& child) { child.setTouchable(false); });
    const auto on = [&](std::string_view name, auto action) {
        // The panel is held by reference, which works because panels_ is a fixed array in the
        // window. So the task is read at the time of the tap, not of the wiring, and an empty
        // panel ignores the tap.
        const auto act = [&panel, action] {
            if (panel.task && CommonProxy::userControlEnable()) action();
        };
        view.child(name).setTouchable(true);
        onTap(view.child(name), {this, act});
    };
    // Both lead to touch(), which decides by the task's state whether to claim the reward or to
    // help.
    on("touchZone", [this, &panel] { touch(panel); });
    on("btnTake", [this, &panel] { touch(panel); });
    on("remove_quest", [this, &panel] { reroll(panel); });
    on("skip_quest_ad", [this, &panel] {
        watchVideo(panel, AdvertisingManager::SWITCH_QUEST, DailyQuestsProxy::QUEST_REROLL);
    });
    on("cooldown_quest_ad", [this, &panel] {
        watchVideo(panel, AdvertisingManager::COOLDOWN_QUEST, DailyQuestsProxy::REDUCE_TIME);
    });
}

void QuestsWindowMediator::showTasks() {
    const DailyQuestsProxy::Tasks tasks = quests().sortedActualTascks();
    for (std::size_t i = 0; i < panels_.size(); ++i) {
        // With three tasks, index 3 gets null and the fourth panel is emptied and hidden.
        DQTaskVO* const task = i < tasks.size() ? tasks[i].get() : nullptr;
        panels_[i].task = task;
        panels_[i].view->setVisible(task);
        if (task) showTask(*panels_[i].view, *task);
    }
}

void QuestsWindowMediator::showTask(Composition2D& view, DQTaskVO& task) {
    // A completed task shows "done" even while it is paused.
    view.gotoLabel(task.isCompleted() ? "done" : task.isPause() ? "timer" : "quest");
    view.child<Composition2D>("iconCharacter").gotoLabel(task.character);
    // Comes before the early return, so that a task whose static data is not found still gets its
    // times and buttons.
    showTimeAndButtons(view, task);
    const DQStaticData* const kind = quests().getStaticData(task.alias);
    if (!kind) return;

    // The flag is cleared on the task at its first showing, while newTasks_ keeps the id. So the
    // label survives later redraws in this window, but a window opened afterwards finds isNew
    // false and its own list empty. The label also goes as soon as there is progress above zero.
    if (std::exchange(task.isNew, false)) newTasks_.push_back(task.id);
    view.child("labelNew").setVisible(task.progress() <= 0 && contains(newTasks_, task.id));
    view.child<Text2D>("txtDescription").setText(localized(kind->description, {task.goal}));
    showProgress(view.child<Composition2D>("loader"), task.progress(), task.goal);
    loadPicture(view.child<Composition2D>("iconQuest"), kind->icon);

    const Ref<IProduct> prize = task.prize();
    Composition2D& slot = view.child<Composition2D>("reward");
    // Sets the visibility both ways, since claim() hides this slot and the panel may get another
    // task afterwards.
    slot.setVisible(prize != nullptr);
    if (prize) showReward(slot, prize);
}

void QuestsWindowMediator::showTimeAndButtons(Composition2D& view, const DQTaskVO& task) {
    view.child("iconTime").setVisible(task.isTimerOn);
    view.child("txtTimer").setVisible(task.isTimerOn);
    showTime(view.child<Text2D>("txtTimer"), dialText(task.timer.seconds()));
    showTime(view.child<Text2D>("wait.txtTimerNext"), dialText(task.cooldown.seconds()));

    const OfflineProxy& state = OfflineProxy::get();
    // A reroll() of zero means that the exchange is free. The free button and the video button
    // therefore exclude each other, and cantSkip hides both.
    const bool free = quests().reroll() == 0;
    view.child("remove_quest").setVisible(!task.cantSkip && free);
    view.child("skip_quest_ad")
        .setVisible(!task.cantSkip && !free && state.checkActiveByAlias(AdvType::SWITCH_QUEST));
    view.child("cooldown_quest_ad").setVisible(state.checkActiveByAlias(AdvType::COOLDOWN_QUEST));
}

void QuestsWindowMediator::onTasksUpdated() {
    if (isStillOnline()) showTasks();
}

void QuestsWindowMediator::onTick() {
    if (!isStillOnline()) return;
    // A tick refreshes only times and buttons. It neither sorts the tasks anew nor loads pictures,
    // which showTasks() does.
    for (const Panel& panel : panels_) {
        if (panel.task) showTimeAndButtons(*panel.view, *panel.task);
    }
}

bool QuestsWindowMediator::isStillOnline() {
    // Tested first, so that a window already on its way out doesn't open the notice a second time.
    if (isClosing()) return false;
    if (ConnectionObserver::isOnline()) return true;
    close();
    screens::openNoInternet();
    return false;
}

void QuestsWindowMediator::goToTutorTask(std::string_view panelName) {
    // Calls touch() directly, without the user control check of a real tap. A name that no filled
    // panel bears does nothing.
    for (const Panel& panel : panels_) {
        if (panel.task && panel.view->name() == panelName) touch(panel);
    }
}

void QuestsWindowMediator::touch(const Panel& panel) {
    // Reads the task unchecked: callers must make sure that the panel has one. If it is not
    // completed, the window closes only when the help leads elsewhere.
    if (panel.task->isCompleted()) return claim(panel);
    const DQStaticData* const kind = quests().getStaticData(panel.task->alias);
    if (kind && helpWithTask(*kind)) close();
}

void QuestsWindowMediator::reroll(const Panel& panel) {
    // One free exchange: the wait for the next comes only with the answer.
    const auto asking = [](std::string_view character) { return quests().isAsking(character); };
    if (isStillOnline() && std::ranges::none_of(DQuestTaskAlias::CHARACTERS, asking))
        send(DailyQuestsProxy::QUEST_REROLL, Ref<DQTaskVO>(panel.task.get()));
}

void QuestsWindowMediator::watchVideo(const Panel& panel, std::string_view placement,
                                      std::string_view reward) {
    // Only this character's pending request blocks the video, whereas reroll() waits for those of
    // all characters.
    if (!isStillOnline() || quests().isAsking(panel.task->character)) return;
    // The video may outlast the panel's binding and the window, so the callback belongs to the
    // proxy and finds the task by id; a task that is gone gets nothing. The reward name is kept as
    // a view and must live as long, as the constants passed by wire() do.
    const auto grant = [reward, taskId = panel.task->id] {
        const Ref<DQTaskVO> task = quests().getActualTask(taskId);
        if (!task) return;
        // Marked before sending, so that whoever receives the notification already sees it.
        task->isAdv = true;
        quests().send(reward, task);
    };
    model().get<AdvertisingProxy>()->startShowVideo(placement, {&quests(), grant});
}

void QuestsWindowMediator::claim(const Panel& panel) {
    if (!isStillOnline() || quests().isAsking(panel.task->character)) return;
    // Held until onRewardLanded() releases it. Meanwhile taps and closeIfFree() do nothing, which
    // keeps the reward from being claimed twice.
    flight_.take(*this);
    Composition2D& slot = panel.view->child<Composition2D>("reward");
    slot.setVisible(false);
    // The flight starts at the icon's origin in stage coordinates. The slot is hidden beforehand,
    // so the reward isn't seen in two places.
    flyReward(part("flight"), *panel.task, slot.child("icon").localToGlobal({}),
              {this, [this, taskId = panel.task->id] { onRewardLanded(taskId); }});
}

void QuestsWindowMediator::onRewardLanded(int taskId) {
    // The lock is released whether or not the task still exists. Completion is reported only now,
    // after the landing, and not at all if the id is no longer found.
    flight_.release();
    if (const Ref<DQTaskVO> task = quests().getActualTask(taskId))
        send(DailyQuestsProxy::QUEST_DONE, task, "typeWithoutWindow");
}

// ---- The quest of the continent ----

void QuestsWindowMediator::showGlobalQuest() {
    Composition2D& panel = part("globalQuest");
    // On the moon there are no counts to fill in, so only the label and the title are set.
    if (onMoon()) {
        panel.gotoLabel("moon");
        return setText("globalQuest.title", localized("glob_q_moon"));
    }
    const int planet = world().getPlanetIDByAlias(world().getPlanetByEpisode(world().targetEpisode));
    // Written before the quest is looked up, so the panel has its planet's title even with the
    // label "none".
    setText("globalQuest.title", localized("glob_q_planet_" + std::to_string(planet)));
    const GlobalQuestVO* const quest = model().get<GlobalQuestProxy>()->currentQuest();
    if (!quest) return panel.gotoLabel("none");

    panel.gotoLabel(labelOf(*quest));
    setText("globalQuest.txt_panel1.txtCount",
            fractionText(quest->passedBaseLevelsCount, quest->baseLevelsCount));
    setText("globalQuest.txt_panel2.txtCount",
            fractionText(quest->passedBonusLevelsCount, quest->bonusLevelsCount));
    setText("globalQuest.txt_panel3.txtCount",
            fractionText(quest->doneMetaQuestsCount, quest->metaQuestsCount));
    // A negative metaGameProgress hides the third count, which has been written all the same.
    setVisible("globalQuest.txt_panel3", quest->metaGameProgress >= 0);
}

void QuestsWindowMediator::claimGlobalQuest() {
    if (!CommonProxy::userControlEnable()) return;
    const std::string planet = model().get<GlobalQuestProxy>()->currentQuest()->alias;
    send(GameNotifications::SEND_GLOBAL_QUEST_DONE, make<SendGlobalQVO>(planet));
    close();
}

void QuestsWindowMediator::openPuzzle() {
    if (!CommonProxy::userControlEnable()) return;
    close();
    const EpisodesProxy& gate = *model().get<EpisodesProxy>();
    // A locked gate with too few helpers gets Puzzle2Mediator. Otherwise Puzzle1Mediator opens,
    // its last argument false if the gate is locked but has enough helpers, and true if it is
    // unlocked.
    if (gate.isLock() && gate.helpers().size() < EpisodesProxy::NEED_COUNT_PUZZLES)
        return openWindow<Puzzle2Mediator>();
    openWindow<Puzzle1Mediator>(world().lastUnlockedEpisode()->alias(), !gate.isLock());
}

}  // namespace game
