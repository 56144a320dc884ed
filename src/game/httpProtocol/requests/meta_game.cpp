/*
 * Turns the answers about repairs and feather purchases into client state, and works out the same
 * two answers from the local state. The offline answers use the field names that the response
 * methods read, so one translation serves either source. A repair is remembered by its alias
 * before its price and prize are settled, and a purchase takes the coins before it credits the
 * feathers.
 */
#include "game/httpProtocol/requests/meta_game.h"

#include <algorithm>

#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/rewards.h"
#include "game/lookup.h"

namespace game {

using platform::Value;

Value RequestMetaQuestDone::response(const Value& answer) {
    Value state = SrvReward::readRewards(answer);
    if (answer["meta"].isText()) state.set("meta_data", Value::list({answer["meta"]}));
    if (answer[SrvReward::REWARDS].isSet()) state.set("game_quests_rewards", answer[SrvReward::REWARDS]);
    if (answer["feather"].isSet()) state.edit("playerData").set("feathers", answer["feather"]);
    return state;
}

Value RequestMetaQuestDoneOffline::answer(const Value& data, OfflineProxy& state) {
    const std::string alias = data.text("alias");
    const Value& task = findEntry(state.cms["meta"]["metas"], alias);
    if (!task.isSet()) return Value::object();
    Value done = Value::object({{"meta", alias}});
    // A repeated alias gets the bare confirmation: no price is taken and no prize is paid again.
    if (contains(state.metaQuests, alias)) return done;

    state.metaQuests.push_back(alias);
    const int price = task.integer("feather");
    // The balance stops at zero instead of refusing: with 3 feathers and a price of 5, 0 remain
    // and the repair still counts.
    if (price > 0) state.feather = std::max(state.feather - price, 0);
    state.payPrize(task, done);
    // Written after the prize, so it reports the balance as it stands then.
    if (price > 0) done.set("feather", state.feather);
    return done;
}

Value RequestBuyFeathersMoney::response(const Value& answer) {
    if (errorCodeOf(answer) == ServerErrorCode::NO_MONEY) return ServerErrorType::NO_MONEY;
    if (answer.has(ERROR)) return {};
    return Value::object(
        {{"playerData", Value::object({{"coins", answer[COINS]}, {"feathers", answer[FEATHERS]}})}});
}

Value RequestBuyFeathersMoneyOffline::answer(const Value&, OfflineProxy& state) {
    const Value pack = state.cms["moon_data"]["chicks"];
    const Value feathers = Value::object({{"type", "feather"}, {"count", pack["count"]}});
    // Checked before the coins are taken, so a pack that cannot be paid out costs nothing.
    if (!isPayable(feathers)) return errorAnswer(ServerErrorCode::NO_TEMPLATE);
    if (!state.takeCoins(pack.integer("cost"))) return errorAnswer(ServerErrorCode::NO_MONEY);
    return state.credit(Value::list({feathers})).set(RequestBuyFeathersMoney::COINS, state.coins);
}

}  // namespace game
