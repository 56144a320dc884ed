/*
 * Runs one rewarded video at a time and keeps count of the views. `startShowVideo` stores the wish
 * in `video_`, and the notifications of reward, failure and closing then settle it. A reward takes
 * a view from the saved state in `OfflineProxy`, saves, and only then calls the caller's callback.
 * Apart from this, a mediator counts the waiting time down each second and refills the views from
 * the placements that `updateData` has read.
 */
#include "game/dataBase/advertising/advertising.h"

#include <algorithm>

#include "game/dataBase/analytics/track_event.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/connection.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/lookup.h"
#include "game/screens.h"
#include "game/services/advertising_manager.h"
#include "platform/core/clock.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/common/debug.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Value;
using tarvex::log;

namespace {

constexpr std::string_view channel = tarvex::LogChannel::ADVERTISING;

// Joins the names of one placement: `name` is matched with the video asked for, `alias` finds its
// views in the saved state, and `inLog` is for reading.
struct Placement {
    std::string_view name;  // as the service knows it
    std::string_view alias;
    std::string_view inLog;
};
constexpr Placement placements[]{
    {AdvertisingManager::FORTUNE, AdvType::FORTUNE, "fortune"},
    {AdvertisingManager::CONTINUE_LEVEL, AdvType::CONTINUE_LEVEL, "continue level"},
    {AdvertisingManager::EPISODE_UNLOCK, AdvType::EPISODE_UNLOCK, "episode unlock"},
    {AdvertisingManager::SWITCH_QUEST, AdvType::SWITCH_QUEST, "Roll"},
    {AdvertisingManager::COOLDOWN_QUEST, AdvType::COOLDOWN_QUEST, "Cooldown"},
};

/// Gives the views back when their time is over. It stays through reloads.
class AdvTickerMediator final : public platform::Mediator {
    void onRegister() override {
        addNotificationListener(tarvex::BaseNotifications::TICKER_STEP_SECOND,
                                {this, &AdvTickerMediator::tick});
    }

    void tick() {
        // Missed time is taken off first, so this tick then removes only its own second.
        catchUpWithSleep();
        // May be null; the waits then still run down, and the refill happens on a later tick,
        // since `isReloading` stays set.
        const auto* videos = model().get<AdvertisingProxy>();
        for (LocalState::VideoViews& views : OfflineProxy::get().advOfflineArray) {
            // Read before the subtraction, so the refill comes one tick after zero is reached.
            // From 2 the ticks give 1, then 0, and the third one refills.
            const bool waited = views.ticker <= 0;
            views.ticker = std::max(views.ticker - 1, 0);
            const AdvDataVO* placement = videos ? videos->getEventByAlias(views.alias) : nullptr;
            if (!waited || !views.isReloading || !placement) continue;
            views.isReloading = false;
            views.countUse = placement->count;
            log::infoch(channel, " adv timer off - ", views.alias, " countUse = ", views.countUse);
        }
    }

    /// The ticks that a sleeping machine has missed are time away, like that between two runs.
    void catchUpWithSleep() {
        constexpr std::int64_t tickMs = 1000;
        const std::int64_t now = platform::Clock::epochMs();
        // The last tick is replaced before any return, so a gap is measured once. With the last
        // tick at 10000 and now at 15000, `due` is 11000 and 4000 ms count as time away; the fifth
        // second belongs to the tick itself. At 11900 the delay is 900 ms, less than a tick, and
        // nothing is made up. A clock set back gives a negative difference and is passed over too.
        const std::int64_t due = std::exchange(lastTickMs_, now) + tickMs;
        OfflineProxy& state = OfflineProxy::get();
        if (now - due < tickMs || state.lastOnlineTimeStamp > 0) return;
        state.lastOnlineTimeStamp = due;
        state.countVideosAway(now);
    }

    // Starts at the present, or the first tick would take the whole time since the epoch for a
    // sleep.
    std::int64_t lastTickMs_ = platform::Clock::epochMs();
};

struct UpdateAdvertisingCommand final : UpdateCommand<AdvertisingProxy> {};

}  // namespace

