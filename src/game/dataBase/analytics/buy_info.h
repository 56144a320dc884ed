#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "game/dataBase/products/products.h"
#include "game/screens.h"

namespace game {

struct BuyInfoItem {
    std::string type;
    std::string alias;
    double amount = 0;
};

/// One purchase as the event "buy" tells it: what was paid, what was received, and where.
class BuyInfo final : public platform::Object {
public:
    // Keys of the additions.
    static constexpr std::string_view TRANSACTION_ID = "transactionID";
    static constexpr std::string_view PRODUCT_PACK_NAME = "productPackName";
    static constexpr std::string_view PRODUCT_PACK_AMOUNT = "productPackAmount";
    static constexpr std::string_view OFFER_TYPE = "offerType";
    static constexpr std::string_view ID = "id";
    static constexpr std::string_view ITEM_KEYS = "itemKeys";

    /// What is on the screen now is the place of the purchase.
    BuyInfo(std::string_view currencyType, std::string_view currencyAlias, double currencyAmount);
    /// A purchase for coins; an empty `transactionID` is left out.
    static platform::Ref<BuyInfo> forCoins(double price, std::string_view transactionID,
                                           const Products& received = {});

    void addReceivedItem(std::string_view type, std::string_view alias, double amount);
    /// A key may be given once, and never without data.
    void expandInfo(std::string_view key, platform::Value data);

    BuyInfoItem generateCurrencyInfo() const { return currency_; }
    const std::vector<BuyInfoItem>& receivedItems() const { return received_; }
    const platform::Value& getAddition(std::string_view key) const { return additions_[key]; }
    bool hasAddition(std::string_view key) const { return additions_.has(key); }
    bool wasAt(screens::SalesPlace place) const;

private:
    BuyInfoItem currency_;
    std::vector<BuyInfoItem> received_;
    platform::Value additions_;
    std::vector<screens::SalesPlace> places_ = screens::salesPlaces();
};

}  // namespace game
