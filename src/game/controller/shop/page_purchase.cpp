/*
 * Sells bank items through the page's payment, and converts dollar prices. BuyBankItemCommand
 * prepares a report, sends the payment out and waits behind a blurred picture for onOutcome. A
 * success is reported and passed to keepPayment, which tries until the payment is recorded and
 * then has it validated. The caller's handle ends earlier than the command, which must live on for
 * those retries.
 */
#include "game/controller/shop/page_purchase.h"

#include "game/callers.h"
#include "game/dataBase/analytics/track_event.h"
#include "game/dataBase/common/common_configs.h"
#include "game/dataBase/offers/offers.h"
#include "game/dataBase/shop/shop.h"
#include "game/dataBase/texts/localized.h"
#include "game/game_notifications.h"
#include "game/paymentValidation/payment_validation.h"
#include "game/screens.h"
#include "game/social/page_picture.h"
#include "game/social/social_commands.h"
#include "platform/app/timers.h"
#include "platform/core/clock.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/utils/string_utility.h"

namespace game {

using platform::make;
using platform::Timers;
using platform::Value;

namespace {

/// The network tells the game server of a payment a little later than it tells the game.
constexpr double serverLagMs = 2000;
/// Until the disk is asked again.
constexpr double nextTryMs = 10'000;

/// "offer;spring;b1" → "group=offer&alias=spring&btn=b1"
std::string itemQuery(std::string alias) {
    // Each round replaces the first semicolon that is left, so the order of the names matters.
    // "pack;b2" becomes "group=pack&alias=b2", an alias without semicolons only gets the group,
    // and a third semicolon would stay.
    for (const char* name : {"&alias=", "&btn="}) {
        if (const std::size_t cut = alias.find(';'); cut != alias.npos) alias.replace(cut, 1, name);
    }
    return "group=" + alias;
}

}  // namespace

void BuyBankItemCommand::execute(const platform::Notification& notification) {
    order_ = notification.body<BuyBankItemVO>();
    if (!order_ || !order_->iBankItem)
        throw platform::ThrowError("Телом оповещения BuyBankItemCommand должен быть объект BuyBankItemVO!");
    const BankItemData& item = *order_->iBankItem;

    // Filled before the payment, while the offer can still be looked up, but sent only from
    // onOutcome after a success.
    report_ = make<BuyInfo>(BankSubData::TYPE, item.spent.currencyType, item.spent.count);
    for (const auto& goods : item.getProductList())
        report_->addReceivedItem(goods->type(), goods->alias(), goods->count());
    report_->expandInfo(BuyInfo::PRODUCT_PACK_NAME, item.alias);
    if (item.alias.starts_with("offer;")) {
        // An offer that is not found is reported under the currency type.
        const auto offer = model().get<OffersProxy>()->getOfferByAlias(item.storeId());
        report_->expandInfo(BuyInfo::OFFER_TYPE,
                            offer ? std::string_view(offer->clientAlias) : OfferAlias::CURRENCY);
    }

    // Alias, place and currency in one text: "offer;spring;b1" with "p" and "c" gives
    // "offer;spring;b1;p;c". shownName searches the same text.
    const std::string code = item.alias + ";" + order_->iTagPlace + ";" + order_->iTagCurrency;
    const std::string description =
        model().get<CommonConfigsProxy>()->host() + "payment/payment/iteminfo?" + itemQuery(item.alias);
    send(PaymentParams::SEND_PAYMENT,
         make<PaymentParams>(code, static_cast<int>(item.spent.count), shownName(code), description, 1,
                             PaymentParams::Outcome(this, &BuyBankItemCommand::onOutcome)));
    showBlurredPicture();
}

// The item's own description comes first. Otherwise the kinds are tried in the order listed and
// the first one found anywhere in the code wins, so a change of order can change the name shown.
std::string BuyBankItemCommand::shownName(const std::string& code) const {
    if (!order_->iBankItem->textDescription.empty()) return order_->iBankItem->textDescription;
    for (const auto kind :
         {OfferAlias::BOOSTER_PACK, OfferAlias::CURRENCY, OfferAlias::LIFE_OFFER, OfferAlias::DYNAMIC}) {
        if (code.find(kind) != code.npos) return localized("payment_name_" + std::string(kind));
    }
    return "item";
}

void BuyBankItemCommand::onOutcome(const platform::Body& event) {
    send(ApiCommands::HIDE_PICTURE);
    // An outcome without a type counts as cancelled.
    const std::string result = event.value().text("type", PaymentResult::CANCELED);
    if (result != PaymentResult::SUCCEEDED) {
        using screens::NoPurchase;
        const bool cancelled = result == PaymentResult::CANCELED;
        screens::openPurchaseFail(cancelled ? NoPurchase::cancelled : NoPurchase::refused);
        endHandle(order_->iProgress, result);
        // A page that has refused its service names no request, and may still come to a success.
        if (event.value().integer("requestId") > 0) complete();
        return;
    }
    const BankItemData& item = *order_->iBankItem;
    const std::string orderId = event.value()["additional"].text("orderId");
    report_->expandInfo(BuyInfo::TRANSACTION_ID, orderId.empty() ? "00000000000" : orderId);
    sendAnalytics(TrackEvent::BUY, report_);
    send(GameNotifications::OFFERS_REMOVE, item.storeId());
    // The id is settled once, here, because keepPayment looks the payment up by paid_ on every
    // try. Without an order id a new unique one is made, while the report above gets a fixed text.
    paid_ = {item.storeId(),
             orderId.empty() ? tarvex::GloballyUniqueIdentifier::create() : orderId,
             {},
             platform::Clock::epochMs()};
    // The window tells the player that the payment is still being checked. The handle succeeds all
    // the same, since the page has confirmed the payment.
    if (!keepPayment()) screens::openPurchaseFail(screens::NoPurchase::checking);
    endHandle(order_->iProgress, PaymentResult::SUCCEEDED);
}

/// The page tells of it only once. Until the disk has taken it, the purchase lives here.
bool BuyBankItemCommand::keepPayment() {
    const BankItemData& item = *order_->iBankItem;
    send(GameNotifications::SAVE_PAYMENT_INFO_IN_LOG,
         make<PaymentVO>(paid_, item.spent.count, std::nullopt, item.alias));
    // Saving is asked for first, and the proxy is then asked whether it has the payment. If not,
    // the whole step is repeated after 10,000 ms; the later tries ignore the result, so the window
    // is opened once at most.
    if (!model().get<PaymentValidationProxy>()->knows(paid_)) {
        Timers::after(nextTryMs, {this, [this] { keepPayment(); }});
        return false;
    }
    // The goods, and the thanks for them, come with the server's answer.
    Timers::after(serverLagMs * (model().get<tarvex::AppProxy>()->isFB() ? 2 : 1),
                  {this, [this] {
                       // Comes 2000 ms after the payment was kept, or 4000 ms where isFB() holds.
                       // Only now may the command complete: until then it owns the payment and the
                       // timers call back into it.
                       send(GameNotifications::VALIDATION_PAYMENT_INFO, {},
                            PaymentValidationProxy::JUST_PAID);
                       complete();
                   }});
    return true;
}

CurrencyConverter::CurrencyConverter(const tarvex::AppProxy& app, const Value& objCurrency) {
    // Elsewhere the members keep the values they were declared with.
    if (!app.isFB()) return;
    userCurrency = objCurrency.text("user_currency", CURRENCY_CODE);
    usdExchangeInverse = objCurrency.number("usd_exchange_inverse", EXCHANGE);
}

// The rate is what one dollar costs in the user's currency: 4 dollars at 1.5 make 6. The price is
// given no currency name here.
std::string CurrencyConverter::converter(double dollars) const {
    return Price{dollars * usdExchangeInverse, ""}.textWithCents();
}

}  // namespace game
