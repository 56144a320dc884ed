/*
 * Translates the answers about characters' tasks, day quests and continents into client state, and
 * pays a continent's prize offline. The task update and the shortened pause share one reader for
 * the task fields. The task update also looks back at its own request: the event and the id that
 * were sent decide whether a reward and a pause are added.
 */
#include "game/httpProtocol/requests/quests.h"

#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/rewards.h"
#include "game/lookup.h"

namespace game {

using platform::Value;

namespace {

using Tasks = RequestQuestsGetInfoCache;

Value readTasks(const Value& answer) {
    Value state = Value::object();
    if (answer[Tasks::QUESTS].isSet()) state.set("dQuestUpdateData", answer[Tasks::QUESTS]);
    // A count of zero or less leaves "questReroll" out of the state.
    if (answer.number(Tasks::REROLL) > 0) state.set("questReroll", answer[Tasks::REROLL]);
    return state;
}

}  // namespace

Value RequestQuestsGetInfoCache::response(const Value& answer) {
    // This comes before any reward, so a failed answer pays nothing, even for "done".
    if (!answer.isObject() || answer.has(ERROR)) return {};
    const int taskId = requestData().integer(QUEST_ID);
    const bool done = requestData().text(EVENT) == "done";
    Value state = readTasks(answer);
    // A task that is paid always ends, also when the server names no pause.
    if (done || answer.has(COOLDOWN)) {
        state.set("questCooldown",
                  Value::object({{"taskId", taskId}, {"cooldown", answer.number(COOLDOWN)}}));
    }
    // The reward is looked up on the device by the task's id, not read from the answer, and joins
    // the state that already holds the tasks.
    if (done) SrvReward::readRewards(OfflineProxy::get().getRewardsDQ(taskId, Value::object()), state);
    return state;
}

Value RequestDQuestReduceTime::response(const Value& answer) { return readTasks(answer); }

Value RequestDailyQuestDone::response(const Value& answer) {
    Value state = SrvReward::readRewards(answer);
    if (answer.has("done")) state.edit("dynamic").set("done", answer["done"]);
    return state;
}

Value RequestGlobalQuestDone::response(const Value& answer) {
    Value state = SrvReward::readRewards(answer);
    if (answer[GLOBQ].isText()) state.set("global_quest_data", Value::list({answer[GLOBQ]}));
    if (answer[SrvReward::REWARDS].isSet()) state.set("game_quests_rewards", answer[SrvReward::REWARDS]);
    return state;
}

Value RequestGlobalQuestDoneOffline::answer(const Value& data, OfflineProxy& state) {
    const std::string alias = data.text(RequestGlobalQuestDone::ALIAS);
    // Continents are matched by "quest_alias", not by the key that findEntry uses by default.
    const Value& quest = findEntry(state.cms["global_quests"]["quests"], alias, "quest_alias");
    if (!quest.isSet()) return Value::object();
    Value done = Value::object({{RequestGlobalQuestDone::GLOBQ, alias}});
    if (contains(state.globalQuests, alias)) return done;
    // Noted in the same list that the check above reads, so a second claim is confirmed without
    // another prize.
    state.globalQuests.push_back(alias);
    state.payPrize(quest, done);
    return done;
}

}  // namespace game
