/*
 * Keeps at most one task for each character, counts its progress and runs its time. The server's
 * data and the saved copy have the same form and are both read by `updateData`, which rewrites the
 * copy and announces the change. Quests report their gains to `addProgress`, and a ticker ends
 * timers and pauses, which asks the server for the next task. The settings must be read at
 * registration, before tasks come, because a task with an unknown condition is refused.
 */
#include "game/dataBase/quests/daily_quests.h"

#include <algorithm>

#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/progress/world.h"
#include "game/dataBase/quests/daily_quest_commands.h"
#include "game/dataBase/quests/quest.h"
#include "game/dataBase/tutorial/tutorial.h"
#include "game/dataBase/update_data_vo.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/rewards.h"
#include "game/lookup.h"
#include "platform/core/clock.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Clock;
using platform::make;
using platform::Ref;
using platform::Value;
using Names = DQuestTaskAlias;

/// Runs until the server's start level is known.
class AfterUpdateDataCommand final : public platform::Command {
    void execute(const platform::Notification&) override {
        DailyQuestsProxy& quests = *model().get<DailyQuestsProxy>();
        const ProgressProxy& progress = *model().get<ProgressProxy>();
        if (const LevelData* start = progress.getLevelByAlias(quests.questStartLevelAlias_)) {
            // The start level itself is not enough: with a start order of 10, reaching level 10
            // leaves the quests off and level 11 turns them on. Having decided, the command
            // removes itself and does not decide again.
            quests.isEnabled_ = reachedLevelOrder() > start->order() && !quests.tasks_.empty();
            control().del<AfterUpdateDataCommand>();
        }
        complete();
    }
};

namespace {

/// After an answer that has brought nothing: each answer makes the lobby look again what is missing.
constexpr std::int64_t pauseAfterFailureMs = 30'000;

// Drives `tickTasks`, and starts only when the quests become active; the reroll ticker starts at
// registration.
struct QuestTascksMediator final : SecondTicker {
    using SecondTicker::SecondTicker;
};
struct QuestRerollTickerMediator final : SecondTicker {
    using SecondTicker::SecondTicker;
};

// Serves both the server's transfers and `LOAD_INFO_CACHE`, so that saved tasks pass the same
// checks as fresh ones.
struct UpdateDailyQuestCommand final : UpdateCommand<DailyQuestsProxy> {};

/// A wait that is over stays a second long in the copy, so that it ends once more after a restart.
void writeTimers(const DQTaskVO& task, Value& entry) {
    // `readTask` takes `isTimerOn` from whether the timer runs, so a saved 0 would load as a task
    // without a time limit.
    entry.set("timeout", task.isTimerOn ? std::max(task.timer.seconds(), 1) : 0);
    entry.set("cooldown", task.isPause() ? std::max(task.cooldown.seconds(), 1) : 0);
}

// Uses the server's keys, since `readTask` reads the entry back. A new field of a task must be
// added in both places or it is lost at a restart.
Value entryOf(const DQTaskVO& task) {
    Value entry = Value::object({{"id", task.id},
                                 {"cha", task.character},
                                 {"cond", task.alias},
                                 {"reward", task.rewards},
                                 {"cond_op", task.goal},
                                 {"progress", task.progress()}});
    // Left out otherwise, as a missing "skip" is read as true.
    if (task.cantSkip) entry.set("skip", false);
    writeTimers(task, entry);
    if (task.saveAlias != Names::NONE) entry.set("aliasSaved", task.saveAlias);
    return entry;
}

}  // namespace

void DQTaskVO::setProgress(std::int64_t count) {
    // A count of 0 never completes a task, even where a paused one has a goal of 0. With a goal of
    // 5, a count of 7 becomes 5 and completes it, while 3 stays 3. The comparison comes before the
    // narrowing to int.
    isCompleted_ = count != 0 && count >= goal;
    progress_ = isCompleted_ ? goal : static_cast<int>(count);
}

Ref<IProduct> DQTaskVO::prize() const { return readReward(rewards.at(0), true); }

