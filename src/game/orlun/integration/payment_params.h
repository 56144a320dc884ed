#pragma once

#include <string>
#include <string_view>

#include "platform/core/callback.h"
#include "platform/facade/notification.h"

namespace game {

/// How a purchase for money has ended.
struct PaymentResult {
    static constexpr std::string_view SUCCEEDED = "PAYMENT_SUCCEEDED";
    static constexpr std::string_view CANCELED = "PAYMENT_CANCELED";
};

/// The body of "SEND_PAYMENT": what the store, or the hosting page, is to sell.
struct PaymentParams final : platform::Object {
    static constexpr std::string_view SEND_PAYMENT = "SEND_PAYMENT";
    using Outcome = platform::Callback<const platform::Body&>;

    explicit PaymentParams(std::string itemCode, int wholePrice = 0, std::string shownName = {},
                           std::string description = {}, int amount = 1, Outcome onOutcome = {})
        : code(std::move(itemCode)),
          price(wholePrice),
          name(std::move(shownName)),
          imageURL(std::move(description)),
          count(amount),
          callback(std::move(onOutcome)) {}

    const std::string code;
    const int price;
    const std::string name;
    const std::string imageURL;
    const int count;
    /// Called once. The store gives its record of the purchase, `PaymentResult::CANCELED` when the player has
    /// thought better of it, or nothing when it has refused; a page gives its event.
    const Outcome callback;
};

}  // namespace game
