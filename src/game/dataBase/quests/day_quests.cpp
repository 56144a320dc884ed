/*
 * Holds today's tasks, one slot per difficulty, counts what the player does towards them and
 * reports the progress to the server. Data from a transfer enters through `updateData`, which
 * refreshes the kinds, the running tasks and the prizes; the player's deeds enter through `add`.
 * Both lead to `innerAdd`, whose TASK_PROGRESS notification makes SendProgressCommand send the
 * task's total unless `savedOnServer` is set. Deeds don't count until AfterUpdateQuestDataCommand
 * has compared the player's level with the start level.
 */
#include "game/dataBase/quests/day_quests.h"

#include <algorithm>

#include "game/dataBase/common/common_configs.h"
#include "game/dataBase/countdown.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/progress/world.h"
#include "game/dataBase/quests/quest.h"
#include "game/dataBase/shop/shop.h"
#include "game/httpProtocol/connection.h"
#include "game/httpProtocol/requests/quests.h"
#include "game/lookup.h"
#include "game/screens.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::make;
using platform::Notification;
using platform::Ref;
using platform::ThrowError;
using platform::Value;
using tarvex::log;

namespace {

constexpr std::string_view force = "force";
/// The server counts this kind itself.
constexpr std::string_view levelPlus = "level_plus";

struct QuestTimeMediator final : SecondTicker {
    using SecondTicker::SecondTicker;
};

struct UpdateQuestDataCommand final : UpdateCommand<QuestProxy> {};

/// Reports a task's progress; that of a level only when it is forced.
class SendProgressCommand final : public platform::Command {
    // During a level an unforced report is dropped, not queued. `savedOnServer` stays false, and
    // since the request carries the total and not the step, a later report makes up for it.
    void execute(const Notification& notification) override {
        if (notification.type() == force || !screens::levelIsOnScreen()) report(notification.value());
        complete();
    }

    void report(const Value& key) const {
        if (!key.isText()) throw ThrowError("SendProgressCommand taskName == null");
        QuestTaskInProgress* const task = model().get<QuestProxy>()->actual().getByAlias(key.asText());
        if (!task || task->savedOnServer) return;
        // The task stays unsaved, so its next progress tries again.
        if (!canReachFriends()) return screens::openNoInternet();
        using Request = RequestSendQuestProgress;
        // The mark is set by the answer and not on sending, so a request that gets none leaves the
        // task due for another report.
        sendRequest<Request>(
            {.data = Value::object({{Request::TASK, key}, {Request::PROGRESS, task->progress}}),
             .server = true,
             .onAnswer = {task, [task] { task->savedOnServer = true; }}});
    }
};

class UpdateQuestWindowProxyCommand final : public platform::Command {
    void execute(const Notification&) override {
        model().get<QuestWindowProxy>()->refresh();
        complete();
    }
};

// Throws for a type that the shop can't make, so `addProduct` may use the result without a null
// check.
Ref<IProduct> prizeOf(std::string_view type, const std::string& alias, int count) {
    if (Ref<IProduct> prize = ShopProxy::makeProduct(type, count, alias)) return prize;
    throw ThrowError("Неведомый тип продукта \"" + std::string(type) + "\"");
}

}  // namespace

/// Decides once, after the login, whether anything counts.
class AfterUpdateQuestDataCommand final : public platform::Command {
    void execute(const Notification&) override {
        QuestProxy& quests = *model().get<QuestProxy>();
        const ProgressProxy& progress = *model().get<ProgressProxy>();
        // While the start level is unknown the command stays registered and can try again after
        // another transfer. The comparison is strict: with a start order of 10, a player at 10
        // stays switched off and one at 11 is switched on.
        if (const LevelData* start = progress.getLevelByAlias(quests.questStartLevel())) {
            if (reachedLevelOrder() > start->order()) quests.activateQuest();
            control().del<AfterUpdateQuestDataCommand>();
            if (auto* task = quests.actual_.getByAlias(QuestTaskAlias::CERTAIN_LEVEL)) aimAtLevel(*task);
            if (model().get<tarvex::AppProxy>()->isFB()) waiveGroupTasks(quests.actual_);
        }
        complete();
    }

    /// The goal is so many levels more; the progress holds the number of the level that this leads to.
    void aimAtLevel(QuestTaskInProgress& task) const {
        // A progress at or above the goal is taken for a level number already and left alone.
        // Otherwise, with a reached order of 20 and a goal of 5, the target is 20 - 1 + 5 = 24; in
        // a world of 22 levels it is held at 22.
        if (task.goal > task.progress) {
            task.progress = std::min<double>(reachedLevelOrder() - 1 + task.goal, world().levelsCount());
            // Must be cleared before the notification, because SendProgressCommand passes over a
            // task marked as saved.
            task.savedOnServer = false;
            send(QuestsNotifications::TASK_PROGRESS, task.name(), force);
        }
        const LevelData* const level = world().getLevelByOrder(Value(task.progress).asInt());
        if (level && level->isPassed()) task.complete = true;
        task.isLastLevel = task.progress == world().levelsCount();
    }

