/*
 * Passes purchases and questions to the platform's store and remembers in one shared `Account`
 * what the store has told. `init` starts the store and, if that succeeds, loads the inventory.
 * Requests that change what the player owns are wrapped by `reloadingFirst`, so a success starts
 * another load, and `reloadInventory` is where the list of owned items gets replaced. `ownedItem`
 * reads that list without asking the store, so it is as fresh as the last successful load.
 */
#include "game/services/in_app_billing_manager.h"

#include <algorithm>

#include "game/services/outside.h"
#include "platform/app/timers.h"
#include "platform/services/services.h"

namespace game {

namespace {

using platform::Store;
using platform::StoreReply;
using Reply = InAppBillingManager::Reply;

/// What the store has told since `init`.
struct Account final : platform::Object {
    bool isReady = false;
    bool isItemsReady = false;
    // Replaced as a whole by a successful load. A failed one leaves the old list standing, while
    // `isItemsReady` turns false.
    std::vector<platform::PurchaseRecord> owned;
};

platform::Ref<Account>& account() {
    static platform::Ref<Account> kept = platform::make<Account>();
    return kept;
}

/// Null where there is none; the caller then hears of that.
Store* storeFor(const Reply& callBack) {
    Store* store = platform::Services::instance().store.get();
    if (!store)
        platform::Timers::after(0, {account().get(), [callBack] { callBack({"There is no store."}); }});
    return store;
}

/// For requests that change what the player owns.
Reply reloadingFirst(Reply callBack) {
    // The reload is only started before `callBack` hears. Its answer comes in a later step, so
    // inside `callBack` `ownedItem` can still tell the state before the purchase. A failed request
    // leaves the inventory alone.
    return {account().get(), [callBack](const StoreReply& reply) {
                if (reply) InAppBillingManager::reloadInventory();
                callBack(reply);
            }};
}

void tryPurchase(Store::Trial trial, const Reply& callBack) {
    // Trials take the same way as real purchases, including the reload after a success.
    if (Store* store = storeFor(callBack)) store->tryPurchase(trial, reloadingFirst(callBack));
}

}  // namespace

void InAppBillingManager::init() {
    // Both flags and the list start anew, so nothing from an earlier start is taken for the
    // present store's word.
    account() = platform::make<Account>();
    const auto& store = platform::Services::instance().store;
    if (!store) return;
    store->start(Outside::setting("storePublicKey"), {account().get(), [](const StoreReply& reply) {
                                                          // The flag follows the outcome of the start. After a
                                                          // failure the inventory is not asked for, and
                                                          // `isItemsReady` stays false until some later load
                                                          // succeeds.
                                                          account()->isReady = static_cast<bool>(reply);
                                                          if (reply) reloadInventory();
                                                      }});
}

bool InAppBillingManager::isReady() { return account()->isReady; }
bool InAppBillingManager::isItemsReady() { return account()->isItemsReady; }

bool InAppBillingManager::isServiceRunning() {
    const auto& store = platform::Services::instance().store;
    // Asks the store at this moment, whereas `isReady` remembers how the start ended.
    return store && store->isRunning();
}

std::optional<platform::PurchaseRecord> InAppBillingManager::ownedItem(const std::string& itemName) {
    const auto& owned = account()->owned;
    const auto found = std::ranges::find(owned, itemName, &platform::PurchaseRecord::itemId);
    // The record is copied out, so it stays valid when a later load replaces the list.
    return found == owned.end() ? std::nullopt : std::optional(*found);
}

std::string InAppBillingManager::catalogueCurrency() {
    const Store* store = platform::Services::instance().store.get();
    return store ? store->catalogueCurrency() : "USD";
}

void InAppBillingManager::loadItemDetails(const std::vector<std::string>& items, Reply callBack) {
    // Details change nothing the player owns, so `callBack` goes to the store without
    // `reloadingFirst`.
    if (Store* store = storeFor(callBack)) store->loadItemDetails(items, callBack);
}

void InAppBillingManager::purchaseItem(const std::string& itemName, Reply callBack) {
    if (Store* store = storeFor(callBack)) store->purchase(itemName, reloadingFirst(callBack));
}

void InAppBillingManager::purchaseSub(const std::string& subscriptionName) {
    // The caller hears no outcome. A subscription that was bought shows itself through the
    // inventory loaded afterwards.
    if (Store* store = storeFor({})) store->purchaseSubscription(subscriptionName, reloadingFirst({}));
}

void InAppBillingManager::consumeItem(const std::string& itemName, Reply callBack) {
    if (Store* store = storeFor(callBack)) store->consume(itemName, reloadingFirst(callBack));
}

void InAppBillingManager::reloadInventory(Reply callBack) {
    Store* store = storeFor(callBack);
    if (!store) return;
    store->loadInventory({account().get(), [callBack](const StoreReply& reply) {
                              // Flag and list are brought up to date before `callBack` runs, so
                              // the caller can use `ownedItem` in it at once.
                              account()->isItemsReady = static_cast<bool>(reply);
                              if (reply) account()->owned = reply.purchases;
                              callBack(reply);
                          }});
}

void InAppBillingManager::testPurchase(Reply callBack) { tryPurchase(Store::Trial::succeeds, callBack); }
void InAppBillingManager::testUnavailable(Reply callBack) {
    tryPurchase(Store::Trial::unavailable, callBack);
}
void InAppBillingManager::testCancel(Reply callBack) { tryPurchase(Store::Trial::cancelled, callBack); }

}  // namespace game
