#pragma once

#include <string>
#include <string_view>

#include "game/dataBase/shop/shop_items.h"
#include "game/orlun/integration/payment_params.h"
#include "game/screens.h"
#include "platform/facade/facade.h"
#include "platform/services/store.h"
#include "tarvex/framework/common/progress.h"

// From a tap on a price to the store's yes. The goods come later, when the game server has agreed:
// game/paymentValidation.

namespace game {

/// What a button with a price in money does: `buyInStore(item, TagPlace::LOBBY, TagCurrency::LIFE)`.
/// `onEnd` hears whether the player has paid, on every path; offline at once. The windows that tell him how
/// it went open by themselves.
void buyInStore(const platform::Ref<BankItemData>& item, std::string_view tagPlace,
                std::string_view tagCurrency, const platform::Callback<bool>& onEnd = {});

/// The body of "BuyBankItem". The handle ends with a `PaymentResult`.
struct BuyBankItemVO final : platform::Object {
    BuyBankItemVO(platform::Ref<BankItemData> bankItem, std::string_view tagPlace,
                  std::string_view tagCurrency, platform::Ref<tarvex::Progress> progress = {})
        : iBankItem(std::move(bankItem)),
          iTagPlace(tagPlace),
          iTagCurrency(tagCurrency),
          iProgress(std::move(progress)) {}

    const platform::Ref<BankItemData> iBankItem;
    const std::string iTagPlace;
    const std::string iTagCurrency;
    const platform::Ref<tarvex::Progress> iProgress;
};

/// Lets the player pay only when the game server is there to take the purchase.
class BuyBankItemMobileCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
    bool survivesReload() const override { return true; }

private:
    void onServerTest(const platform::Value& answer);
    void onNoConnection();
    void onPayment(const platform::Body& outcome);
    void giveUp(screens::NoPurchase why);
    void finish(std::string_view result);

    platform::Ref<BuyBankItemVO> order_;
};

/// On "SEND_PAYMENT": the talk with the store.
class MobilePaymentCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
    bool survivesReload() const override { return true; }

private:
    void purchase();
    void onPurchase(const platform::StoreReply& reply);
    void handOver(const platform::PurchaseRecord& record);
    void giveUp(bool cancelled);

    platform::Ref<PaymentParams> payment_;
};

}  // namespace game
