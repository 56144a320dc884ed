/*
 * Gathers one purchase for analytics: the price is fixed at construction, while received items and
 * keyed additions are put in afterwards. The open sales windows are also noted at construction, so
 * the object must be made while they are still on the screen.
 */
#include "game/dataBase/analytics/buy_info.h"

#include "game/lookup.h"
#include "platform/core/errors.h"

namespace game {

BuyInfo::BuyInfo(std::string_view currencyType, std::string_view currencyAlias, double currencyAmount)
    : currency_{std::string(currencyType), std::string(currencyAlias), currencyAmount} {}

// The price becomes the currency entry, and each product adds one received entry, even if two
// share an alias.
platform::Ref<BuyInfo> BuyInfo::forCoins(double price, std::string_view transactionID,
                                         const Products& received) {
    const auto info = platform::make<BuyInfo>(CoinsProduct::TYPE, CoinsProduct::ALIAS, price);
    if (!transactionID.empty()) info->expandInfo(TRANSACTION_ID, transactionID);
    for (const auto& product : received)
        info->addReceivedItem(product->type(), product->alias(), product->count());
    return info;
}

void BuyInfo::addReceivedItem(std::string_view type, std::string_view alias, double amount) {
    received_.push_back({std::string(type), std::string(alias), amount});
}

void BuyInfo::expandInfo(std::string_view key, platform::Value data) {
    const std::string quoted = '"' + std::string(key) + '"';
    // Checked before anything is stored, so a repeated key throws and the first value stays.
    if (hasAddition(key))
        throw platform::ThrowError("Дополнительные данные о покупке " + quoted + " уже были указаны.");
    if (!data.isSet())
        throw platform::ThrowError("Дополнительные данные не могут быть null. Ключ " + quoted + ".");
    additions_.set(key, std::move(data));
}

// Searches the places noted at construction, so windows closed since then still count.
bool BuyInfo::wasAt(screens::SalesPlace place) const { return contains(places_, place); }

}  // namespace game
