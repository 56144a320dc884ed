/*
 * Turns the stage's frames and a one-second timer into notifications, and calls the subscribed
 * callbacks on every frame. New subscribers wait in a second list while the frame's loop runs, and
 * removal only blanks an active entry, so neither shifts the entries being walked. The seconds
 * also count towards handing free memory back, which a starting level brings about as well.
 */
#include "tarvex/framework/common/tickers_mediator.h"

#include <malloc.h>

#include <algorithm>
#include <string>
#include <utility>

#include "platform/core/errors.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/common/progress.h"
#include "tarvex/framework/common/root_stage_mediator.h"
#include "tarvex/utils/log.h"

namespace tarvex {

namespace {
// In seconds, counted by onSecond since the last tidying.
constexpr int tidyingPeriod = 150;
}

void TickersMediator::onRegister() {
    view().get<RootStageMediator>()->stage().frame.add({this, &TickersMediator::onFrame});
    timer_ = platform::Timers::always(1000, {this, &TickersMediator::onSecond});
    addNotificationListener("StartLevel", {this, &TickersMediator::tidyMemory});
}

void TickersMediator::dispose() {
    platform::Timers::cancel(std::exchange(timer_, 0));
    Mediator::dispose();
}

void TickersMediator::subscribe(const platform::Callback<>& callback) {
    // Both lists are searched, so a callback subscribed twice is still called once a frame.
    if (callback && std::ranges::find(active_, callback) == active_.end() &&
        std::ranges::find(pending_, callback) == pending_.end()) {
        pending_.push_back(callback);
    }
}

void TickersMediator::unsubscribe(const platform::Callback<>& callback) {
    if (!callback.isSet()) return;
    // Blanked, not erased, because onFrame may be in the middle of this list.
    std::ranges::replace(active_, callback, platform::Callback<>());
    std::erase(pending_, callback);
}

void TickersMediator::onFrame() {
    send(BaseNotifications::TICKER_STEP_FRAME);
    for (std::size_t i = 0; i < active_.size(); ++i) {
        // Called through a copy, since a subscriber that unsubscribes itself blanks the very entry
        // being called.
        platform::guarded("frame", [callback = active_[i]] { callback(); });
    }
    std::erase_if(active_, [](const auto& callback) { return !callback; });
    const auto pending = std::exchange(pending_, {});
    active_.insert(active_.end(), pending.rbegin(), pending.rend());
    Progress::failDropped();
}

void TickersMediator::onSecond() {
    send(BaseNotifications::TICKER_STEP_SECOND);
    control().checkRunning();
    if (++secondsSinceTidying_ == tidyingPeriod && !(levelIsOnScreen && levelIsOnScreen())) tidyMemory();
}

void TickersMediator::tidyMemory() {
    secondsSinceTidying_ = 0;
    log::warning("CLEAR GC " + std::string(42, '!'));
    returnFreeMemory();
}

void TickersMediator::returnFreeMemory() { malloc_trim(0); }

}  // namespace tarvex
