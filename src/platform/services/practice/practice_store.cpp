/*
 * Sells items for play money and keeps what is owned in one object, from item id to purchase
 * record. A purchase is checked, confirmed on a sheet and then written by sell; loadInventory
 * reads the records back, and consume erases one so that the item can be bought again. Replies
 * carry an error text, which is empty on success.
 */
#include "platform/services/practice/practice_store.h"

#include <cmath>

#include "platform/app/codec.h"
#include "platform/core/clock.h"

namespace platform {

namespace {

constexpr const char* unavailable = "The item is not available.";
constexpr const char* alreadyOwned = "The item is owned already.";
constexpr const char* notWritten = "The store could not write its file.";

StoreReply cancelled() { return {.error = "The player has cancelled.", .cancelled = true}; }

// The token is computed from the item and order ids, so whoever has both can compute it again and
// compare.
PurchaseRecord newOrder(const std::string& itemId) {
    const std::string orderId = "PLAY." + randomId().substr(0, 20);
    return {itemId, orderId, PracticeStore::tokenOf(itemId, orderId), Clock::epochMs()};
}

}  // namespace

PracticeStore::PracticeStore(std::function<Prices()> prices, Ref<PracticeSheets> sheets)
    : StandIn("store"), readPrices_(std::move(prices)), sheets_(std::move(sheets)) {}

std::string PracticeStore::tokenOf(std::string_view itemId, std::string_view orderId) {
    // The line break keeps the two parts apart: "ab" with "c" and "a" with "bc" give different
    // input to the hash.
    return sha1(bytesOf(std::string(itemId) + '\n' + std::string(orderId)));
}

const PracticeStore::Prices& PracticeStore::prices() {
    // Read once and then reused; an empty table is asked for again at the next call.
    if (prices_.empty()) prices_ = readPrices_();
    return prices_;
}

void PracticeStore::start(std::string_view, Reply onReady) {
    isRunning_ = true;
    answer(onReady, {});
}

void PracticeStore::loadInventory(Reply reply) {
    StoreReply inventory;
    for (const auto& [itemId, record] : kept()["owned"].fields())
        inventory.purchases.push_back(PurchaseRecord::from(record));
    answer(reply, inventory);
}

void PracticeStore::loadItemDetails(const std::vector<std::string>& itemIds, Reply reply) {
    StoreReply details;
    for (const std::string& id : itemIds) {
        // Unknown ids are left out without an error. Prices are told in millionths, so 1.99
        // becomes 1990000, and rounding removes what the floating-point product is off by.
        if (const auto price = prices().find(id); price != prices().end())
            details.itemDetails.push_back({id, std::round(price->second * 1e6), std::string(CURRENCY)});
    }
    answer(reply, details);
}

void PracticeStore::purchase(const std::string& itemId, Reply reply) {
    const auto price = prices().find(itemId);
    if (price == prices().end()) return answer(reply, {unavailable});
    if (kept()["owned"].has(itemId)) return answer(reply, {alreadyOwned});
    sheets_->show({.kind = PracticeSheet::Kind::purchase, .price = price->second},
                  {life(), [this, itemId, reply](bool taken) { reply(taken ? sell(itemId) : cancelled()); }});
}

StoreReply PracticeStore::sell(const std::string& itemId) {
    Value owned = kept()["owned"];
    // Checked again because the sheet was open since the check in purchase, and the item may have
    // been bought meanwhile.
    if (owned.has(itemId)) return {alreadyOwned};
    const PurchaseRecord order = newOrder(itemId);
    owned.set(itemId, order.toValue());
    // The order is handed out only if it was written; otherwise the reply has just the error.
    return keep("owned", owned) ? StoreReply{.purchases = {order}} : StoreReply{notWritten};
}

void PracticeStore::purchaseSubscription(const std::string&, Reply reply) { answer(reply, {unavailable}); }

void PracticeStore::consume(const std::string& itemId, Reply reply) {
    Value owned = kept()["owned"];
    if (!owned.has(itemId)) return answer(reply, {"The item is not owned."});
    owned.erase(itemId);
    answer(reply, {keep("owned", owned) ? "" : notWritten});
}

void PracticeStore::tryPurchase(Trial trial, Reply reply) {
    // This order is never added to the owned items, so the inventory does not show it and it
    // cannot be consumed.
    if (trial == Trial::succeeds) return answer(reply, {.purchases = {newOrder("trial")}});
    answer(reply, trial == Trial::cancelled ? cancelled() : StoreReply{unavailable});
}

}  // namespace platform