    // Sets the numbers and the flag directly, past `innerAdd`, so no notification goes out and
    // nothing is reported.
    static void waiveGroupTasks(const ActualQuests& tasks) {
        for (const std::string_view key : {QuestTaskAlias::JOIN_GROUP, QuestTaskAlias::LIKE}) {
            QuestTaskInProgress* const task = tasks.getByAlias(key);
            if (!task) continue;
            task->progress = task->goal;
            task->complete = true;
        }
    }
};

QuestTaskInProgress* ActualQuests::getByAlias(std::string_view alias) const {
    for (const auto& task : slots) {
        if (task && task->name() == alias) return task.get();
    }
    return nullptr;
}

// A slot has the index of its difficulty in TaskDifficult::ALL, so "hard" is `slots[2]`.
Ref<QuestTaskInProgress>* ActualQuests::slotOf(std::string_view difficult) {
    for (std::size_t i = 0; i < slots.size(); ++i) {
        if (TaskDifficult::ALL[i] == difficult) return &slots[i];
    }
    return nullptr;
}

void QuestDayPrize::addProduct(std::string_view type, const std::string& alias, int count) {
    const Ref<IProduct> added = prizeOf(type, alias, count);
    for (Ref<IProduct>& held : products) {
        if (held->type() != added->type() || held->alias() != added->alias()) continue;
        // Replaced, not summed: `readDay` may meet the same reward again in later data, and 3
        // followed by 3 must stay 3.
        held = added;
        return;
    }
    products.push_back(added);
}

void QuestProxy::onRegister() {
    onTransfer<UpdateQuestDataCommand>();
    afterTransfer<AfterUpdateQuestDataCommand>();
    on<SendProgressCommand>(QuestsNotifications::TASK_PROGRESS);
    startTicker<QuestTimeMediator>({this, &QuestProxy::tick});
    updateData(model().get<tarvex::AppProxy>()->getTypeConfig("quests"));
    // `add` has no parameter for the force flag, so deeds counted here are reported unforced and
    // wait while a level is on screen.
    Quest::iProxy = {this, &QuestProxy::add};
}

void QuestProxy::updateData(const Value& data) {
    // The value is a moment in epoch seconds, not a duration: 4600 read at 1000 leaves 3600.
    if (const Value& midnight = data[CommonFields::SECONDS_LEFT_TO_DAY_END]; !midnight.isAbsent()) {
        const auto now = static_cast<double>(epochSeconds());
        timeLeft_ = Value(midnight.asNumber(now) - now).asInt();
    }
    if (data["dynamic"].isObject()) readDay(data["dynamic"]);
    for (const auto& [key, record] : data["static"].fields()) readKind(key, record);
    // Levels only accumulate, without duplicates; those of a kind not yet known are passed over.
    for (const auto& [key, levels] : data["quest_levels"].fields()) {
        const auto kind = kinds_.find(key);
        if (kind == kinds_.end()) continue;
        std::vector<std::string>& known = kind->second.possibleLevels;
        for (const Value& level : levels.items()) {
            if (!contains(known, level.asText())) known.push_back(level.asText());
        }
    }
    readKey(data["game_config"]["settings"], "dailyqStart", questStartLevelAlias_);
}

void QuestProxy::readDay(const Value& day) {
    readKey(day, "num", currentDay_);
    // Once taken, the prize stays taken for the life of this proxy, whatever later data says.
    dayDone_ = dayDone_ || day.flag("done");
    // Starts true and is lowered by any unfinished task read below, so an empty list counts as
    // complete. Progress made afterwards doesn't change it until the next reading.
    complete_ = true;
    for (const Value& entry : day["tasksList"].items()) readRunningTask(entry);
    for (const Value& entry : day["rewards"].items()) {
        const int number = entry.integer("day");
        // Day 1 lies at index 0; days outside 1 to 5 are ignored.
        if (number < 1 || number > DAYS) continue;
        std::optional<QuestDayPrize>& prize = prizes_[static_cast<std::size_t>(number - 1)];
        if (!prize) prize = {number, {}};
        for (const Value& reward : entry["rewards"].items())
            prize->addProduct(reward.text("type"), reward.text("alias"), reward.integer("count"));
    }
}

