/*
 * Turns purchase records and store replies into Values and reads records back; the lists of a
 * reply appear only if they have entries.
 */
#include "platform/services/store.h"

namespace platform {

Value PurchaseRecord::toValue() const {
    return Value::object({{"itemId", itemId},
                          {"orderId", orderId},
                          {"purchaseToken", purchaseToken},
                          {"purchaseTime", purchaseTime}});
}

PurchaseRecord PurchaseRecord::from(const Value& record) {
    // Outside this range, or not a number, the time becomes 0, because casting a double that does
    // not fit the integer is undefined. 1e15 milliseconds are more than 31000 years, and whole
    // numbers up to there are exact in a double.
    constexpr double latest = 1e15;
    const double time = record.number("purchaseTime");
    return {record.text("itemId"), record.text("orderId"), record.text("purchaseToken"),
            time > 0 && time < latest ? static_cast<std::int64_t>(time) : 0};
}

Value StoreReply::toValue() const {
    Value told = Value::object();
    if (!error.empty()) told.set("error", error);
    for (const PurchaseRecord& purchase : purchases) told.edit("purchases").push(purchase.toValue());
    for (const ItemDetails& item : itemDetails) {
        told.edit("itemDetails")
            .push(Value::object({{"itemId", item.itemId},
                                 {"priceAmountMicros", item.priceAmountMicros},
                                 {"priceCurrencyCode", item.priceCurrencyCode}}));
    }
    return told;
}

}  // namespace platform
