/*
 * Sells extra shots and loads them into the slingshot. The command keeps its order while the
 * server decides; a lack of coins fails the handle and changes nothing else. Otherwise the
 * purchase is reported, the balls are sent to the level one by one, and only then does the handle
 * end. The first cheap offer also closes its tutorial step.
 */
#include "game/controller/level/buy_out_bubbles.h"

#include "game/callers.h"
#include "game/dataBase/analytics/buy_info.h"
#include "game/dataBase/analytics/track_event.h"
#include "game/dataBase/ask.h"
#include "game/dataBase/boosters/boosters.h"
#include "game/dataBase/gameplay/current_level.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/tutorial/tutorial.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/requests/more_shots.h"
#include "game/lookup.h"
#include "game/mechanics/balls/ball_ids.h"
#include "game/mechanics/game.h"
#include "game/mechanics/names.h"
#include "game/proxies.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::make;
using platform::Value;

namespace {

struct SpecialBall {
    std::string_view alias;
    int type;
};
// Translates what the shop sells into the ball that is loaded. The names on the two sides need not
// match: HEDGEHOG loads a SNOWBALL, while FISH loads a FISH_HEDGEHOG. An alias that is missing
// here is paid for and reported, but loads no ball.
constexpr SpecialBall specialBalls[]{
    {BoosterAlias::FROG, BubbleType::FROG},
    {BoosterAlias::HEDGEHOG, BubbleType::SNOWBALL},
    {BoosterAlias::TURTLE, BubbleType::TURTLE},
    {SpecialBubbleAlias::MILL, BubbleType::MILL},
    {SpecialBubbleAlias::FISH, BubbleType::FISH_HEDGEHOG},
    {SpecialBubbleAlias::LINE_BLAST, BubbleType::LINE_BLAST},
};

}  // namespace

// Sends one notification for each ball; a count of zero or less sends none.
void addShots(int count) {
    for (int i = 0; i < count; ++i) send(InGameNotifications::ADD_BUBBLE, make<AddBubbleVO>());
}

void BuyOutBubblesCommand::execute(const platform::Notification& notification) {
    order_ = notification.body<OutBubblesVO>();
    // The later steps use order_ and its item without a check, so both must be present before the
    // server is asked. The handle may be absent.
    if (!order_ || !order_->item)
        throw platform::ThrowError(
            "Телом оповещения \"BuyOutBubblesCommand\" должен быть объект OutBubblesVO.");
    ask<RequestBuyOutBubbles>(
        {.data = Value::object({{"key", model().get<PlayerProxy>()->authKey()},
                                {"alias", order_->item->mode},
                                {"attempt", model().get<CurrentLevelProxy>()->attemptStep()}}),
         .onAnswer = {this, &BuyOutBubblesCommand::onAnswer}});
}

void BuyOutBubblesCommand::onAnswer(const Value& state) {
    if (state.asText() == ServerErrorType::NO_MONEY) {
        if (order_->progress) order_->progress->fail(ServerErrorType::NO_MONEY);
        return complete();
    }
    // Everything from here on happens only after the server has taken the coins.
    report();
    loadSlingshot();
    // Comes after loadSlingshot(), so that whoever waits for the handle finds the shots already
    // sent.
    endHandle(order_->progress, state);
    if (order_->item->mode == FIRST_BUY) {
        send(GameNotifications::TUTORIAL_CLOSED, TutorialStep::FIRST_BUY_FAILEND);
        model().get<TutorialProxy>()->closeStep(TutorialStep::FIRST_BUY_FAILEND);
    }
    complete();
}

// Tells the purchase twice: to the analytics, and to the record of the running attempt. The
// continuation is named by its attempt, so attempt 2 gives "cg_2", while the first cheap offer
// gives "resume_first" whatever its attempt.
void BuyOutBubblesCommand::report() const {
    const FailEndShopItem& item = *order_->item;
    InGameSessionInfo& record = *model().get<CurrentLevelProxy>()->info();
    const auto purchase = BuyInfo::forCoins(item.cost, item.alias);
    purchase->expandInfo(BuyInfo::PRODUCT_PACK_NAME, item.alias);
    purchase->addReceivedItem(
        "continue_game", item.mode == FIRST_BUY ? "resume_first" : "cg_" + std::to_string(item.attempt), 1);
    for (const SpecialBallOption& ball : item.generateSpecialBallsList()) {
        purchase->addReceivedItem("buster", ball.alias, ball.count);
        record.received(ball.alias, ball.count);
    }
    record.spent("coins", item.cost);
    record.bought(item.alias);
    sendAnalytics(TrackEvent::BUY, purchase);
}

// The plain balls go first, then the special ones in the order of the item's list. With countBalls
// 5 and two frogs, seven notifications are sent: five plain, then two of type FROG.
void BuyOutBubblesCommand::loadSlingshot() const {
    addShots(order_->item->countBalls);
    for (const SpecialBallOption& bought : order_->item->generateSpecialBallsList()) {
        const SpecialBall* const ball = findBy(specialBalls, &SpecialBall::alias, bought.alias);
        // An unknown ball is skipped with a warning, so the rest of the purchase still arrives.
        if (!ball) {
            tarvex::log::warning("There is no ball \"", bought.alias, "\".");
            continue;
        }
        for (int i = 0; i < bought.count; ++i)
            send(InGameNotifications::ADD_BUBBLE, make<AddBubbleVO>(ball->type, "", false));
    }
}

}  // namespace game
