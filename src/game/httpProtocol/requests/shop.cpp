#include "game/httpProtocol/requests/shop.h"

#include <algorithm>

#include "game/httpProtocol/goods_merge.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/requests/auth.h"
#include "game/httpProtocol/rewards.h"
#include "platform/core/clock.h"
#include "platform/services/store.h"

namespace game {

using platform::Value;

// ---- For coins ----

namespace {

constexpr std::string_view beforeLevel = "shop_items_startlevel", inLevel = "shop_items_ingame";

const Value& shopItem(const LocalState& state, std::string_view place, std::string_view alias) {
    return findEntry(state.cms[place]["items"], alias, "item_alias")["object"];
}

Value sell(LocalState& state, std::string_view place, std::string_view alias) {
    const Value& item = shopItem(state, place, alias);
    Value answer = Value::object();
    if (!item.isObject()) return answer;
    if (item.text("cost_type") == "coins") {
        if (!state.takeCoins(item.integer("cost"))) return errorAnswer(ServerErrorCode::NO_MONEY);
        answer.set("coins", state.coins);
    }
    const std::string booster = item.text("alias");
    state.addItem({booster, item.integer("count")});
    answer.set("item", toValue(LocalState::Item{booster, state.stockOf(booster)}));
    return answer;
}

}  // namespace

Value BoosterPurchaseRequest::response(const Value& answer) {
    if (errorCodeOf(answer) == ServerErrorCode::NO_MONEY) return ServerErrorType::NO_MONEY;
    Value state = SrvReward::readRewards(answer);
    if (const Value& item = answer["item"]; item.isObject()) {
        state.edit("boosters")
            .set(item.text("alias"),
                 Value::object({{"alias", item["alias"]}, {"count", item["count"]}, {"active", true}}));
    }
    return state;
}

Value RequestBuyInStartLevelOffline::answer(const Value& data, OfflineProxy& state) {
    return sell(state, beforeLevel, data.text("alias"));
}

Value RequestBuyInGameOffline::answer(const Value& data, OfflineProxy& state) {
    return sell(state, inLevel, data.text("alias"));
}

Value RequestBuyBooster::alternativeRequest() {
    const LocalState& state = OfflineProxy::get();
    const std::string alias = requestData().text("shopItem"), booster = requestData().text("booster");
    const int more = shopItem(state, inLevel, alias)
                         .integer("count", shopItem(state, beforeLevel, alias).integer("count"));
    return Value::object(
        {{"boosters", Value::list({toValue(LocalState::Item{booster, state.stockOf(booster) + more})})}});
}

// ---- For money ----

Value RequestPaymentMobile::response(const Value& answer) {
    if (!answer.isObject()) return {};
    // "Already received" is a yes, too: the first one was lost on its way here.
    if (answer.has(ERROR) && errorCodeOf(answer) != ServerErrorCode::ALREADY_RECEIVED) return answer;
    return SrvReward::readRewards(platform::make<RequestPaymentMobileOffline>()->loadData(requestData()));
}

Value RequestPaymentMobileOffline::answer(const Value& data, OfflineProxy& state) {
    const platform::PurchaseRecord record{data.text("store_id"), data.text("order_id"), data.text("token")};
    const std::string& item = record.itemId;
    const Value& entry = state.storeEntry(item);
    if (entry.isAbsent() || state.isCredited(record.identity())) return {};

    state.creditedOrders.push_back(record.identity());
    state.userPaymentGroup = addMoney(state.userPaymentGroup, priceOf(entry["cost"]));
    Value rewards = state.credit(entry["rewards"]);
    // A discount is good for one purchase.
    if (const Value usual = state.bankEntries("new"); item.find("discount") != item.npos && usual.isList()) {
        state.discontTimeCount = 0;
        state.discontTimeStamp = 0;
        rewards.set("bank", usual);
        rewards.set(SrvReward::DISCOUNT_BANK, 0);
    }
    return Value::object({{SrvReward::REWARDS, rewards}});
}

Value RequestStatus::prepareRequestData(std::string_view authKey, std::string_view paymentId) {
    return Value::object({{"key", authKey}, {"paymentId", paymentId}});
}

Value RequestStatus::response(const Value& answer) {
    if (!answer.isObject() || answer.has(ERROR)) return answer;
    OfflineProxy& local = OfflineProxy::get();
    const LocalState before = local;
    const TimeStamp now = platform::Clock::epochMs();
    const Value bought = platform::make<RequestPaymentMobileOffline>()->loadData(requestData());
    takeGiven(answer, before, local, now);
    // No push tells the server of coins, so its own count is asked only where the catalogue knows no goods.
    if (!bought.isObject()) local.coins = std::max(local.coins, answer.integer("coins"));
    const auto lengthen = [now](LocalState::Stock stock, double seconds) {
        stock.catchUp(now);
        if (seconds <= stock.unlimited) return;
        stock.unlimited = seconds;
        stock.unlimitedTimeStamp = now;
    };
    lengthen(local.earth(), answer.number("unlimit_life"));
    lengthen(local.moon(), answer["moon"].number("unlim"));

    // The proxies hear what the player has here now.
    Value totals = Value::object(
        {{"coins", local.coins},
         {"feather", local.feather},
         {"fortuna_spins", local.fortunaSpins},
         {"items", toValue(local.items)},
         {"life", local.lives},
         {"unlimit_life", local.earth().unlimitedTime(now)},
         {"moon",
          Value::object({{"lives", local.balloons}, {"unlimit_life", local.moon().unlimitedTime(now)}})}});
    for (const Value& news : {answer, bought[SrvReward::REWARDS]}) {
        if (news.has("discount_bank")) totals.set("discount_bank", news["discount_bank"]);
    }
    const Value& packs = answer[SrvReward::REWARDS]["bank"]["active"];
    totals.set("bank", packs.isList() ? packs : bought[SrvReward::REWARDS]["bank"]);
    return SrvReward::readRewards(Value::object({{std::string(SrvReward::REWARDS), totals}}));
}

Value RequestSmartOffersCache::response(const Value& answer) {
    Value state = Value::object();
    if (answer.has("rotations")) state.set("rotationOffers", answer["rotations"]);
    if (answer.has("logic")) state.set("logicOffers", answer["logic"]);
    return state;
}

}  // namespace game