void AdvertisingProxy::onRegister() {
    onTransfer<UpdateAdvertisingCommand>();
    // The mediator outlives this proxy, so a later registration finds it in place.
    if (!view().has<AdvTickerMediator>()) view().reg<AdvTickerMediator>();
    facade()->addListener(GameNotifications::ADV_VIDEO_REWARDED, {this, &AdvertisingProxy::onRewarded});
    facade()->addListener(GameNotifications::ADV_VIDEO_FAILED, {this, &AdvertisingProxy::onFailed});
    // Some services tell of the reward only after the end: the wish stays until the next one replaces it.
    facade()->addListener(GameNotifications::ADV_VIDEO_CLOSED, {this, [this] { video_.showing = false; }});
}

void AdvertisingProxy::updateData(const Value& data) {
    const Value& events = data["game_config"]["advertisingData"]["events"];
    // A transfer without this section leaves the known placements as they are.
    if (!events.isList()) return;
    for (const Value& event : events.items()) {
        defaultAdv_.push_back({.alias = event.text("alias"),
                               .count = event.integer("count"),
                               .timeReloading = event.integer("time"),
                               .balls = event.integer("balls"),
                               .reduceTime = event.number("reduceTime")});
    }
    OfflineProxy::get().actualizationAdvData();
}

const AdvDataVO* AdvertisingProxy::getEventByAlias(std::string_view alias) const {
    return findBy(defaultAdv_, &AdvDataVO::alias, alias);
}

bool AdvertisingProxy::checkActiveByAlias(std::string_view alias) const {
    const AdvDataVO* placement = getEventByAlias(alias);
    return placement && placement->count > 0;
}

void AdvertisingProxy::startShowVideo(std::string_view placementName, platform::Callback<> onReward) {
    log::infoch(channel, "Adv tryShow ", placementName);
    // A second wish during a video is dropped, and the first one keeps its callback.
    if (video_.showing) return;
    // Clears a wish left by a video that closed without a reward, so that a late reward cannot pay
    // for it if this attempt stops below.
    video_ = {};
    if (!tarvex::Debug::ADV) return log::infoch(channel, " РЕКЛАМА ВЫКЛЮЧЕНА !!!!!! ");
    if (!ConnectionObserver::isOnline()) return screens::openNoInternet();
    // Set before the service is called, so that an answer arriving during the call finds its
    // placement and callback.
    video_ = {std::string(placementName), std::move(onReward), true};
    AdvertisingManager::setConsent(OfflineProxy::get().privacyConsentShowed);
    AdvertisingManager::showRewardedVideo(placementName);
}

void AdvertisingProxy::onFailed() {
    if (const Placement* its = findBy(placements, &Placement::name, video_.placement))
        log::infoch(channel, "Adv ", its->inLog, " failed ");
    // The callback goes too, so a reward told after a failure grants nothing.
    video_ = {};
}

void AdvertisingProxy::onRewarded() {
    // Taken out of `video_` at once: a repeated notification finds it empty and returns, so one
    // wish pays once.
    const platform::Callback<> grant = std::exchange(video_.onReward, {});
    if (!grant) return;
    // A placement that is not in the table still grants its reward, but no view is taken for it.
    if (const Placement* its = findBy(placements, &Placement::name, video_.placement)) {
        log::infoch(channel, "Adv ", its->inLog, " Showed ");
        OfflineProxy::get().reduceAdvData(its->alias);
    }
    OfflineProxy::get().save();
    // Copied because `grant` may ask for another video, which would overwrite `video_` before the
    // analytics are told.
    const std::string placement = video_.placement;
    grant();
    // The wheel reports its own, for it may refuse the spin.
    if (placement != AdvertisingManager::FORTUNE) sendAnalytics(TrackEvent::ADVERTISING, placement);
}

}  // namespace game
