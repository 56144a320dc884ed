#include "game/views/windows/shop/purchase_result_windows.h"

#include "game/screens.h"
#include "game/views/widgets/reward_row.h"
#include "platform/core/date.h"

namespace game {

class PurchaseSuccessTextUpdateCommand final : public WindowTexts<PurchaseSuccessMediator> {
    void write(PurchaseSuccessMediator& window) override {
        const auto& time = window.purchaseTime_;
        const std::string when = time ? platform::localTimeText(*time, "%Y-%m-%d %H:%M") + "\n" : "";
        window.setText("description.txtDescription", when + localized("window_purchase_success_description"));
        showRewards(window.part("goods"), window.goods_);
    }
};

PurchaseSuccessMediator::PurchaseSuccessMediator(Products goods, std::optional<std::int64_t> purchaseTime)
    : GameWindow("PurchaseSuccessMediator", Priority::PRIORITY_HIGH,
                 commands<ClosingButtonsCommand, PurchaseSuccessTextUpdateCommand>()),
      goods_(std::move(goods)),
      purchaseTime_(purchaseTime) {
    backdrop = Backdrop::whenOpen;
}

PurchaseFailMediator::PurchaseFailMediator()
    : GameWindow("PurchaseFailMediator", Priority::PRIORITY_HIGH, commands<ClosingButtonsCommand>()) {
    backdrop = Backdrop::whenOpen;
}

void screens::openPurchaseSuccess(const Products& goods, std::optional<std::int64_t> purchaseTime) {
    openWindow<PurchaseSuccessMediator>(goods, purchaseTime);
}

void screens::openPurchaseFail() { openWindow<PurchaseFailMediator>(); }

}  // namespace game
