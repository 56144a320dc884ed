/*
 * Shows a row of daily gifts and collects the one for the current day. fill() gives each nest its
 * entry from the proxy's list and marks it as past, today or still to come. The buttons and the
 * backdrop lead to take(), which sends the request, lets the gift fly and closes the window after
 * the flight. Whoever waits for the outcome gets it through the callback given to take(), which
 * may come before or after the closing.
 */
#include "game/views/windows/dailyBonus/daily_bonus_window.h"

#include "game/analytics/reward_totals.h"
#include "game/dataBase/analytics/track_event.h"
#include "game/dataBase/ask.h"
#include "game/dataBase/dailyBonus/daily_bonus.h"
#include "game/dataBase/progress/world.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/connection.h"
#include "game/httpProtocol/requests/gifts.h"
#include "game/services/fb_connect_manager.h"
#include "game/social/reach_friends.h"
#include "game/views/mediators.h"
#include "game/views/prizes.h"
#include "game/views/widgets/picture.h"
#include "game/views/widgets/reward_row.h"

namespace game {

using platform::make;

namespace {

// The layout's nests are container0 to container4; entries of the list past the fifth have no
// place here.
constexpr int nestsCount = 5;

DailyBonusProxy& bonus() { return proxy<DailyBonusProxy>(); }
std::string nestName(int index) { return "container" + std::to_string(index); }

class DailyBonusTextUpdateCommand final : public WindowTexts<DailyBonusMediator> {
    void write(DailyBonusMediator& window) override {
        for (int i = 0; i < nestsCount; ++i) {
            const std::string words = localized("window_daily_bonus_day") + ' ' + std::to_string(i + 1);
            window.setText(nestName(i) + ".dayNumber", words);
            window.setText(nestName(i) + ".today.txt", words);
        }
    }
};

class DailyBonusButtonsCommand final : public WindowButtons<DailyBonusMediator> {
    void pressed(const std::string& button) override {
        if (button != "btnTake" && button != "btnClose") return;
        // A post needs btnTake, the ticked box and friends within reach; btnClose takes the gift
        // without one.
        if (button == "btnTake" && window().selectAll() && canReachFriends())
            sharePost(localized("window_daily_bonus_post"), PostReason::DAILY_BONUS, "postIcon_daily");
        // The command's end is put off here, and its complete() goes to take() as the callback, to
        // be called when the request has ended.
        breakComplete();
        window().take({this, &DailyBonusButtonsCommand::complete});
    }
};

void report(const platform::Value& answer) {
    send(GameNotifications::SEND_OFFLINE_PROGRESS);
    sendAnalytics(TrackEvent::QUEST_DAY_COMPLETE, make<RewardAddition>(totalsOf(answer)));
}

}  // namespace

DailyBonusMediator::DailyBonusMediator()
    : GameWindow(NAME, Priority::PRIORITY_HIGH,
                 commands<DailyBonusButtonsCommand, DailyBonusTextUpdateCommand>()) {}

void DailyBonusMediator::openIfOffered() {
    // The comparison is strict: with a minLevel() of 10, the player must have reached 11.
    if (bonus().dailyTake() && reachedLevelOrder() > bonus().minLevel()) openWindow<DailyBonusMediator>();
}

void DailyBonusMediator::fill() {
    const auto& days = bonus().generateList();
    // When the list has three days, nests 3 and 4 get a null pointer and are hidden.
    for (int i = 0; i < nestsCount; ++i)
        fillNest(i, i < std::ssize(days) ? &days[static_cast<std::size_t>(i)] : nullptr);

    setVisible("selectAll", FBConnectManager::isFBConnected());
    onTap(part("selectAll"), {this, &DailyBonusMediator::toggleTelling});
}

void DailyBonusMediator::toggleTelling() {
    selectAll_ = !selectAll_;
    part("selectAll.checkbox").gotoLabel(selectAll_ ? "on" : "off");
}

void DailyBonusMediator::fillNest(int index, const DailyBonusData* day) {
    const std::string nest = nestName(index);
    setVisible(nest, day && !day->listRewards.empty());
    // Past this line, day is not null and has at least one reward, which front() below relies on.
    if (!part(nest).visible()) return;

    showReward(part(nest + ".gift"), day->listRewards.front());
    // day() counts from 1 and index from 0. On day 3, indexes 0 and 1 are past, 2 is today, and 3
    // and 4 are still to come.
    const bool past = index + 1 < bonus().day(), today = index + 1 == bonus().day();
    setVisible(nest + ".checker", past);
    setVisible(nest + ".dayNumber", !today);
    for (const char* mark : {".ramka", ".today", ".gift.gold"}) setVisible(nest + mark, today);
    if (past) makeGrey(part(nest + ".gift"));
}

/// The next window of the start comes when the gift has arrived, or when he closes this one himself.
void DailyBonusMediator::take(const platform::Callback<>& settled) {
    constexpr double flightMs = 900;
    // A second call, such as a touch on the backdrop during the flight, sends no second request.
    // It closes the window at once and settles its own callback, so that its caller does not wait
    // for nothing.
    if (std::exchange(taken_, true)) {
        close();
        return settled();
    }
    const int today = bonus().day() - 1;
    const auto& days = bonus().generateList();
    // False when today has no nest: day() of 0 gives -1, and 6 gives 5. The request is sent all
    // the same, with no gift to fly.
    const bool shown = today >= 0 && today < std::min<std::ptrdiff_t>(nestsCount, std::ssize(days));
    const auto prizes = make<Prizes>(shown ? days[static_cast<std::size_t>(today)].listRewards : Products());
    const auto onAnswer = [settled](const platform::Value& answer) {
        report(answer);
        settled();
    };
    // The answer is bound to the proxy, as the window may close before it comes. A failure settles
    // too, but skips report(), which needs an answer to count from.
    ask<RequestDailyBonus>({.onAnswer = {&bonus(), onAnswer}, .onFailure = settled});
    if (!shown) return close();
    part("btnTake").setTouchable(false);
    setVisible(nestName(today) + ".checker", true);
    prizes->flyFrom({part(nestName(today) + ".gift").localToGlobal({})});
    // The window stays for the 900 ms of the flight; the callback is tied to it, in case it is
    // closed earlier.
    platform::Timers::after(flightMs, {this, [this] { close(); }});
}

}  // namespace game
