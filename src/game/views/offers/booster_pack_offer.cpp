/*
 * Sells the pack that is due with controls lent by another window. The constructor picks the
 * offer, fills in the prices and goods and ties the button to buy(); the outcome of the purchase
 * comes to onPaid(), which passes it on through the two callbacks. The offer picked at the start
 * is kept throughout, and `paying_` decides whether a tap counts.
 */
#include "game/views/offers/booster_pack_offer.h"

#include "game/controller/shop/store_purchase.h"
#include "game/dataBase/advertising/advertising.h"
#include "game/dataBase/offers/offers.h"
#include "game/game_notifications.h"
#include "game/screens.h"
#include "game/views/mediators.h"
#include "game/views/offers/offers_content.h"
#include "game/views/widgets/living.h"
#include "game/views/widgets/reward_row.h"
#include "tarvex/framework/render/compositions/composition.h"
#include "tarvex/framework/render/views/text.h"

namespace game {

using tarvex::Composition2D;
using tarvex::Text2D;

platform::Ref<OfferData> BoosterPackOfferModule::offer() {
    const auto& offers = proxy<OffersProxy>();
    return packDue(screens::isOnMoon() ? offers.activeOfferMoon() : offers.activeOfferPlanet());
}

BoosterPackOfferModule::BoosterPackOfferModule(Composition2D& oldPrice, Composition2D& btnBuy,
                                               Composition2D& goods, platform::DisplayObject& cross,
                                               std::string_view tagPlace, std::string_view tagCurrency)
    : offer_(offer()),
      tagPlace_(tagPlace),
      tagCurrency_(tagCurrency.empty() ? TagCurrency::SALE : tagCurrency) {
    // Thrown before a control is touched, so the window stays as it was.
    if (!offer_) throw platform::ThrowError("No pack is due.");
    makeButton(btnBuy, {this, &BoosterPackOfferModule::buy});
    btnBuy.child<Text2D>("txtCost").setText(offer_->priceText());
    // An empty former price means that there is nothing to compare with, so the old price and its
    // cross disappear together.
    const std::string former = offer_->formerPriceText();
    oldPrice.child<Text2D>("txtCost").setText(former);
    oldPrice.setVisible(!former.empty());
    cross.setVisible(!former.empty());
    showRewards(goods, offer_->shopItem.generateRewardsList());
}

BoosterPackOfferModule::~BoosterPackOfferModule() = default;

void BoosterPackOfferModule::buy() {
    const bool videoComes = proxy<AdvertisingProxy>().isShowing();  // it may bring what the pack is for
    // The exchange sets the flag within the test, so a second tap before the answer is dropped.
    // While a video is showing it is not reached, and the flag stays as it was.
    if (videoComes || std::exchange(paying_, true)) return;
    buyInStore(offer_->bankItem(), tagPlace_, tagCurrency_, {this, &BoosterPackOfferModule::onPaid});
}

/// A pack is sold once: while the window around it closes, its button takes nothing more.
void BoosterPackOfferModule::onPaid(bool paid) {
    paying_ = paid;
    if (!paid) return onBuyFailCallback();
    // The removal is announced first, before the surrounding window acts on the success.
    send(GameNotifications::OFFERS_REMOVE, offer_->alias);
    onBuySuccessCallback();
}

}  // namespace game
