/*
 * Asks the server to open the gate at the last unlocked episode and reports the purchase to the
 * analytics when it agrees. The command stays alive until the answer or the failure comes, and
 * completes in both cases.
 */
#include "game/controller/episode_unlock.h"

#include "game/callers.h"
#include "game/dataBase/analytics/buy_info.h"
#include "game/dataBase/analytics/track_event.h"
#include "game/dataBase/ask.h"
#include "game/dataBase/gates/episodes.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/progress/world.h"
#include "game/game_notifications.h"

namespace game {

namespace {

// Dereferenced without a test, so the world must have an unlocked episode.
const EpisodeData& reachedEpisode() { return *world().lastUnlockedEpisode(); }

/// Whatever has opened the gate, the event names its full price.
platform::Ref<BuyInfo> purchaseOf(const EpisodeData& gated) {
    // A gate without a lock, or a lock without a price in coins, is reported with the price 0.
    const OptionObject* const coins = gated.lock() ? gated.lock()->getOption(LockOptionType::COINS) : nullptr;
    const auto purchase = BuyInfo::forCoins(coins ? coins->cost : 0, gated.alias());
    purchase->addReceivedItem("unlock", gated.alias(), 1);
    return purchase;
}

}  // namespace

void EpisodeUnlockCommand::execute(const platform::Notification& notification) {
    const auto& order = bodyOf<EpisodeUnlockVO>(
        notification,
        "Телом оповещения RequestEpisodeUnlockCommand должен быть объект RequestEpisodeUnlockVO.");
    // The purchase is put together before the request goes out, while the gate is still closed.
    // The type is copied, so the answer does not depend on the order object.
    const auto onAnswer = [this, type = order.unlockType,
                           purchase = purchaseOf(reachedEpisode())](const platform::Value& answer) {
        // An answer that is no object counts as a refusal: the command completes and no event is
        // sent.
        if (answer.isObject()) {
            sendAnalytics(TrackEvent::BUY, purchase);
            sendAnalytics(TrackEvent::EPISODE_UNLOCK,
                          platform::make<EpisodeUnlockAddition>(type, reachedEpisode().alias()));
        }
        complete();
    };
    ask(platform::classOf<RequestEpisodeUnlock>(), GameNotifications::AUTH,
        {.data = RequestEpisodeUnlock::prepareRequestData(model().get<PlayerProxy>()->authKey(),
                                                          order.unlockType),
         .progress = order.progress,
         .onAnswer = {this, onAnswer},
         .onFailure = {this, &Command::complete}});
}

}  // namespace game
