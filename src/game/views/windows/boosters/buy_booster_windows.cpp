/*
 * Sells a booster's packs from two windows, one used during a level and one before it, over a
 * common base. When the window is filled, the base calls the subclass's stock(), which looks up
 * packs in the shop and hands each one to sell(). That writes the price and amount, wires the
 * button and remembers the pack. A tap then runs buy(), which calls the buying() hook and sends
 * the order together with a progress object that closes the window at its end.
 */
#include "game/views/windows/boosters/buy_booster_windows.h"

#include <algorithm>

#include "game/controller/shop/buy_booster.h"
#include "game/dataBase/shop/shop.h"
#include "game/game_notifications.h"
#include "game/sounds/sounds.h"
#include "tarvex/utils/components/button_component.h"

namespace game {

namespace {

// Places count from 0, so the panel needs btn_0 to btn_2 and txt_0 to txt_2.
constexpr std::size_t placesOnShelf = 3;

void describe(const BuyBoosterWindow& window) {
    window.setText("txtTitle", localized(window.boosterAlias() + "_name"));
    window.setText("txtDescription", localized(window.boosterAlias() + "_description"));
}

class BuyBoosterInGameTextUpdateCommand final : public WindowTexts<BuyBoosterInGameMediator> {
    void write(BuyBoosterInGameMediator& window) override { describe(window); }
};
class BuyBoosterStartLevelTextUpdateCommand final : public WindowTexts<BuyBoosterStartLevelMediator> {
    void write(BuyBoosterStartLevelMediator& window) override { describe(window); }
};

/// The price buttons have their own listeners.
class BuyBoosterButtons final : public WindowButtons<BuyBoosterWindow> {
    void pressed(const std::string& button) override {
        if (button == "btnClose") closeWindow();
    }
};

}  // namespace

BuyBoosterWindow::BuyBoosterWindow(std::string_view name, Commands its, std::string_view alias,
                                   std::string_view placement)
    : GameWindow(name, Priority::PRIORITY_HIGH, its), boosterAlias_(alias), placement_(placement) {
    backdrop = Backdrop::whenOpen;
}

BuyBoosterWindow::~BuyBoosterWindow() = default;

void BuyBoosterWindow::fill() {
    stock();
    // sell() alone adds to packs_, so it is empty exactly when stock() put nothing on sale.
    if (packs_.empty()) return giveUp("the shop has no \"" + boosterAlias_ + "\"");
    part("booster").gotoLabel(boosterAlias_);
    part("panel").gotoLabel(boosterAlias_);
}

void BuyBoosterWindow::sell(const Pack& pack, const std::string& button, const std::string& amount) {
    setText("panel." + button + ".price", std::to_string(pack->cost));
    setText("panel." + amount + ".count", 'x' + std::to_string(pack->count));
    // The index is read before push_back, so it is the position this pack is about to get: 0 in
    // the first call, 1 in the second. An index stays valid when the vector grows and moves its
    // elements, which a reference into it would not.
    const auto choose = [this, button, index = packs_.size()] {
        // Disabled before the order goes out, so that a second tap on this button does not order
        // the pack twice.
        part("panel." + button).getComponent<tarvex::ButtonComponent>()->setDisable(true);
        buy(packs_[index]);
    };
    onTap(part("panel." + button), {this, choose});
    packs_.push_back(pack);
}

void BuyBoosterWindow::buy(const Pack& pack) {
    buying();
    const auto ended = tarvex::Progress::get({this, [this] { close(); }});
    send(GameNotifications::BUY_BOOSTER, platform::make<BuyBoosterVO>(pack, placement_, ended));
}

// ---- In a level ----

BuyBoosterInGameMediator::BuyBoosterInGameMediator(std::string_view alias)
    : BuyBoosterWindow(NAME, commands<BuyBoosterButtons, BuyBoosterInGameTextUpdateCommand>(), alias,
                       BuyPlacement::IN_GAME) {}

void BuyBoosterInGameMediator::stock() {
    auto packs = model().get<ShopProxy>()->boosters().generateItemsList(
        ShopItemType::BOOSTER_PACK_IN_GAME,
        [this](const BoosterShopItem& pack) { return pack.boosterAlias == boosterAlias(); });
    if (packs.empty()) return;
    // Cheapest first; the sort is stable, so packs of equal cost keep the order in which the shop
    // listed them.
    std::ranges::stable_sort(packs, {}, [](const Pack& pack) { return pack->cost; });
    // With fewer packs than places, the dearest one stands there again.
    for (std::size_t place = 0; place < placesOnShelf; ++place) {
        const std::string number = std::to_string(place);
        // Two packs fill the places with packs 0, 1 and 1; of five, the last two are left out. The
        // return on an empty list above keeps size() - 1 from wrapping round.
        sell(packs[std::min(place, packs.size() - 1)], "btn_" + number, "txt_" + number);
    }
}

void BuyBoosterInGameMediator::buying() { playSound(Sounds::SOUND_INGAME_BOOSTERBUY); }

// ---- Before a level ----

BuyBoosterStartLevelMediator::BuyBoosterStartLevelMediator(std::string_view alias)
    : BuyBoosterWindow(NAME, commands<BuyBoosterButtons, BuyBoosterStartLevelTextUpdateCommand>(), alias,
                       BuyPlacement::START_LEVEL_WINDOW) {}

void BuyBoosterStartLevelMediator::stock() {
    const auto& shop = model().get<ShopProxy>()->boosters();
    // A null pack leaves nothing on sale, and fill() then gives up.
    if (const Pack pack = shop.getItem(ShopItemType::SHOP_ITEMS_STARTLEVEL, boosterAlias()))
        sell(pack, "btn", "txt");
}

}  // namespace game
