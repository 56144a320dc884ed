#include "game/controller/shop/page_purchase.h"

#include "game/callers.h"
#include "game/dataBase/analytics/track_event.h"
#include "game/dataBase/ask.h"
#include "game/dataBase/common/common_configs.h"
#include "game/dataBase/offers/offers.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/shop/shop.h"
#include "game/dataBase/texts/localized.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/connection.h"
#include "game/httpProtocol/requests/shop.h"
#include "game/screens.h"
#include "game/social/page_picture.h"
#include "game/social/social_commands.h"
#include "platform/app/timers.h"
#include "tarvex/framework/common/app_proxy.h"

namespace game {

using platform::make;
using platform::Timers;
using platform::Value;

namespace {

/// The network tells the game server of a payment a little later than it tells the game.
constexpr double serverLagMs = 2000;
/// A lost answer must not cost the player what he has paid for.
constexpr double askAgainMs = 10'000;
constexpr int mostQuestions = 6;

/// "offer;spring;b1" → "group=offer&alias=spring&btn=b1"
std::string itemQuery(std::string alias) {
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

    report_ = make<BuyInfo>(BankSubData::TYPE, item.spent.currencyType, item.spent.count);
    for (const auto& goods : item.getProductList())
        report_->addReceivedItem(goods->type(), goods->alias(), goods->count());
    report_->expandInfo(BuyInfo::PRODUCT_PACK_NAME, item.alias);
    if (item.alias.starts_with("offer;")) {
        const auto offer = model().get<OffersProxy>()->getOfferByAlias(item.storeId());
        report_->expandInfo(BuyInfo::OFFER_TYPE,
                            offer ? std::string_view(offer->clientAlias) : OfferAlias::CURRENCY);
    }

    const std::string code = item.alias + ";" + order_->iTagPlace + ";" + order_->iTagCurrency;
    const std::string description =
        model().get<CommonConfigsProxy>()->host() + "payment/payment/iteminfo?" + itemQuery(item.alias);
    send(PaymentParams::SEND_PAYMENT,
         make<PaymentParams>(code, static_cast<int>(item.spent.count), shownName(code), description, 1,
                             PaymentParams::Outcome(this, &BuyBankItemCommand::onOutcome)));
    showBlurredPicture();
}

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
    report_->expandInfo(BuyInfo::TRANSACTION_ID, event.value()["additional"].text("orderId", "00000000000"));
    send(GameNotifications::OFFERS_REMOVE, order_->iBankItem->storeId());
    Timers::after(serverLagMs, {this, [this] { screens::openPurchaseSuccess(order_->iBankItem->receive); }});
    Timers::after(serverLagMs * (model().get<tarvex::AppProxy>()->isFB() ? 2 : 1),
                  {this, &BuyBankItemCommand::askStatus});
}

void BuyBankItemCommand::askStatus() {
    ++questions_;
    // The local rule knows of no payment.
    if (!ConnectionObserver::isOnline()) return onStatusLost();
    ask(platform::classOf<RequestStatus>(), GameNotifications::AUTH,
        {.data = RequestStatus::prepareRequestData(model().get<PlayerProxy>()->authKey(),
                                                   order_->iBankItem->alias),
         .server = true,
         .onAnswer = {this, &BuyBankItemCommand::report},
         .onFailure = {this, &BuyBankItemCommand::onStatusLost}});
}

void BuyBankItemCommand::onStatusLost() {
    if (questions_ == mostQuestions) return report();
    Timers::after(askAgainMs, {this, &BuyBankItemCommand::askStatus});
}

void BuyBankItemCommand::report() {
    sendAnalytics(TrackEvent::BUY, report_);
    endHandle(order_->iProgress, PaymentResult::SUCCEEDED);
    complete();
}

CurrencyConverter::CurrencyConverter(const tarvex::AppProxy& app, const Value& objCurrency) {
    if (!app.isFB()) return;
    userCurrency = objCurrency.text("user_currency", CURRENCY_CODE);
    usdExchangeInverse = objCurrency.number("usd_exchange_inverse", EXCHANGE);
}

std::string CurrencyConverter::converter(double dollars) const {
    return Price{dollars * usdExchangeInverse, ""}.textWithCents();
}

}  // namespace game
