#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/services/store.h"

namespace game {

/// The game's way to the store. Every request is answered once, in a later step, and to its own caller;
/// where there is no store, by a failure.
class InAppBillingManager {
public:
    using Reply = platform::Store::Reply;

    /// Starts the store, and asks it what the player owns.
    static void init();
    static bool isReady();
    /// Whether the last look at what the player owns has succeeded.
    static bool isItemsReady();
    static bool isServiceRunning();
    /// Bought and not consumed, as far as the store has told.
    static std::optional<platform::PurchaseRecord> ownedItem(const std::string& itemName);
    static bool isAlreadyOwnItem(const std::string& itemName) { return ownedItem(itemName).has_value(); }

    static std::string catalogueCurrency();
    static void loadItemDetails(const std::vector<std::string>& items, Reply callBack = {});
    static void purchaseItem(const std::string& itemName, Reply callBack = {});
    static void purchaseSub(const std::string& subscriptionName);
    static void consumeItem(const std::string& itemName, Reply callBack = {});
    static void reloadInventory(Reply callBack = {});

    // Purchases that only pretend.
    static void testPurchase(Reply callBack);
    static void testUnavailable(Reply callBack);
    static void testCancel(Reply callBack);
};

}  // namespace game
