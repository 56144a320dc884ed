/*
 * Asks the server for granted gifts, shows them and passes the new totals to the game's data;
 * offline or on a failed request it completes without showing anything.
 */
#include "game/controller/support_reward.h"

#include "game/dataBase/products/products.h"
#include "game/dataBase/update_data_vo.h"
#include "game/httpProtocol/connection.h"
#include "game/httpProtocol/requests/support_reward.h"
#include "game/screens.h"

namespace game {

using Request = RequestSupportInfoReward;

void SupportRewardCommand::execute(const platform::Notification&) {
    if (!ConnectionObserver::isOnline()) return complete();
    sendRequest<Request>({.server = true,
                          .onAnswer = {this, &SupportRewardCommand::onAnswer},
                          .onFailure = {this, &Command::complete}});
}

void SupportRewardCommand::onAnswer(const platform::Value& answer) {
    const platform::Value& totals = answer[Request::UPDATE_DATA];
    // The error mark is looked for inside the totals, and either a missing object or that mark
    // means no window and no transfer.
    if (totals.isObject() && !totals.has(Request::ERROR)) {
        screens::openSupportGift(readRewards(answer[Request::ORIGINAL_DATA]));
        transferData(totals, Request::NAME);
    }
    complete();
}

}  // namespace game
