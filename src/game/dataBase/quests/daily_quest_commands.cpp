/*
 * Turns what happens to a character's task into a message to the server or a change of the offline
 * copy. Each notification runs one command, whose `act` does the work. Those that need the server
 * go through `tell`, which marks the characters as being asked until the answer or the failure
 * reaches `onAskingOver`. A completed quest is written to `OfflineProxy` first, so that it
 * outlasts a missing connection.
 */
#include "game/dataBase/quests/daily_quest_commands.h"

#include <algorithm>

#include "game/callers.h"
#include "game/dataBase/advertising/advertising.h"
#include "game/dataBase/ask.h"
#include "game/dataBase/gameplay/current_level.h"
#include "game/dataBase/progress/world.h"
#include "game/dataBase/quests/daily_quests.h"
#include "game/httpProtocol/connection.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/requests/quests.h"
#include "game/lookup.h"

namespace game {

using platform::Notification;
using platform::Value;
using Names = DQuestTaskAlias;

void DailyTaskCommand::execute(const Notification& notification) {
    act(notification);
    complete();
}

DailyQuestsProxy& DailyTaskCommand::quests() const { return *model().get<DailyQuestsProxy>(); }

DQTaskVO& DailyTaskCommand::taskOf(const Notification& notification) const {
    return bodyOf<DQTaskVO>(notification, "The body of \"" + notification.name() + "\" must be a task.");
}

void DailyTaskCommand::tell(std::string_view event, const Value& types, int taskId) const {
    DailyQuestsProxy* const store = &quests();
    // One busy character holds back the whole request: with A being asked and B free, neither is
    // sent.
    const auto busy = [store](const Value::Field& type) { return store->isAsking(type.first); };
    if (!ConnectionObserver::isOnline() || std::ranges::any_of(types.fields(), busy)) return;
    for (const auto& [character, condition] : types.fields()) store->asking_.insert(character);

    // Holds its own copy of the types, as the answer can come after this call has returned. Both
    // outcomes need it, or the characters would stay marked and nothing more could be asked about
    // them.
    const auto over = [store, types] { store->onAskingOver(types); };
    using Request = RequestQuestsGetInfoCache;
    // Needs the map, as the last unlocked level is used without a test. The completed ids go with
    // each request, so a reward claimed offline is reported by the next one.
    ask<Request>({.data = Value::object({{Request::LEVEL, world().lastUnlockedLevel()->alias()},
                                         {Request::TYPES, types},
                                         {Request::COMPLETED, toValue(OfflineProxy::get().completedQuests)},
                                         {Request::EVENT, event},
                                         {Request::QUEST_ID, taskId}}),
                  .server = true,
                  .onAnswer = {store, over},
                  .onFailure = {store, over}});
}

void DailyTaskCommand::tell(std::string_view event, const DQTaskVO& task) const {
    // A pause has moved the condition to `saveAlias`, so that is what the server is told.
    tell(event, Value::object({{task.character, task.isPause() ? task.saveAlias : task.alias}}), task.id);
}

void GetQuestsInfoCacheCommand::act(const Notification&) {
    Value everybody;
    for (const std::string_view character : Names::CHARACTERS) everybody.set(character, Names::NONE);
    tell(Names::TYPE_CREATE, everybody);
}

void SendCheckTaskCommand::act(const Notification& notification) {
    if (!notification.value().isObject())
        throw platform::ThrowError("The body of \"sendCheck\" must name the characters.");
    tell(Names::TYPE_CREATE, notification.value());
}

void SendUpdateTaskCommand::act(const Notification& notification) {
    tell(Names::TYPE_CREATE, taskOf(notification));
}

void SendRerollTaskCommand::act(const Notification& notification) {
    tell(Names::TYPE_ROLL, taskOf(notification));
}

void SendTaskDoneCommand::act(const Notification& notification) {
    const DQTaskVO& task = taskOf(notification);
    if (!task.isCompleted()) return;
    OfflineProxy& state = OfflineProxy::get();
    // An id is kept once, however often its reward is claimed, and is saved before `tell`, which
    // does nothing offline.
    if (!contains(state.completedQuests, task.id)) state.completedQuests.push_back(task.id);
    state.save();
    tell(Names::TYPE_DONE, task);
}

void SendTimerOutTaskCommand::act(const Notification& notification) {
    DQTaskVO& task = taskOf(notification);
    // If nothing can be sent now, the mark stays and `checkNeedToChange` tries again.
    task.needToChange = true;  // until the answer replaces it
    tell(Names::TYPE_TIMER_OUT, task);
}

void SendReduceTimeCommand::act(const Notification& notification) {
    DQTaskVO& task = taskOf(notification);
    const AdvDataVO* const video = model().get<AdvertisingProxy>()->getEventByAlias(AdvType::COOLDOWN_QUEST);
    if (!video || !task.isCooldown) return;
    // At least one second stays, and `tickTasks` then ends the pause as usual: with 600 left, a
    // video worth 900 leaves 1 and one worth 200 leaves 400.
    task.cooldown.set(static_cast<int>(std::max(task.cooldown.seconds() - video->reduceTime, 1.0)));
    OfflineProxy::get().questSetCooldownById(task.id, task.cooldown.seconds());
    OfflineProxy::get().save();
}

void SendDQuestProgressCommand::act(const Notification& notification) {
    // The end of a level saves what it has counted. What counts while its result is up comes after that.
    if (notification.type() != DailyQuestsProxy::FORCE && model().get<CurrentLevelProxy>()->completeEnable)
        return;
    const DQTaskVO& task = taskOf(notification);
    OfflineProxy::get().questSetProgress(task.character, task.progress());
    OfflineProxy::get().save();
}

}  // namespace game
