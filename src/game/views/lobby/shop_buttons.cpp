/*
 * Keeps the lobby's offers and discount badge up to date. The offer icons leave their display to
 * two controllers and use the one-second ticker only to request a new turn. The badge is driven by
 * notifications: a discount tick writes the time and sets visibility, DISCOUNT_OFF hides it, and a
 * closed window leads to a check whether the discount window is due.
 */
#include "game/views/lobby/shop_buttons.h"

#include "game/dataBase/discount/discount.h"
#include "game/dataBase/offers/offers.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/connection.h"
#include "game/screens.h"
#include "game/views/mediators.h"
#include "game/views/offers/offer_icon.h"
#include "game/views/tutorial/free_stage.h"
#include "game/views/widgets/clips.h"
#include "game/views/widgets/texts.h"
#include "game/views/windows/discount/discount_window.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/render/views/sequence.h"
#include "tarvex/framework/render/views/text.h"
#include "tarvex/framework/windows/windows_manager.h"

namespace game {

using platform::make;
using tarvex::WindowsCommands;

namespace {

/// "1d 02h 05min", and on the last day "02h 05min 09s".
std::string timeLeft(const DiscountProxy& discount) {
    // The unit's letter completes the localization key, so each of "d", "h", "m" and "s" needs its
    // own entry.
    const auto with = [](const std::string& number, const char* unit) {
        return number + localized(std::string("window_daily_bonus_day_") + unit);
    };
    const std::string middle = with(discount.hoursTxt(), "h") + ' ' + with(discount.minutesTxt(), "m");
    // Days and seconds never appear together, which keeps the text at three parts. The test is on
    // the text, so the last day must come as exactly "0".
    return discount.daysTxt() == "0" ? middle + ' ' + with(discount.secondsTxt(), "s")
                                     : with(discount.daysTxt(), "d") + ' ' + middle;
}

}  // namespace

// Each controller takes over a part of the layout, so both parts must be there when the piece is
// made.
OfferIcons::OfferIcons(LobbyGUI& gui)
    : LobbyPiece(gui),
      rotating_(make<OfferIconController>(part("offerIcon"))),
      dynamic_(make<OfferIconController>(part("dynamicOffer"))) {
    listen(tarvex::BaseNotifications::TICKER_STEP_SECOND, {this, &OfferIcons::updateSmartOffers});
}

OfferIcons::~OfferIcons() = default;

void OfferIcons::refresh() {
    rotating_->init();
    dynamic_->init(OfferAlias::DYNAMIC);
}

/// The next turn begins when the last has ended, whatever the player does meanwhile.
void OfferIcons::updateSmartOffers() {
    // Asked every second; offline nothing is sent, and the next tick simply tries again.
    if (ConnectionObserver::isOnline() && proxy<OffersProxy>().wantsRotation())
        send(OffersProxy::GET_SMART_OFFERS);
}

void OfferIcons::dispose() {
    // The controllers belong to this piece, so it disposes of them before its own base.
    rotating_->dispose();
    dynamic_->dispose();
    LobbyPiece::dispose();
}

DiscountBadge::DiscountBadge(LobbyGUI& gui) : LobbyPiece(gui) {
    playAt(part<tarvex::Sequence>("discount.discount_blick"), 24);
    onPress("discount", {this, [] { screens::openBank(); }});
    // A second listener beside the one from onPress, which reacts to `began` alone and knows
    // nothing of hovering.
    part("discount").addEventListener(platform::Event::touched, {this, &DiscountBadge::shineUnderPointer});
    listen(GameNotifications::DISCOUNT_TICK, {this, &DiscountBadge::onTick});
    listen(GameNotifications::DISCOUNT_OFF, {this, [this] { show("discount", false); }});
    listen(WindowsCommands::WINDOW_CLOSED, {this, &DiscountBadge::announce});
}

void DiscountBadge::onTick() {
    const DiscountProxy& discount = proxy<DiscountProxy>();
    // The text is set before the badge is shown, so it doesn't appear with an old time.
    showTime(part<tarvex::Text2D>("discount.d_timer.text"), timeLeft(discount));
    show("discount", discount.isActive());
}

void DiscountBadge::shineUnderPointer(const platform::Event& event) {
    tarvex::Composition2D& shine = part("discount.discount_shine");
    const platform::Touch* const touch = event.touch(part("discount"));
    if (touch && touch->phase == platform::TouchPhase::hover) shine.play();
    // While a finger is down or moving the shine is left as it is. No touch at all, or one that
    // has ended, goes on to stop and rewind it.
    if (touch && touch->phase != platform::TouchPhase::ended) return;
    shine.stop();
    shine.goTo(0);
}

void DiscountBadge::announce() {
    // Closing one window may bring up another, so the check waits until the stage rests.
    whenStageRests({this, [] { DiscountWindowMediator::openIfDue(); }});
}

}  // namespace game
