/*
 * Decides which packs can be sold now, counts their time down and picks the moments when one is
 * shown unasked. A tick lowers the offers' time and then refreshes the registered views. Losses
 * and wins run through counters: a lost level opens the window as soon as its own window closes,
 * while a win or a level left sets `parting_`, which takeParting() later turns into a request.
 */
#include "game/views/offers/offers_content.h"

#include <algorithm>
#include <utility>

#include "game/dataBase/offers/offers.h"
#include "game/dataBase/progress/world.h"
#include "game/dataBase/shop/shop_items.h"
#include "game/game_notifications.h"
#include "game/mechanics/names.h"
#include "game/views/mediators.h"
#include "game/views/tutorial/tutorial_window.h"
#include "game/views/windows/action/offer_window.h"
#include "game/views/windows/level/lost_windows.h"
#include "tarvex/framework/base_notifications.h"

namespace game {

using platform::Ref;
using tarvex::WindowsPriority;

namespace {

// Both counters stop here. Five is odd, so a full count of fails stays due, whereas a full count
// of wins is past its 2 and stays quiet.
constexpr int countedUpTo = 5;

OffersProxy& offers() { return proxy<OffersProxy>(); }

}  // namespace

Ref<OfferData> packDue(std::string_view alias) {
    auto offer = offers().getOfferByAlias(alias);
    // Strictly more: with levelCompleted at 10, the pack comes from order 11 on. Without a bank
    // item there is nothing to pay for, so that gives null too.
    return offer && offer->isRunning() && reachedLevelOrder() > offer->levelCompleted && offer->bankItem()
               ? offer
               : nullptr;
}

void openLifeOffer(bool moon) {
    const std::string_view kind = moon ? OfferAlias::LIFE_OFFER_MOON : OfferAlias::LIFE_OFFER;
    Ref<OfferData> last;
    // When several offers are of this kind, the last in the list counts.
    for (const auto& offer : offers().generateOffersList()) {
        if (offer->clientAlias == kind) last = offer;
    }
    // The comparison runs the other way than in packDue(): with levelCompleted at 10, the offer is
    // open up to order 9.
    if (last && last->isRunning() && reachedLevelOrder() < last->levelCompleted)
        OfferWindowMediator::open(WindowsPriority::PRIORITY_HIGH, kind);
}

std::string offerPicture(std::string_view name) { return "bitmaps/offer/" + std::string(name) + ".png"; }

OffersContentMediator& OffersContentMediator::get() { return *mediator<OffersContentMediator>(); }

void OffersContentMediator::onRegister() {
    addNotificationListener(tarvex::BaseNotifications::TICKER_STEP_SECOND,
                            {this, &OffersContentMediator::onSecond});
    addNotificationListener(GameNotifications::OFFERS_REMOVE,
                            {this, &OffersContentMediator::updateViewContent});
    addNotificationListener(InGameNotifications::GAME_QUIT, {this, &OffersContentMediator::onLevelLeft});
    addNotificationListener(tarvex::WindowsCommands::WINDOW_CLOSED,
                            {this, &OffersContentMediator::onWindowClosed});
    addNotificationListener(tarvex::TextCommands::LANGUAGE_CHANGED,
                            {this, &OffersContentMediator::onLanguageChanged});
}

// ---- The views ----

void OffersContentMediator::registerOfferContent(IOfferViewItem& item) {
    // Registering twice thus leaves one entry. The same pass sweeps out views that have died.
    unregisterOfferContent(item);
    items_.emplace_back(&item);
    item.updateTexts();
    item.updateTimers();
}

void OffersContentMediator::unregisterOfferContent(const IOfferViewItem& item) {
    std::erase_if(items_, [&](const auto& each) { return !each || each == &item; });
}

void OffersContentMediator::updateViewContent() {
    // A copy is walked, because a view may enter or leave the list while it is updated.
    for (const auto& item : std::vector(items_)) {
        if (const auto view = item.lock()) view->updateTimers();
    }
}

void OffersContentMediator::onLanguageChanged() {
    for (const auto& item : std::vector(items_)) {
        if (item) item->updateTexts();
    }
}

void OffersContentMediator::onSecond() {
    // The time goes down before the views are refreshed, so they show the new second.
    for (const auto& offer : offers().generateOffersList()) offer->time.decrementTime();
    updateViewContent();
}

// ---- When a pack comes by itself ----

void OffersContentMediator::openWin(std::string_view label) {
    if (packDue(label)) OfferWindowMediator::open(WindowsPriority::PRIORITY_LOW, label);
}

void OffersContentMediator::onWindowClosed(const platform::Notification& closed) {
    // The type is tested first, so closing another kind of window does not raise the count.
    if (closed.body<LevelFailedMediator>() && countFail())
        OfferWindowMediator::open(WindowsPriority::PRIORITY_HIGH, offers().activeOfferPlanet());
}

bool OffersContentMediator::countFail() {
    // The count runs 1, 2, 3, 4, 5, 5 and is due at the odd numbers. It rises before the pack is
    // looked for, so a fail without a due pack uses up its turn.
    failsCounter_ = std::min(failsCounter_ + 1, countedUpTo);
    return failsCounter_ % 2 == 1 && packDue(offers().activeOfferPlanet());
}

std::optional<OpenWinRequest> OffersContentMediator::takeParting() {
    const std::string& alias = offers().activeOfferPlanet();
    // The flag is spent even when the pack has run out meanwhile.
    if (!std::exchange(parting_, false) || !packDue(alias)) return std::nullopt;
    return OpenWinRequest::of<OfferWindowMediator>(WindowsPriority::PRIORITY_NORMAL, alias);
}

void OffersContentMediator::countWin() {
    int& wins = offers().counterWins;
    wins = std::min(wins + 1, countedUpTo);
    const bool due = wins == 2 && packDue(offers().activeOfferPlanet());
    // During a tutorial the second win brings no pack. A parting that already waits is kept either
    // way.
    parting_ = parting_ || (due && !view().has<TutorialMediator>());
}

}  // namespace game
