/*
 * Buys with coins through the shop requests and reports the end through the caller's handle.
 * BuyBoosterCommand compares price and coins, asks the request that fits the placement, and sorts
 * the answer in onAnswer; a refusal, a sale and a failed request all end in finish().
 * BuyItemCommand sends an empty order and passes the answer on as the handle's user data.
 */
#include "game/controller/shop/buy_booster.h"

#include "game/callers.h"
#include "game/dataBase/analytics/buy_info.h"
#include "game/dataBase/analytics/track_event.h"
#include "game/dataBase/ask.h"
#include "game/dataBase/gameplay/current_level.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/httpProtocol/requests/shop.h"
#include "game/screens.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::classOf;
using platform::Value;

void BuyBoosterCommand::execute(const platform::Notification& notification) {
    order_ = notification.body<BuyBoosterVO>();
    if (!order_ || !order_->item)
        throw platform::ThrowError("Телом оповещения \"BuyBoosterCommand\" должен быть объект BuyBoosterVO.");
    // Too few coins take the same way as the shop's own refusal, without a request. Exactly enough
    // will do: 50 coins for a cost of 50 go on to the shop.
    if (model().get<PlayerProxy>()->coins() < order_->item->cost) return onAnswer(ServerErrorType::NO_MONEY);

    // Any placement other than the start window counts as a purchase in the game.
    const bool beforeLevel = order_->placement == BuyPlacement::START_LEVEL_WINDOW;
    ask(beforeLevel ? classOf<RequestBuyInStartLevel>() : classOf<RequestBuyInGame>(),
        RequestBuyBooster::NAME,
        {.data = Value::object({{"alias", order_->item->alias}}),
         .onAnswer = {this, &BuyBoosterCommand::onAnswer},
         .onFailure = {this, &BuyBoosterCommand::finish}});
}

void BuyBoosterCommand::onAnswer(const Value& answer) {
    // A refusal is a plain text, a sale an object with "boosters". Anything else is only logged,
    // and nothing is recorded.
    if (answer.asText() == ServerErrorType::NO_MONEY) {
        screens::openBank();
    } else if (answer.has("boosters")) {
        record();
    } else {
        tarvex::log::warning("The shop has not sold ", order_->item->alias, ".");
    }
    finish();
}

void BuyBoosterCommand::record() const {
    const BoosterShopItem& item = *order_->item;
    // There is an attempt only when a current level has info; without it the purchase still goes
    // to the analytics below.
    if (auto* attempt = model().get<CurrentLevelProxy>()->info()) {
        attempt->received(item.boosterAlias, item.count);
        attempt->spent("coins", item.cost);
        attempt->bought(item.alias);
    }
    const auto purchase = BuyInfo::forCoins(item.cost, item.alias);
    purchase->addReceivedItem(item.type, item.boosterAlias, item.count);
    purchase->expandInfo(BuyInfo::ITEM_KEYS, Value::list({item.alias}));
    sendAnalytics(TrackEvent::BUY, purchase);
}

void BuyBoosterCommand::finish() {
    endHandle(order_->progress);
    complete();
}

void BuyItemCommand::execute(const platform::Notification& notification) {
    const auto& order =
        bodyOf<BuyItemVO>(notification, "Телом оповещения \"BuyItemCommand\" должен быть объект BuyVO.");
    // The handle is held weakly here: if it is gone when the answer comes, the answer is dropped
    // and the command still completes.
    const auto onAnswer = [this, waiting = platform::Weak(order.progress.get())](const Value& answer) {
        if (waiting) waiting->userData = answer;
        complete();
    };
    ask<RequestBuyInStartLevel>({.data = Value::object(),
                                 .progress = order.progress,
                                 .onAnswer = {this, onAnswer},
                                 .onFailure = {this, &Command::complete}});
}

}  // namespace game