void DailyQuestsProxy::onRegister() {
    onTransfer<UpdateDailyQuestCommand>();
    on<UpdateDailyQuestCommand>(LOAD_INFO_CACHE);
    afterTransfer<AfterUpdateDataCommand>();
    on<GetQuestsInfoCacheCommand>(GET_INFO_CACHE);
    on<SendCheckTaskCommand>(SEND_CHECK);
    on<SendUpdateTaskCommand>(SEND_UPDATE);
    on<SendTimerOutTaskCommand>(SEND_TIMER_OUT);
    on<SendRerollTaskCommand>(QUEST_REROLL);
    on<SendTaskDoneCommand>(QUEST_DONE);
    on<SendReduceTimeCommand>(REDUCE_TIME);
    on<SendDQuestProgressCommand>(SEND_PROGRESS);

    const Value& settings = model().get<tarvex::AppProxy>()->getTypeConfig("daily_quests");
    for (const auto& [condition, record] : settings["static"].fields()) {
        // Creates the entry that `isUsable` later asks for. The levels are added by `updateData`,
        // and only to conditions known from here.
        DQStaticData& kind = staticData_[condition];
        kind.icon = record.text("icon");
        kind.description = record.text("description");
        kind.help = QuestHelpOption::read(record["help"]);
    }
    Quest::iDQProxy = {this, &DailyQuestsProxy::addProgress};
    reroll_.set(Value(OfflineProxy::get().reroll).asInt());
    startTicker<QuestRerollTickerMediator>({this, &DailyQuestsProxy::tickReroll});
}

void DailyQuestsProxy::dispose() {
    tasks_.clear();
    DataProxy::dispose();
}

void DailyQuestsProxy::resume() {
    activateByLevel();
    const OfflineProxy& state = OfflineProxy::get();
    // Without a saved copy the server is asked for first tasks; otherwise the copy is loaded as if
    // he had sent it.
    if (state.dailyQuestsArray.size() == 0) return send(GET_INFO_CACHE);
    send(LOAD_INFO_CACHE, make<UpdateDataVO>(Value::object({{"dQuestUpdateData", state.dailyQuestsArray},
                                                            {"questReroll", state.reroll}})));
}

// ---- What the server says ----

void DailyQuestsProxy::updateData(const Value& data) {
    if (int wait = 0; readKey(data, "questReroll", wait)) {
        reroll_.set(wait);
        OfflineProxy::get().reroll = reroll();
    }
    if (const int order = TutorialProxy::levelOrderOf(TutorialStep::BTN_QUEST)) activationLevel_ = order;
    readKey(data["game_config"]["settings"], "dailyqStart", questStartLevelAlias_);
    for (const auto& [condition, levels] : data["quest_levels"].fields()) {
        if (DQStaticData* known = findIn(staticData_, condition)) known->levels = readTexts(levels);
    }

    const Value& pause = data["questCooldown"];
    const Value::List& entries = data["dQuestUpdateData"].items();
    if (!pause.isSet() && entries.empty()) return;
    // The pause comes first because it finds its task by id, and reading the entries can change
    // the ids.
    if (pause.isSet()) startCooldown(pause);
    for (const Value& entry : entries) readTask(entry);
    rewriteOfflineQuestsData();
    send(TASKS_UPDATED);
}

void DailyQuestsProxy::startCooldown(const Value& block) {
    DQTaskVO* const task = getActualTask(block.integer("taskId"));
    if (!task) return;
    // Only a running task hands over its condition. A second pause would otherwise overwrite the
    // saved one with `NONE`.
    if (!task->isPause()) task->saveAlias = std::exchange(task->alias, Names::NONE);
    task->isCooldown = true;
    // The server names the moment of the end in epoch seconds: 1000600 at 1000000 gives a pause of
    // 600 seconds.
    task->cooldown.set(Value(block.number("cooldown") - static_cast<double>(epochSeconds())).asInt());
    // Also takes back the completion; `tickTasks` passes over completed tasks, and the pause would
    // never end.
    task->setProgress(0);
    task->cantSkip = task->isTimerOn = task->isNew = task->needToChange = false;
}

bool DailyQuestsProxy::isUsable(const Value& entry) const {
    if (!contains(Names::CHARACTERS, entry.text("cha"))) return false;
    const std::string condition = entry.text("cond");
    // A pause needs neither goal nor reward. Other tasks need a known condition, a positive goal
    // and a first reward that can be paid, which `prize` relies on.
    return condition == Names::NONE ||
           (getStaticData(condition) && entry.integer("cond_op") > 0 && isPayable(entry["reward"].at(0)));
}

