#include "game/httpProtocol/requests/quests.h"

#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/rewards.h"
#include "game/lookup.h"

namespace game {

using platform::Value;

namespace {

Value readTasks(const Value& answer) {
    Value state = Value::object();
    if (answer["quests"].isSet()) state.set("dQuestUpdateData", answer["quests"]);
    if (answer.number("questReroll") > 0) state.set("questReroll", answer["questReroll"]);
    return state;
}

}  // namespace

Value RequestQuestsGetInfoCache::response(const Value& answer) {
    if (!answer.isObject() || answer.has(ERROR)) return {};
    const int taskId = requestData().integer("quest_id");
    const bool done = requestData().text("event") == "done";
    Value state = readTasks(answer);
    // A task that is paid always ends, also when the server names no pause.
    if (done || answer.has("cooldown")) {
        state.set("questCooldown",
                  Value::object({{"taskId", taskId}, {"cooldown", answer.number("cooldown")}}));
    }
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
    if (answer["globq"].isText()) state.set("global_quest_data", Value::list({answer["globq"]}));
    if (answer[SrvReward::REWARDS].isSet()) state.set("game_quests_rewards", answer[SrvReward::REWARDS]);
    return state;
}

Value RequestGlobalQuestDoneOffline::answer(const Value& data, OfflineProxy& state) {
    const std::string alias = data.text("alias");
    const Value& quest = findEntry(state.cms["global_quests"]["quests"], alias, "quest_alias");
    if (!quest.isSet()) return Value::object();
    Value done = Value::object({{"globq", alias}});
    if (contains(state.globalQuests, alias)) return done;
    state.globalQuests.push_back(alias);
    state.payPrize(quest, done);
    return done;
}

}  // namespace game
