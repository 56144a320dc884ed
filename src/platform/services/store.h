#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "platform/core/callback.h"
#include "platform/core/value.h"

namespace platform {

struct PurchaseRecord {
    std::string itemId;
    std::string orderId;
    std::string purchaseToken;      // what a server validates
    std::int64_t purchaseTime = 0;  // milliseconds since 1970

    /// What tells it from all others: trial and gift purchases have no order id.
    const std::string& identity() const { return orderId.empty() ? purchaseToken : orderId; }

    Value toValue() const;
    static PurchaseRecord from(const Value& record);
};

struct ItemDetails {
    std::string itemId;
    double priceAmountMicros = 0;
    std::string priceCurrencyCode;
};

struct StoreReply {
    /// Why it failed; empty when all went well.
    std::string error{};
    /// It failed because the player has thought better of it.
    bool cancelled = false;
    /// Those that the player owns; after a purchase that one comes first.
    std::vector<PurchaseRecord> purchases{};
    std::vector<ItemDetails> itemDetails{};

    explicit operator bool() const { return error.empty(); }
    /// For the logs.
    Value toValue() const;
};

/// Where goods are bought for money. Every request is answered once, in a later step and in the order of
/// asking. An item stays owned until it is consumed, and cannot be bought again before.
class Store {
public:
    using Reply = Callback<const StoreReply&>;
    enum class Trial { succeeds, unavailable, cancelled };

    virtual ~Store() = default;

    /// The store checks the signatures of purchases against the key.
    virtual void start(std::string_view publicKey, Reply onReady) = 0;
    /// What the game's own catalogue counts in, which is read until the store has told its prices.
    virtual std::string catalogueCurrency() const { return "USD"; }
    virtual bool isRunning() const = 0;
    virtual void loadInventory(Reply reply) = 0;
    virtual void loadItemDetails(const std::vector<std::string>& itemIds, Reply reply) = 0;
    virtual void purchase(const std::string& itemId, Reply reply) = 0;
    virtual void purchaseSubscription(const std::string& itemId, Reply reply) = 0;
    virtual void consume(const std::string& itemId, Reply reply) = 0;
    /// A purchase that only pretends, with a known end.
    virtual void tryPurchase(Trial trial, Reply reply) = 0;
};

}  // namespace platform
