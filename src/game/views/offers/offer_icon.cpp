/*
 * Ties a button to the offer behind its label. init() looks for the offer, shows or hides the icon
 * and enters it in the list of OffersContentMediator, which then asks for texts and, each second,
 * for the countdown. The label is kept rather than the offer, so every lookup may give null.
 */
#include "game/views/offers/offer_icon.h"

#include <cmath>

#include "game/dataBase/common/user_control.h"
#include "game/dataBase/offers/offers.h"
#include "game/proxies.h"
#include "game/views/widgets/living.h"
#include "game/views/widgets/picture.h"
#include "game/views/windows/action/offer_window.h"

namespace game {

using tarvex::Composition2D;
using tarvex::Text2D;

OfferIconController::OfferIconController(Composition2D& icon) : icon_(&icon) {
    makeButton(icon, {this, &OfferIconController::onTap});
    hideIcon();
}

void OfferIconController::init(std::string_view label) {
    // Without a label the planet's active offer is chosen now, and the icon keeps to that alias
    // until the next init().
    label_ = label.empty() ? proxy<OffersProxy>().activeOfferPlanet() : label;
    const auto due = packDue(label_);
    if (!due) {
        // An earlier init() may have registered the icon, and the list would go on updating it.
        OffersContentMediator::get().unregisterOfferContent(*this);
        return hideIcon();
    }
    showIcon();
    // Registering fills the texts and the countdown at once, so the label must be set by now.
    OffersContentMediator::get().registerOfferContent(*this);
    if (label_ != OfferAlias::DYNAMIC || due->btnIcon.empty()) return;
    loadPicture(icon_->child<Composition2D>("ware.container"), offerPicture(due->btnIcon));
}

void OfferIconController::showIcon() { icon_->setVisible(true); }
void OfferIconController::hideIcon() { icon_->setVisible(false); }

platform::Ref<OfferData> OfferIconController::offer() const {
    return proxy<OffersProxy>().getOfferByAlias(label_);
}

void OfferIconController::updateTexts() {
    icon_->child<Text2D>("lentaTxt").setText(localized("common_sale"));
    if (auto* title = icon_->getExemplarByName<Text2D>("text.txt"); title && offer())
        title->setText(localized(offer()->title));
    if (auto* sale = icon_->getExemplarByName<Text2D>("sale.txt"); sale && offer()) {
        // Rounded to a whole number: 49.6 is shown as 50, while 0.4 becomes 0 and leaves the text
        // empty.
        const long more = std::lround(offer()->shopItem.hardSale);
        sale->setText(more > 0 ? localized("window_shop_txt_percent", {static_cast<int>(more)}) : "");
    }
}

void OfferIconController::updateTimers() {
    const auto shown = offer();
    // The icon hides but stays registered; a later tick does not bring it back, init() does.
    if (!shown || !shown->isRunning()) return hideIcon();
    showTime(icon_->child<Text2D>("timerTxt"), shown->time.dial());
}

std::string OfferIconController::offerAlias() const { return offer() ? offer()->clientAlias : ""; }

void OfferIconController::onTap() const {
    if (CommonProxy::userControlEnable())
        OfferWindowMediator::open(tarvex::WindowsPriority::PRIORITY_HIGH, label_);
}

void OfferIconController::dispose() {
    icon_.reset();
    Object::dispose();
}

}  // namespace game
