/*
 * Shows one offer with its goods, price and timer, and starts the purchase. `offerFor` turns a
 * label into an offer, first in `open`, so that no window is asked for in vain, and again in
 * `fill`, when its turn has come. `fill` keeps the alias it found in `shown_`, and the texts, the
 * timer and the buy button look the offer up by it anew. `updateTimers` closes the window once
 * that offer is gone or no longer running.
 */
#include "game/views/windows/action/offer_window.h"

#include "game/controller/shop/store_purchase.h"
#include "game/dataBase/offers/offers.h"
#include "game/lookup.h"
#include "game/proxies.h"
#include "game/screens.h"
#include "game/views/tutorial/tutorial_window.h"
#include "game/views/widgets/picture.h"
#include "game/views/widgets/reward_row.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Ref;

namespace {

OffersProxy& offers() { return proxy<OffersProxy>(); }

/// What the label means where the player is now; null when that cannot be sold.
Ref<OfferData> offerFor(std::string_view label) {
    const bool moon = screens::isOnMoon();
    std::string alias(label);
    // An active label stands for the current offer of the place, so the alias shown may differ
    // from the label asked for.
    if (offers().isActive(label)) alias = moon ? offers().activeOfferMoon() : offers().activeOfferPlanet();
    if (moon && label == OfferAlias::LIFE_OFFER) alias = OfferAlias::LIFE_OFFER_MOON;

    const auto offer = offers().getOfferByAlias(alias);
    if (!offer) tarvex::log::warning("There is no offer \"", alias, "\" to show.");
    return offer && offer->isRunning() && offer->bankItem() ? offer : nullptr;
}

std::string_view tagOf(std::string_view kind) {
    using Tag = std::pair<std::string_view, std::string_view>;
    constexpr Tag tags[]{
        {OfferAlias::CURRENCY, TagCurrency::STARTERPACK},
        {OfferAlias::BOOSTER_PACK, TagCurrency::BEGINNER},
        {OfferAlias::BOOSTER_PACK_MOON, TagCurrency::BEGINNER},
        {OfferAlias::LIFE_OFFER, TagCurrency::LIFES_REFILL},
        {OfferAlias::LIFE_OFFER_MOON, TagCurrency::LIFES_REFILL},
        {OfferAlias::DYNAMIC, TagCurrency::DYNAMIC},
        {OfferAlias::SMART, TagCurrency::SMART},
    };
    const Tag* const found = findBy(tags, &Tag::first, kind);
    // Kinds outside the table are sold with an empty tag.
    return found ? found->second : "";
}

class OfferButtonsCommand final : public WindowButtons<OfferWindowMediator> {
    void pressed(const std::string& name) override {
        // A press on another button, or on "btnBuy" when the offer is already gone, just closes
        // the window.
        if (const auto offer = window().offerData(); offer && name == "btnBuy")
            buyInStore(offer->bankItem(), TagPlace::SALE, tagOf(offer->clientAlias));
        closeWindow();
    }
};

}  // namespace

OfferWindowMediator::OfferWindowMediator(std::string_view priority, std::string_view label)
    : GameWindow(NAME, priority, commands<OfferButtonsCommand>()),
      label_(label.empty() ? OfferAlias::CURRENCY : label) {
    backdrop = Backdrop::whenOpen;
}

void OfferWindowMediator::open(std::string_view priority, std::string_view label) {
    if (offerFor(label)) openWindow<OfferWindowMediator>(priority, label);
}

Ref<OfferData> OfferWindowMediator::offerData() const { return offers().getOfferByAlias(shown_); }

std::string OfferWindowMediator::offerAlias() const { return offerData() ? offerData()->clientAlias : ""; }

void OfferWindowMediator::fill() {
    const auto offer = offerFor(label_);
    if (!offer) return close();            // it has waited behind other windows for too long
    if (view().has<TutorialMediator>()) {  // it comes after the next win instead
        // The window closes unshown, and the count of wins drops by one but not below 0: 3 becomes
        // 2, and 0 stays 0.
        offers().counterWins = std::max(0, offers().counterWins - 1);
        return close();
    }
    // Kept apart from `label_`, so the goods stay the same even if the label comes to mean another
    // offer while the window is open.
    shown_ = offer->alias;

    const bool isPack = offers().isActive(label_);
    // Who has opened it himself is not shown it once more.
    if (isPack) OffersContentMediator::get().takeParting();
    // Packs and dynamic offers show the dial; the rest show the two descriptions in its place.
    const bool timed = isPack || label_ == OfferAlias::DYNAMIC;
    setVisible("timerPanel", timed);
    setVisible("txtDescription1", !timed);
    setVisible("txtDescription2", !timed);
    if (!offer->back.empty()) loadPicture(part("ware.back"), offerPicture(offer->back));
    OffersContentMediator::get().registerOfferContent(*this);
}

void OfferWindowMediator::updateTexts() {
    const auto offer = offerData();
    if (!offer) return;
    setText("txtTitle.txt", localized(offer->title));
    showRewards(part("offerItems"), offer->shopItem.generateRewardsList());

    const std::string former = offer->formerPriceText();
    // The second label is for an offer that has a former price as well.
    part("panel").gotoLabel(former.empty() ? "panelCost1" : "panelCost2");
    setText("panel.oldPrice.txtCost", former);
    setText("panel.btnBuy.txtCost", offer->priceText());
}

void OfferWindowMediator::updateTimers() {
    const auto offer = offerData();
    if (!offer || !offer->isRunning()) return close();
    showTime(part<tarvex::Text2D>("timerPanel.dial.txtDial"), offer->time.dial());
}

}  // namespace game
