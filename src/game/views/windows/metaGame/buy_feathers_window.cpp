/*
 * Sells one pack of feathers, with the count and the price that ChicksProxy gives. A purchase goes
 * from buy through a request to onBought, which reports it, plays the sound and closes the window.
 * Too few coins, or an answer that is not an object, lead to the bank instead.
 */
#include "game/views/windows/metaGame/buy_feathers_window.h"

#include "game/dataBase/analytics/buy_info.h"
#include "game/dataBase/analytics/track_event.h"
#include "game/dataBase/ask.h"
#include "game/dataBase/chicks/chicks.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/httpProtocol/requests/meta_game.h"
#include "game/proxies.h"
#include "game/screens.h"
#include "game/sounds/sounds.h"

namespace game {

using platform::Value;

namespace {

const ChicksMoneyData& pack() { return proxy<ChicksProxy>().chicksMoneyData(); }

class BuyMoreChicksButtonsCommand final : public WindowButtons<BuyMoreChicksMediator> {
    void pressed(const std::string& button) override {
        if (button == "btnBuy") return window().buy();
        closeWindow();
    }
};

}  // namespace

BuyMoreChicksMediator::BuyMoreChicksMediator()
    : GameWindow(NAME, Priority::PRIORITY_NORMAL, commands<BuyMoreChicksButtonsCommand>()) {
    backdrop = Backdrop::whenOpen;
}

void BuyMoreChicksMediator::fill() {
    setText("txtCount", "x" + std::to_string(pack().count));
    setText("btnBuy.txtCost", std::to_string(pack().cost));
}

void BuyMoreChicksMediator::buy() {
    const PlayerProxy& player = *model().get<PlayerProxy>();
    // Coins equal to the price are enough: at a cost of 50, a player with 50 sends the request and
    // one with 49 sees the bank.
    if (player.coins() < pack().cost) return screens::openBank();
    ask<RequestBuyFeathersMoney>({.data = Value::object({{"key", player.authKey()}}),
                                  .onAnswer = {this, &BuyMoreChicksMediator::onBought}});
}

void BuyMoreChicksMediator::onBought(const Value& answer) {
    // Neither coins nor feathers are changed here; an answer that is an object is taken as a
    // purchase made, and only then is it reported to analytics.
    if (!answer.isObject()) return screens::openBank();
    sendAnalytics(TrackEvent::BUY,
                  BuyInfo::forCoins(pack().cost, {}, {platform::make<FeathersProduct>(pack().count)}));
    playSound(Sounds::SOUND_INGAME_BOOSTERBUY);
    close();
}

}  // namespace game
