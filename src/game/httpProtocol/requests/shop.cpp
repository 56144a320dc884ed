/*
 * Sells boosters for coins and credits goods that were bought for money. Both coin shops share one
 * offline sale and differ only in the section of the catalogue. On the money side, a purchase of
 * the store and one on a hosting page both end in RequestPaymentMobileOffline, which records the
 * order's identity and credits the order once. The first then answers what was gained, while the
 * second also merges what the server reports and answers new totals.
 */
#include "game/httpProtocol/requests/shop.h"

#include <algorithm>

#include "game/httpProtocol/goods_merge.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/pushed_goods.h"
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

// The coins are taken before the stock grows, so a refused payment changes nothing. An item with
// another cost type takes no coins, and its answer has no "coins". The count in the answer is the
// whole stock, not the purchase: with 2 held and 3 bought it says 5.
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
    // Filed under the booster's own alias, which need not be the alias of the shop item that was
    // sent.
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

// Only a forecast: no coins are taken and the stock stays as it is. The count comes from the
// section for use in a level, with the one before the level as the fallback. With 2 in stock and 3
// in the item, it answers 5.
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
    // The goods are found on the device from the data that was sent, not in the server's answer.
    return SrvReward::readRewards(platform::make<RequestPaymentMobileOffline>()->loadData(requestData()));
}

Value RequestPaymentMobileOffline::answer(const Value& data, OfflineProxy& state) {
    const platform::PurchaseRecord record{data.text("store_id"), data.text("order_id"), data.text("token")};
    const std::string& item = record.itemId;
    const Value& entry = state.storeEntry(item);
    // An unknown item or an order that was credited before ends here with an empty value, ahead of
    // every change to the state.
    if (entry.isAbsent() || state.isCredited(record.identity())) return {};

    // This list is what keeps a repeated order from paying twice: the identity stored here has to
    // be the one that isCredited is asked about above.
    state.creditedOrders.push_back(record.identity());
    state.userPaymentGroup = addMoney(state.userPaymentGroup, priceOf(entry["cost"]));
    Value rewards = state.credit(entry["rewards"]);
    // A discount is good for one purchase.
    if (const Value usual = state.bankEntries("new"); item.find("discount") != item.npos && usual.isList()) {
        // Reached only when the item's id contains "discount" and the usual offers are a list.
        // Without that list the discount's time is left as it is.
        state.discontTimeCount = 0;
        state.discontTimeStamp = 0;
        rewards.set(SrvReward::BANK, usual);
        rewards.set(SrvReward::DISCOUNT_BANK, 0);
    }
    return Value().set(SrvReward::REWARDS, rewards);
}

Value RequestStatus::prepareRequestData(std::string_view authKey, std::string_view paymentId) {
    return Value::object({{"key", authKey}, {"paymentId", paymentId}});
}

namespace {

/// What he has now, as answers report it.
Value totalsOf(LocalState& state, TimeStamp now) {
    Value totals;
    totals.set(SrvReward::COINS, state.coins);
    totals.set(SrvReward::FEATHERS, state.feather);
    totals.set(SrvReward::FORTUNA_SPINS, state.fortunaSpins);
    totals.set(SrvReward::ITEMS, toValue(state.items));
    totals.set(SrvReward::LIFE, state.lives);
    totals.set(SrvReward::UNLIMIT_LIFE, state.earth().unlimitedTime(now));
    // A reference into totals, so the two values of the moon land in the nested block without
    // being set again.
    Value& moon = totals.edit(SrvReward::MOON);
    moon.set(SrvReward::BALLOONS_LIVES, state.balloons);
    moon.set(SrvReward::BALLOONS_UNLIMIT_TIME, state.moon().unlimitedTime(now));
    return totals;
}

/// Credits the order, and what the server has given besides: it has `told` what he has there. Answers the new
/// totals.
Value payOut(const Value& order, const Value& told) {
    OfflineProxy& state = OfflineProxy::get();
    const TimeStamp now = platform::Clock::epochMs();
    // Noted before the order is credited. Taken any later, it would already contain the bought
    // goods, and takeGiven would not get the earlier state to compare with.
    const LocalState::Goods before = goodsOf(state);
    // An order that was credited before adds nothing here, but the totals below are answered all
    // the same.
    const Value answer = platform::make<RequestPaymentMobileOffline>()->loadData(order);
    const Value& bought = answer[SrvReward::REWARDS];
    takeGiven(told, before, state, now);
    // No push tells the server of coins, so its own count is asked only where the catalogue knows no goods.
    if (state.storeEntry(order.text("store_id")).isAbsent())
        state.coins = std::max(state.coins, told.integer(SrvReward::COINS));
    mergeUnlimited(told, SrvReward::UNLIMIT_LIFE, state.earth(), now);
    mergeUnlimited(told[SrvReward::MOON], "unlim", state.moon(), now);

    // Built after the last merge, so that the totals include the purchase, the server's gifts and
    // the unlimited times.
    Value totals = totalsOf(state, now);
    for (const Value& news : {told, bought}) {
        // The purchase comes second in the list and so has the last word: the 0 that it sets after
        // a discount replaces a value from the server.
        if (news.has(SrvReward::DISCOUNT_BANK))
            totals.set(SrvReward::DISCOUNT_BANK, news[SrvReward::DISCOUNT_BANK]);
    }
    // Active packs that the server names go first. Only when they are no list does the bank of the
    // purchase stand in.
    const Value& packs = told[SrvReward::REWARDS][SrvReward::BANK]["active"];
    return totals.set(SrvReward::BANK, packs.isList() ? packs : bought[SrvReward::BANK]);
}

}  // namespace

Value RequestStatus::response(const Value& answer) {
    // A failed answer is handed back as it came, and the order is not credited.
    if (!answer.isObject() || answer.has(ERROR)) return answer;
    return SrvReward::readRewards(Value().set(SrvReward::REWARDS, payOut(requestData(), answer)));
}

// Each block is passed on only if the answer has it, so an answer with neither gives an empty
// object, not empty offers.
Value RequestSmartOffersCache::response(const Value& answer) {
    Value state = Value::object();
    if (answer.has("rotations")) state.set("rotationOffers", answer["rotations"]);
    if (answer.has("logic")) state.set("logicOffers", answer["logic"]);
    return state;
}

}  // namespace game
