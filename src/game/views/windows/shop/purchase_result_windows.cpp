/*
 * Shows how a purchase ended, in one of two windows opened through the functions in screens. The
 * window of success lists the goods and, when it is known, the time of purchase. The other one
 * takes the reason and derives from it both the scenery, set in fill(), and the words, set in
 * writeTexts().
 */
#include "game/views/windows/shop/purchase_result_windows.h"

#include "game/views/widgets/reward_row.h"
#include "platform/core/date.h"

namespace game {

using screens::NoPurchase;

namespace {

class PurchaseSuccessTextUpdateCommand final : public WindowTexts<PurchaseSuccessMediator> {
    void write(PurchaseSuccessMediator& window) override { window.writeTexts(); }
};

class PurchaseFailTextUpdateCommand final : public WindowTexts<PurchaseFailMediator> {
    void write(PurchaseFailMediator& window) override { window.writeTexts(); }
};

/// He has paid, and will get it.
bool waits(NoPurchase why) { return why == NoPurchase::checking || why == NoPurchase::notSaved; }

}  // namespace

PurchaseSuccessMediator::PurchaseSuccessMediator(Products goods, std::optional<std::int64_t> purchaseTime)
    : GameWindow(NAME, Priority::PRIORITY_HIGH, commands<PurchaseSuccessTextUpdateCommand>()),
      goods_(std::move(goods)),
      purchaseTime_(purchaseTime) {
    backdrop = Backdrop::whenOpen;
}

void PurchaseSuccessMediator::writeTexts() const {
    const std::string pattern = localized("window_purchase_success_time");
    // The line break belongs to the time, so without a time the description starts on the first
    // line and leaves no gap above it.
    const std::string when =
        purchaseTime_ ? platform::localTimeText(*purchaseTime_, pattern.c_str()) + "\n" : "";
    setText("description.txtDescription", when + localized("window_purchase_success_description"));
    showRewards(part("goods"), goods_);
}

PurchaseFailMediator::PurchaseFailMediator(NoPurchase why)
    : GameWindow(NAME, Priority::PRIORITY_HIGH, commands<PurchaseFailTextUpdateCommand>()), why_(why) {
    backdrop = Backdrop::whenOpen;
}

void PurchaseFailMediator::fill() {
    // Only a refusal brings rain and a sad face. A purchase that was cancelled or still waits
    // keeps the calm scene.
    const bool wentWrong = why_ == NoPurchase::refused;
    part("weather").gotoLabel(wentWrong ? "rain" : "fair");
    part("girl").gotoLabel(wentWrong ? "sad" : "calm");
}

void PurchaseFailMediator::writeTexts() const {
    // Gives the first part of the localization keys. For cancelled, the title is read from
    // "window_purchase_cancelled_title". Both waiting reasons share one prefix, and any reason not
    // named here falls to "window_purchase_fail_".
    const std::string about = waits(why_)                     ? "window_purchase_waits_"
                              : why_ == NoPurchase::cancelled ? "window_purchase_cancelled_"
                                                              : "window_purchase_fail_";
    setText("txtTitle", localized(about + "title"));
    setText("txtSorry", localized(about + "sorry"));
    // notSaved shares its title and apology with checking, but has a description of its own.
    setText("txtDescription", localized(why_ == NoPurchase::notSaved ? "window_purchase_waits_not_saved"
                                                                     : about + "description"));
}

void screens::openPurchaseSuccess(const Products& goods, std::optional<std::int64_t> purchaseTime) {
    openWindow<PurchaseSuccessMediator>(goods, purchaseTime);
}

void screens::openPurchaseFail(NoPurchase why) { openWindow<PurchaseFailMediator>(why); }

}  // namespace game