void DailyQuestsProxy::readTask(const Value& entry) {
    if (!isUsable(entry)) return tarvex::log::warning("This task makes no sense and is skipped: ", entry);
    DQTaskVO* task = getActualTaskByCharacter(entry.text("cha"));
    if (!task) task = tasks_.emplace_back(make<DQTaskVO>()).get();
    // Must be compared before the id is overwritten. The same id keeps `needToChange`, so a task
    // that the server has not replaced is asked about again.
    if (task->id != entry.integer("id")) {
        task->isNew = true;
        task->needToChange = false;
    }
    task->id = entry.integer("id");
    task->character = entry.text("cha");
    task->alias = entry.text("cond");
    task->rewards = entry["reward"];
    task->goal = entry.integer("cond_op");
    // Needs the new alias and goal to be set already: the one decides whether this is a pause, the
    // other caps the count.
    task->setProgress(task->isPause() ? 0 : entry.integer("progress"));
    task->cantSkip = !entry.flag("skip", true);
    task->timer.set(entry.integer("timeout"));
    task->isTimerOn = task->timer.running();
    task->cooldown.set(entry.integer("cooldown"));
    task->isCooldown = task->cooldown.running();
    task->saveAlias = task->isPause() ? entry.text("aliasSaved", task->saveAlias) : std::string(Names::NONE);
}

void DailyQuestsProxy::rewriteOfflineQuestsData() const {
    OfflineProxy& state = OfflineProxy::get();
    state.dailyQuestsArray = Value::list();
    for (const auto& task : tasks_) state.dailyQuestsArray.push(entryOf(*task));
    state.save();
}

// ---- Finding tasks ----

DailyQuestsProxy::Tasks DailyQuestsProxy::sortedActualTascks() const {
    Tasks sorted;
    // The order of the characters decides, not the order in which their tasks came.
    for (const std::string_view character : Names::CHARACTERS) {
        if (DQTaskVO* task = getActualTaskByCharacter(character)) sorted.emplace_back(task);
    }
    return sorted;
}

DQTaskVO* DailyQuestsProxy::getActualTask(int id) const { return findBy(tasks_, &DQTaskVO::id, id); }

DQTaskVO* DailyQuestsProxy::getActualTaskByCharacter(std::string_view character) const {
    return findBy(tasks_, &DQTaskVO::character, character);
}

DQTaskVO* DailyQuestsProxy::getActualTasckByCond(std::string_view condition) const {
    // Does not find a paused task by its condition, which then lies in `saveAlias`.
    return findBy(tasks_, &DQTaskVO::alias, condition);
}

const DQStaticData* DailyQuestsProxy::getStaticData(std::string_view condition) const {
    return findIn(staticData_, condition);
}

void DailyQuestsProxy::removeActualTask(const DQTaskVO& task) {
    // Compares the object and not the id. The list gives up its reference here, so a caller that
    // goes on using the task must hold one.
    std::erase_if(tasks_, [&](const auto& held) { return held.get() == &task; });
}

// ---- Counting ----

void DailyQuestsProxy::addProgress(std::string_view questName, double value, bool force) {
    if (!isActive_ || !(value >= 1)) return;  // a gain of coins must not undo the spending
    // An index and an own reference keep the loop valid if a receiver of the notification changes
    // the list.
    for (std::size_t i = 0; i < tasks_.size(); ++i) {
        const Ref<DQTaskVO> task = tasks_[i];
        if (task->alias != questName || task->isCompleted()) continue;
        // The gain is capped before the conversion, so that a huge double cannot overflow. With a
        // goal of 50 and a progress of 20, a gain of 1e12 gives 70, which `setProgress` cuts to
        // 50.
        task->setProgress(task->progress() + static_cast<std::int64_t>(std::min<double>(value, task->goal)));
        send(SEND_PROGRESS, task, force ? FORCE : std::string_view());
    }
}

