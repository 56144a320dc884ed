/*
 * Asks the server to refill lives or balloons for coins, and tells analytics of the purchase when
 * the answer comes. Each command hands its progress handle to the request and stays open until one
 * of the two callbacks completes it.
 */
#include "game/controller/buy_lives.h"

#include "game/callers.h"
#include "game/dataBase/analytics/buy_info.h"
#include "game/dataBase/analytics/track_event.h"
#include "game/dataBase/ask.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/requests/lives.h"

namespace game {

using platform::Value;

namespace {

/// `good` is its name for analytics, `settings` that of its block in "game_config".
void reportRefill(const Value& answer, std::string_view good, std::string_view settings) {
    if (!answer.isObject()) return;  // refused: nothing was bought
    // Price and quantity come from the stored settings, not from the answer: a buyCost of 12 and a
    // buyCount of 5 are reported as 5 pieces for 12 coins.
    const Value& offer = OfflineProxy::get().cms["game_config"][settings];
    const auto purchase = BuyInfo::forCoins(offer.integer("buyCost"), good);
    purchase->addReceivedItem(good, good, offer.integer("buyCount"));
    sendAnalytics(TrackEvent::BUY, purchase);
}

}  // namespace

void BuyLifeCommand::execute(const platform::Notification& notification) {
    const auto& order =
        bodyOf<BuyLifeVO>(notification, "Телом оповещения \"BuyLifeCommand\" должен быть объект BuyLifeVO.");
    const auto onAnswer = [this](const Value& answer) {
        // A refused request can arrive here too: reportRefill then returns early, and complete()
        // must still run to end the command.
        reportRefill(answer, "life", "lives");
        complete();
    };
    ask<RequestLifeRefill>(
        {.progress = order.progress, .onAnswer = {this, onAnswer}, .onFailure = {this, &Command::complete}});
}

void BuyBalloonCommand::execute(const platform::Notification& notification) {
    const auto& order = bodyOf<BuyBalloonVO>(
        notification, "Телом оповещения \"BuyBalloonCommand\" должен быть объект  BuyBalloonVO.");
    const auto onAnswer = [this](const Value& answer) {
        reportRefill(answer, "moon_life", "balloon");
        complete();
    };
    // A failure goes straight to complete, so nothing is reported for it.
    ask<RequestBalloonRefill>(
        {.progress = order.progress, .onAnswer = {this, onAnswer}, .onFailure = {this, &Command::complete}});
}

}  // namespace game
