// All that is for sale.

#include "album/steps.h"
#include "game/dataBase/boosters/boosters.h"
#include "game/game_notifications.h"
#include "game/screens.h"
#include "game/views/windows/action/offer_window.h"
#include "game/views/windows/boosters/buy_booster_windows.h"
#include "game/views/windows/boosters/new_booster_window.h"

namespace album {

using namespace game;

namespace {

// The pointer is captured, not the text, so `alias` must outlive the step; the string literals in
// shopPages() do. The window is opened directly, while the row offer-bought taps its way in from
// offerIcon.
Step offer(const char* alias) {
    return [=](Player&) { OfferWindowMediator::open("high", alias); };
}

// For reasons to which no tap in the bank rows leads. The row bank-not-bought gets the same window
// by answering btnNo.
Step noPurchase(screens::NoPurchase why) {
    return [=](Player&) { screens::openPurchaseFail(why); };
}

// This is a step itself, so the table names it without calling it, unlike offer() and
// noPurchase(), which build one.
void bringBanner(Player& player) {
    // The data goes ahead of the request to show it. That request carries "1", the value of "e"
    // here, so change the two together. The link ends in the reserved .invalid, which resolves to
    // no host.
    player.facade.send(GameNotifications::GET_REMARKETING_DATA_COMMAND, platform::parseJson(R"(
        [{"e": "1", "m": 1, "img": "bitmaps/offer/luck.png", "link": "https://a.invalid"}])"));
    player.facade.send(GameNotifications::OPEN_REMARKETING_WINDOW, std::string_view("1"));
}

}  // namespace

// A row gives the page's name, the class to be seen, the saved state and the way there, in which a
// plain string is a tap. Longer ways repeat the shorter ones: bank taps btnAddMoney, bank-store
// adds lot_4.btnBuy, and bank-bought adds btnYes to both.
Pages shopPages() {
    const Saved buyer{.level = 24, .online = true};
    // The rows with this state go through toMoon() first, so its level must stay high enough for
    // the moon to be open.
    const Saved onMoon{.level = 45, .balloons = 1, .online = true};
    // Both discount rows play and win level_20, so this level and the one given to play() belong
    // together.
    const Saved beforeDiscount{.level = 20, .online = true};
    return {
        {"bank", "ShopMediator", buyer, {"btnAddMoney"}},
        {"bank-store", "PracticeSheetMediator", buyer, {"btnAddMoney", "lot_4.btnBuy"}},
        {"bank-bought", "PurchaseSuccessMediator", buyer, {"btnAddMoney", "lot_4.btnBuy", "btnYes"}},
        {"bank-not-bought", "PurchaseFailMediator", buyer, {"btnAddMoney", "lot_4.btnBuy", "btnNo"}},
        {"bank-refused", "PurchaseFailMediator", buyer, {noPurchase(screens::NoPurchase::refused)}},
        {"bank-checking", "PurchaseFailMediator", buyer, {noPurchase(screens::NoPurchase::checking)}},
        {"bank-not-saved", "PurchaseFailMediator", buyer, {noPurchase(screens::NoPurchase::notSaved)}},
        {"discount", "DiscountWindowMediator", beforeDiscount, {play("level_20"), win(), "btnContinue"}},
        {"discount-bank", "ShopMediator", beforeDiscount, {play("level_20"), win(), "btnContinue", "btnOk"}},
        {"offer-1", "OfferWindowMediator", buyer, {offer("zq_offer_group_1")}},
        {"offer-2", "OfferWindowMediator", buyer, {offer("zq_offer_group_2")}},
        {"offer-moon-1", "OfferWindowMediator", onMoon, {toMoon(), offer("zq_offer_moon_group_1")}},
        {"offer-moon-2", "OfferWindowMediator", onMoon, {toMoon(), offer("zq_offer_moon_group_2")}},
        {"offer-lives", "OfferWindowMediator", buyer, {offer("lifeoffer")}},
        {"offer-balloons", "OfferWindowMediator", onMoon, {toMoon(), offer("lifeoffer_moon")}},
        {"offer-luck", "OfferWindowMediator", buyer, {offer("dynamic")}},
        {"offer-bought", "PurchaseSuccessMediator", buyer, {"offerIcon", "btnBuy", "btnYes"}},
        {"stall-lives", "ExtraLivesMediator", {.level = 9, .lives = 1, .online = true}, {"btnAddLife"}},
        {"stall-lives-full", "ExtraLivesMediator", {}, {[](Player&) { screens::openLivesWindow(false); }}},
        {"stall-balloons",
         "GetBalloonsMediator",
         onMoon,
         {toMoon(), [](Player&) { screens::openLivesWindow(true); }}},
        {"stall-booster",
         "BuyBoosterStartLevelMediator",
         buyer,
         {open<BuyBoosterStartLevelMediator>(BoosterAlias::PENGUIN)}},
        {"stall-booster-level",
         "BuyBoosterInGameMediator",
         buyer,
         {play("level_24"), open<BuyBoosterInGameMediator>(BoosterAlias::TURTLE)}},
        {"new-booster", "NewBoosterMediator", buyer, {open<NewBoosterMediator>(BoosterAlias::FAIRY)}},
        {"banner", "RemarketingMediator", {.level = 20}, {bringBanner}},
    };
}

}  // namespace album
