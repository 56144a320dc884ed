/*
 * Reads the number of lives from the client state and runs their dial from the local stock. Each
 * second the ticker writes the dial, sends its notification and then either asks for a grown life
 * or checks whether it is still needed.
 */
#include "game/dataBase/hearts/lives.h"

#include "game/dataBase/countdown.h"
#include "platform/core/clock.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/utils/string_utility.h"

namespace game {

int LivesProxy::restoreTimeout() const { return stock().restoreTime(platform::Clock::epochMs()); }
int LivesProxy::unLimitTime() const { return stock().unlimitedTime(platform::Clock::epochMs()); }

void LivesProxy::read(const platform::Value& block, const Keys& keys) {
    readCount(block, keys.count, count_);
    // The two times are named just so that they are not reported as unknown; their values are
    // taken from the stock.
    reportUnknownKeys(block, keys.parser, {keys.count, keys.restoreTimeout, keys.unLimitTime});
}

void LivesTicker::onRegister() {
    addNotificationListener(tarvex::BaseNotifications::TICKER_STEP_SECOND, {this, &LivesTicker::onSecond});
}

void LivesTicker::onSecond() {
    const TimeStamp now = platform::Clock::epochMs();
    LocalState::Stock stock = lives_->stock();
    stock.catchUp(now);
    const int unlimited = stock.unlimitedTime(now), untilNext = stock.restoreTime(now);
    if (unlimited > 0) {
        show(dialText(unlimited));
    } else {
        show(untilNext > 0 ? tarvex::StringUtility::convertSeconds(untilNext) : std::string());
    }
    // Returns with the ticker still in place, so it asks again each second until the count has
    // caught up.
    if (stock.count > lives_->count()) return askForLife();
    // Comes last, as the mediator takes itself away here.
    if (unlimited == 0 && untilNext == 0) view().del(*this);
}

void LivesTicker::show(std::string dial) {
    lives_->dial_ = std::move(dial);
    send(tickNotification_);
}

}  // namespace game
