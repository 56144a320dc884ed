#include "game/views/windows/shop/purchase_result_windows.h"

#include "game/screens.h"
#include "game/views/widgets/reward_row.h"
#include "platform/core/date.h"

namespace game {

namespace {

class PurchaseSuccessTextUpdateCommand final : public WindowTexts<PurchaseSuccessMediator> {
    void write(PurchaseSuccessMediator& window) override { window.writeTexts(); }
};

}  // namespace

PurchaseSuccessMediator::PurchaseSuccessMediator(Products goods, std::optional<std::int64_t> purchaseTime)
    : GameWindow(NAME, Priority::PRIORITY_HIGH, commands<PurchaseSuccessTextUpdateCommand>()),
      goods_(std::move(goods)),
      purchaseTime_(purchaseTime) {
    backdrop = Backdrop::whenOpen;
}

void PurchaseSuccessMediator::writeTexts() const {
    const std::string when =
        purchaseTime_ ? platform::localTimeText(*purchaseTime_, "%Y-%m-%d %H:%M") + "\n" : "";
    setText("description.txtDescription", when + localized("window_purchase_success_description"));
    showRewards(part("goods"), goods_);
}

PurchaseFailMediator::PurchaseFailMediator() : GameWindow(NAME, Priority::PRIORITY_HIGH) {
    backdrop = Backdrop::whenOpen;
}

void screens::openPurchaseSuccess(const Products& goods, std::optional<std::int64_t> purchaseTime) {
    openWindow<PurchaseSuccessMediator>(goods, purchaseTime);
}

void screens::openPurchaseFail() { openWindow<PurchaseFailMediator>(); }

}  // namespace game