void DailyQuestsProxy::closeLevel() {
    if (!isActive_) return;
    const auto completeIfPassed = [this](std::string_view condition, const LocationProxyBase& place) {
        DQTaskVO* const task = getActualTasckByCond(condition);
        // For these two conditions the goal is the order of a level and not a count: a goal of 42
        // is met once level 42 is passed.
        const LevelData* const level = task ? place.getLevelByOrder(task->goal) : nullptr;
        if (!level || !level->isPassed()) return;
        task->setProgress(task->goal);
        task->timer.set(0);
    };
    const ProgressProxy& progress = *model().get<ProgressProxy>();
    completeIfPassed(QuestTaskAlias::CERTAIN_LEVEL, progress.world());
    completeIfPassed(QuestTaskAlias::CERTAIN_LEVEL_MOON, progress.moon());
    for (const auto& task : Tasks(tasks_)) {
        // Progress made during the level was held back from the copy; `FORCE` gets it past that
        // check.
        if (task->progress() != 0) send(SEND_PROGRESS, task, FORCE);
    }
}

// ---- Time ----

void DailyQuestsProxy::setActive(bool active) {
    // Repeated calls while active must not resume the clocks again.
    const bool wasActive = std::exchange(isActive_, active);
    if (!active) return;
    // Their time begins now, and not when the server sent them.
    if (!wasActive) {
        for (const auto& task : tasks_) {
            task->timer.resume();
            task->cooldown.resume();
        }
    }
    startTicker<QuestTascksMediator>({this, &DailyQuestsProxy::tickTasks});
}

void DailyQuestsProxy::activateByLevel() { setActive(reachedLevelOrder() > activationLevel_); }

void DailyQuestsProxy::tickTasks() {
    Value& copy = OfflineProxy::get().dailyQuestsArray;
    // Goes through a copy, which keeps a task alive after its removal below.
    for (const auto& task : Tasks(tasks_)) {
        if (task->isCompleted()) continue;
        // Only one of the two clocks moves in a second, and a running cooldown holds the timer
        // still. The state before the tick is kept so that the timer's end is noticed once, in the
        // second in which it stops.
        const bool timeRan = !task->cooldown.running() && task->isTimerOn && task->timer.running();
        (timeRan ? task->timer : task->cooldown).tick();
        // Changes only the times in memory; they reach the device with the next save.
        for (std::size_t i = 0; i < copy.size(); ++i) {
            if (copy.at(i).text("cha") == task->character) writeTimers(*task, copy.edit(i));
        }
        if (task->isPause() && !task->cooldown.running()) {
            // Removed before the sending: if nothing can be sent, `checkActualTascks` finds the
            // character without a task and asks later.
            removeActualTask(*task);
            send(SEND_UPDATE, task);
        } else if (timeRan && !task->timer.running()) {
            send(SEND_TIMER_OUT, task);
        }
    }
    send(TIMER_UPDATE);
}

void DailyQuestsProxy::tickReroll() {
    reroll_.tick();
    OfflineProxy::get().reroll = reroll();
}

// ---- What the server still has to hear ----

bool DailyQuestsProxy::mayCheck() const { return Clock::epochMs() >= quietUntilMs_; }

void DailyQuestsProxy::checkActualTascks() {
    Value missing = Value::object();
    for (const std::string_view character : Names::CHARACTERS) {
        // Characters being asked about are left out, as a single one would make `tell` drop the
        // request for the others too.
        if (!getActualTaskByCharacter(character) && !isAsking(character)) missing.set(character, Names::NONE);
    }
    if (missing.size() > 0 && mayCheck()) send(SEND_CHECK, missing);
}

void DailyQuestsProxy::checkNeedToChange() {
    if (!mayCheck()) return;
    for (const auto& task : Tasks(tasks_)) {
        if (task->needToChange) send(SEND_TIMER_OUT, task);
    }
}

void DailyQuestsProxy::onAskingOver(const Value& types) {
    for (const auto& [character, condition] : types.fields()) {
        asking_.erase(character);
        const DQTaskVO* const task = getActualTaskByCharacter(character);
        // Judged by what is held now and not by success or failure. The quiet time must be set
        // before the notification below, or the lobby could ask again at once, without end.
        if (!task || task->needToChange) quietUntilMs_ = Clock::epochMs() + pauseAfterFailureMs;
    }
    send(TASKS_UPDATED);
}

}  // namespace game
