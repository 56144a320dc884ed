#pragma once

#include <string>
#include <string_view>

#include "game/controller/shop/store_purchase.h"
#include "game/dataBase/analytics/buy_info.h"

// Paying on a hosting web page, where the page's network takes the money, and tells the game server of it.
// There this command stands on "BuyBankItem" in the place of the store's. The goods come by the same way as
// the store's: game/paymentValidation.

namespace tarvex {
class AppProxy;
}

namespace game {

class BuyBankItemCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
    bool survivesReload() const override { return true; }

private:
    std::string shownName(const std::string& code) const;
    /// The page's event: {"type", "additional": {"orderId"}}.
    void onOutcome(const platform::Body& event);
    /// False while the disk refuses it.
    bool keepPayment();

    platform::Ref<BuyBankItemVO> order_;
    /// What analysts will read. It notes at once in which windows he bought: they may be gone when he has
    /// paid.
    platform::Ref<BuyInfo> report_;
    platform::PurchaseRecord paid_;
};

/// Turns the catalogue's dollars into the money of the page's user.
class CurrencyConverter {
public:
    static constexpr std::string_view CURRENCY_CODE = "USD";
    static constexpr double EXCHANGE = 1;

    /// The page's record: {"user_currency", "usd_exchange_inverse"}. Only one network has it.
    CurrencyConverter(const tarvex::AppProxy& app, const platform::Value& objCurrency);
    /// With two decimals.
    std::string converter(double dollars) const;

    std::string userCurrency{CURRENCY_CODE};
    double usdExchangeInverse = EXCHANGE;
};

}  // namespace game
