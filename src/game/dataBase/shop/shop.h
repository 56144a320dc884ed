#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "game/dataBase/data_proxy.h"
#include "game/dataBase/shop/shop_items.h"
#include "game/dataBase/texts/amounts.h"
#include "platform/services/store.h"

namespace game {

/// An amount of money as the player reads it.
struct Price {
    double amount = 0;
    /// What follows the figure at once: "EUR".
    std::string currency;

    std::string text() const { return decimalNumber(amount) + currency; }
    std::string textWithCents() const { return centsNumber(amount) + currency; }
};

/// Every price list of the game. The login fills it.
class ShopProxy final : public DataProxy {
public:
    void onRegister() override;
    /// Reads the lists that the data brings, and asks the store for its prices until it has told them.
    void updateData(const platform::Value& data);

    // For coins.
    const BoostersShopSubData& boosters() const { return boosters_; }
    const FailEndShopSubData& failEnd() const { return failEnd_; }
    const LifesRefillSubData& lifesRefill() const { return lifesRefill_; }
    const BalloonsRefillSubData& balloonsRefill() const { return balloonsRefill_; }

    /// He has never bought more shots: his first ones are cheaper.
    static bool isFirstBuyFailend();

    // For money: what is on sale now, what is on sale without a discount, and what stands behind the offers.
    const BankSubData& bankActive() const { return bankActive_; }
    const BankSubData& bankDefault() const { return bankDefault_; }
    const BankSubData& bankOffers() const { return bankOffers_; }

    /// Whether it has a price, and the game knows what to give for it. Nothing else may be shown.
    bool isOnSale(const BankItemData& item) const;
    /// The store's price in the player's currency; the catalogue's where the store has not named one.
    Price price(const BankItemData& item) const;
    static Price cataloguePrice(const BankItemData& item);
    /// "2.99EUR"
    std::string priceText(const BankItemData& item) const { return price(item).text(); }
    /// The price that is struck out beside it: `salePercent` above the store's, or else `oldPrice`.
    std::string formerPriceText(const BankItemData& item, double oldPrice, double salePercent) const;

    /// What the store has told of its items; empty until it has.
    const std::vector<platform::ItemDetails>& arrayAndroidItems() const { return storeItems_; }
    const platform::ItemDetails* getProductDItailsByAlias(std::string_view storeId) const;

    /// Coins, boosters, unlimited lives or spins, by the product's own type; null for any other.
    static platform::Ref<IProduct> makeProduct(std::string_view type, int count, std::string_view alias = {});
    /// The same from a reward record.
    static platform::Ref<IProduct> makeProductFromObject(const platform::Value& reward);

private:
    friend struct ShopParser;
    void askStoreForPrices();

    BoostersShopSubData boosters_;
    FailEndShopSubData failEnd_;
    LifesRefillSubData lifesRefill_;
    BalloonsRefillSubData balloonsRefill_;
    BankSubData bankActive_;
    BankSubData bankDefault_;
    BankSubData bankOffers_;
    std::vector<platform::ItemDetails> storeItems_;
    bool askingStore_ = false;
};

}  // namespace game
