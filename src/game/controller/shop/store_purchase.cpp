/*
 * Takes a purchase from the tapped price to the store's answer in two commands joined by one
 * callback. The first command makes sure that the device is online and the server answers, then
 * sends `PaymentParams`; the second talks to the store and calls back with a purchase record, the
 * cancel word or an empty body. Both ask `PaymentValidationProxy` whether a record is known: the
 * first to choose between success and failure, the second to decide whether the store may forget
 * the purchase. So the callback has to run before the item is consumed.
 */
#include "game/controller/shop/store_purchase.h"

#include "game/callers.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/connection.h"
#include "game/httpProtocol/requests/session.h"
#include "game/httpProtocol/support_record.h"
#include "game/paymentValidation/payment_validation.h"
#include "game/proxies.h"
#include "game/screens.h"
#include "game/services/in_app_billing_manager.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::make;
using platform::PurchaseRecord;
using platform::StoreReply;
using platform::Value;
using screens::NoPurchase;
using tarvex::Progress;

void buyInStore(const platform::Ref<BankItemData>& item, std::string_view tagPlace,
                std::string_view tagCurrency, const platform::Callback<bool>& onEnd) {
    // The handle ends with a text, and only `SUCCEEDED` becomes true; a cancelled, refused or
    // unsaved purchase all give false.
    const auto tell = [onEnd](const tarvex::Result& result) {
        onEnd(result.data().value().asText() == PaymentResult::SUCCEEDED);
    };
    // Without a listener the order carries a null handle, and the purchase runs the same way.
    const auto handle = onEnd ? Progress::get(Progress::ReadyListener::unowned(tell)) : nullptr;
    send(GameNotifications::BUY_BANK_ITEM, make<BuyBankItemVO>(item, tagPlace, tagCurrency, handle));
}

// ---- The game's side ----

void BuyBankItemMobileCommand::execute(const platform::Notification& notification) {
    order_ = notification.body<BuyBankItemVO>();
    if (!order_ || !order_->iBankItem) {
        throw platform::ThrowError(
            "Телом оповещения BuyBankItemMobileCommand должен быть объект BuyBankItemVO!");
    }
    if (!ConnectionObserver::isOnline()) return onNoConnection();
    // The server is tried before the store opens, so no money is taken while nobody could accept
    // the purchase. A failed request ends like being offline: the window opens and the handle gets
    // `CANCELED`.
    sendRequest<RequestServerTest>({.server = true,
                                    .onAnswer = {this, &BuyBankItemMobileCommand::onServerTest},
                                    .onFailure = {this, &BuyBankItemMobileCommand::onNoConnection}});
}

void BuyBankItemMobileCommand::onNoConnection() {
    screens::openNoInternet();
    finish(PaymentResult::CANCELED);
}

void BuyBankItemMobileCommand::onServerTest(const Value& answer) {
    if (!answer.flag("status")) {
        screens::openSessionLost(screens::SessionKey::NO_BANK_SERVICE);
        return finish(PaymentResult::CANCELED);
    }
    const BankItemData& item = *order_->iBankItem;
    send(PaymentParams::SEND_PAYMENT,
         make<PaymentParams>(item.storeId(), static_cast<int>(item.spent.count), item.textDescription, "", 1,
                             PaymentParams::Outcome(this, &BuyBankItemMobileCommand::onPayment)));
}