void QuestProxy::readRunningTask(const Value& entry) {
    const QuestTask* const kind = getQuestByAlias(entry.text("alias"));
    Ref<QuestTaskInProgress>* const slot = kind ? actual_.slotOf(kind->difficult) : nullptr;
    if (!slot) return log::warning("This task makes no sense and is skipped: ", entry);
    // The same kind keeps its object and the flags on it. A different one gets a new object with
    // its own copy of the kind, which later changes in `kinds_` don't reach.
    if (!*slot || (*slot)->name() != kind->name) *slot = make<QuestTaskInProgress>(*kind);
    QuestTaskInProgress& task = **slot;
    // Needed before `innerAdd`, which compares the progress with it.
    task.goal = entry.number("goal");
    if (kind->name == levelPlus) {
        task.progress = entry.number("progress");
    } else {
        // `innerAdd` adds, so an unfinished task kept at 4 would otherwise become 8 when the
        // server also says 4. It is called directly because `add` refuses while counting is
        // switched off.
        task.progress = 0;
        innerAdd(kind->name, entry.number("progress"));
    }
    complete_ = complete_ && task.complete;
}

// A text whose name ends in the platform wins over the plain one. Description and difficulty are
// taken anew at each reading, while the help is read only with a new kind and the first icon that
// isn't empty stays.
void QuestProxy::readKind(const std::string& key, const Value& record) {
    const auto ownText = [&](const std::string& name) {
        return record.text(name + model().get<tarvex::AppProxy>()->platform(), record.text(name));
    };
    const auto [place, isNew] = kinds_.try_emplace(key);
    QuestTask& kind = place->second;
    kind.name = key;
    if (isNew) kind.help = QuestHelpOption::read(record["help"]);
    kind.descriptionKey = ownText("description");
    kind.difficult = record.text("difficult");
    if (kind.icon.empty()) kind.icon = ownText("icon");
}

void QuestProxy::add(std::string_view questAlias, double value) {
    if (value > 0 && questEnable_ && !questStartLevelAlias_.empty()) innerAdd(questAlias, value);
}

void QuestProxy::innerAdd(std::string_view key, double value) {
    // Walks over a copy of the slots, so a listener to the notifications below can replace a slot
    // without disturbing the loop.
    for (const Ref<QuestTaskInProgress>& task : ActualQuests(actual_).slots) {
        if (!task || task->name() != key || task->complete) continue;
        task->progress += value;
        // Comes before the notification, or the report would be skipped. A step of 0 leaves the
        // mark alone, as there is nothing new to save.
        if (value != 0) task->savedOnServer = false;
        send(QuestsNotifications::TASK_PROGRESS, key);
        log::logch(tarvex::LogChannel::QUEST, key, ": ", task->progress);
        // The progress isn't cut to the goal: 4 plus 3 towards 5 gives 7 and completes the task.
        // Later steps are then refused by the check above.
        if (task->progress < task->goal) continue;
        task->complete = true;
        log::logch(tarvex::LogChannel::QUEST, key, " is complete");
        send(QuestsNotifications::TASK_COMPLETE, task);
    }
}

void QuestProxy::tick() {
    // From 1 it drops to 0 and still notifies; from 0 it drops to -1 silently and stays there
    // until new data sets the time.
    if (timeLeft_ >= 0 && --timeLeft_ >= 0) send(QuestsNotifications::TIMER_UPDATE);
}

const QuestTask* QuestProxy::getQuestByAlias(std::string_view key) const { return findIn(kinds_, key); }

QuestTaskInProgress* QuestProxy::getQuestByDifficult(std::string_view difficult) {
    if (const auto* slot = actual_.slotOf(difficult)) return slot->get();
    throw ThrowError("Указан неправельный идентификатор сложности \"" + std::string(difficult) + "\"");
}

const QuestDayPrize* QuestProxy::getDayPrize(int dayNumber) const {
    if (dayNumber < 1 || dayNumber > DAYS)
        throw ThrowError("Дней всего 5. Используйте значение 1, 2, 3, 4 или 5.");
    const auto& prize = prizes_[static_cast<std::size_t>(dayNumber - 1)];
    return prize ? &*prize : nullptr;
}

int QuestProxy::completeTasksCount() const {
    return static_cast<int>(
        std::ranges::count_if(actual_.slots, [](const auto& task) { return task && task->complete; }));
}

void QuestWindowProxy::onRegister() {
    // Copied once, so QuestProxy must be registered before this proxy.
    takedReward = model().get<QuestProxy>()->dayDone();
    on<UpdateQuestWindowProxyCommand>(QuestsNotifications::QUESTS_UPDATED);
}

void QuestWindowProxy::refresh() {
    for (const std::string_view difficult : TaskDifficult::ALL) {
        const QuestTaskInProgress* const task = model().get<QuestProxy>()->getQuestByDifficult(difficult);
        // Overwrites what `tweenUsed` noted, so an unfinished task counts as not shown again.
        shown_[std::string(difficult)] = task && task->complete;
    }
}

bool QuestWindowProxy::isTweenUsed(std::string_view difficult) const {
    const auto found = shown_.find(difficult);
    return found != shown_.end() && found->second;
}

}  // namespace game
