#pragma once

#include <functional>
#include <map>

#include "platform/services/practice/sheets.h"
#include "platform/services/practice/stand_in.h"
#include "platform/services/store.h"

namespace platform {

/// A store that charges nothing. What is bought stays in its file until it is consumed.
class PracticeStore final : public Store, private StandIn {
public:
    /// Play money: the sign that stands for no currency. The fonts draw it as a flower.
    static constexpr std::string_view CURRENCY = "\u00a0¤";
    /// By item id.
    using Prices = std::map<std::string, double>;

    /// The prices are asked for when they are first needed.
    PracticeStore(std::function<Prices()> prices, Ref<PracticeSheets> sheets);

    /// The token of a purchase, by which the practice server knows that this store has sold it.
    static std::string tokenOf(std::string_view itemId, std::string_view orderId);

    void start(std::string_view publicKey, Reply onReady) override;
    bool isRunning() const override { return isRunning_; }
    std::string catalogueCurrency() const override { return std::string(CURRENCY); }
    void loadInventory(Reply reply) override;
    void loadItemDetails(const std::vector<std::string>& itemIds, Reply reply) override;
    void purchase(const std::string& itemId, Reply reply) override;
    void purchaseSubscription(const std::string& itemId, Reply reply) override;
    void consume(const std::string& itemId, Reply reply) override;
    void tryPurchase(Trial trial, Reply reply) override;

private:
    const Prices& prices();
    StoreReply sell(const std::string& itemId);

    std::function<Prices()> readPrices_;
    Prices prices_;
    Ref<PracticeSheets> sheets_;
    bool isRunning_ = false;
};

}  // namespace platform