void BuyBankItemMobileCommand::onPayment(const platform::Body& outcome) {
    const Value& told = outcome.value();
    // Anything but an object means that nothing was bought. The cancel word gives `cancelled`;
    // every other body, such as the empty one from `MobilePaymentCommand::giveUp(false)`, gives
    // `refused`.
    if (!told.isObject()) {
        const bool cancelled = told.asText() == PaymentResult::CANCELED;
        return giveUp(cancelled ? NoPurchase::cancelled : NoPurchase::refused);
    }
    const PurchaseRecord record = PurchaseRecord::from(told);
    // This goes out before the check below, which asks whether the record is known by now. In the
    // other order a fresh purchase would be reported as not saved.
    send(GameNotifications::SAVE_PAYMENT_INFO_IN_LOG,
         make<PaymentVO>(record, order_->iBankItem->spent.count));
    // The store keeps it; another tap on the price fetches it from there.
    if (!model().get<PaymentValidationProxy>()->knows(record)) return giveUp(NoPurchase::notSaved);
    send(GameNotifications::VALIDATION_PAYMENT_INFO, {}, PaymentValidationProxy::JUST_PAID);
    // Success here means paid and kept on the device; the validation has only been asked for.
    finish(PaymentResult::SUCCEEDED);
}

void BuyBankItemMobileCommand::giveUp(NoPurchase why) {
    screens::openPurchaseFail(why);
    finish(PaymentResult::CANCELED);
}

// Each path that follows the check of the order ends here once, so whoever waits on the handle is
// released before the command completes.
void BuyBankItemMobileCommand::finish(std::string_view result) {
    endHandle(order_->iProgress, result);
    complete();
}

// ---- The store's side ----

void MobilePaymentCommand::execute(const platform::Notification& notification) {
    payment_ = &bodyOf<PaymentParams>(
        notification, "Передан не правильный параметр в MobilePaymentCommand, ожидается PaymentParams");
    // An item that the store still holds from an earlier purchase is settled before a new one
    // begins. Unknown to the game, it is handed over in place of a new payment; known, it is
    // consumed first.
    const std::optional<PurchaseRecord> owned = InAppBillingManager::ownedItem(payment_->code);
    if (!owned) return purchase();
    // It was paid for and has never reached the game: nobody pays twice.
    if (!model().get<PaymentValidationProxy>()->knows(*owned)) return handOver(*owned);
    // Here the game has the record and only the store's side is left over. The new purchase waits
    // for the consuming to succeed; if it fails, the player is told of a refusal and pays nothing.
    InAppBillingManager::consumeItem(
        payment_->code, {this, [this](const StoreReply& reply) { reply ? purchase() : giveUp(false); }});
}

void MobilePaymentCommand::purchase() {
    InAppBillingManager::purchaseItem(payment_->code, {this, &MobilePaymentCommand::onPurchase});
}

void MobilePaymentCommand::onPurchase(const StoreReply& reply) {
    // The tokens are masked in a copy, because both logs get this value while `handOver` below
    // needs the real token from `reply`.
    StoreReply told = reply;
    for (auto& purchase : told.purchases) purchase.purchaseToken = "***";
    tarvex::log::info("MobilePaymentCommand  onPurchaseComplete ", told.toValue());
    send(GameNotifications::SAVE_ITEMS_INFO_IN_LOG,
         make<SupportObjectLog>("LOG MobilePaymentCommand", told.toValue()));
    // A reply that succeeded but lists no purchase also counts as a failure. Of several purchases
    // the first is taken.
    if (!reply || reply.purchases.empty()) return giveUp(reply.cancelled);
    handOver(reply.purchases.front());
}

/// Until the purchase is safe on the device, the store must go on remembering it.
void MobilePaymentCommand::handOver(const PurchaseRecord& record) {
    // The callback leads to `onPayment`, which sends the record to be saved, so it must come
    // before the question in the next line. If the record is still unknown, the item stays
    // unconsumed, and the next tap finds it through `ownedItem` and comes here again without a
    // payment.
    platform::guarded("payment", [&] { payment_->callback(record.toValue()); });
    if (model().get<PaymentValidationProxy>()->knows(record)) InAppBillingManager::consumeItem(record.itemId);
    complete();
}

void MobilePaymentCommand::giveUp(bool cancelled) {
    payment_->callback(cancelled ? platform::Body(PaymentResult::CANCELED) : platform::Body());
    complete();
}

}  // namespace game
