/*
 * Stands between the game and the platform's service for rewarded videos. Calls go down to the
 * service, and its events come back through one listener, which turns them into notifications or
 * log lines. init() hands over that listener, so it has to run before events can arrive. Where
 * there is no service the calls do nothing, except that a request to show a video is still
 * answered with a failure.
 */
#include "game/services/advertising_manager.h"

#include "game/game_notifications.h"
#include "game/services/device_services_manager.h"
#include "game/services/outside.h"
#include "platform/app/timers.h"
#include "platform/facade/facade.h"
#include "platform/services/rewarded_videos.h"
#include "platform/services/services.h"
#include "tarvex/utils/log.h"

namespace game {

namespace {

using platform::RewardedVideos;
using tarvex::log;
using Event = RewardedVideos::Event;

constexpr std::string_view channel = tarvex::LogChannel::ADVERTISING;

// Null where the platform offers no such service, so callers check it before use.
RewardedVideos* videos() { return platform::Services::instance().videos.get(); }

// The first five events become notifications, and only a reward and a click carry their data
// along. The last three are merely logged, so the rest of the game does not hear of them from
// here.
void onEvent(Event event, const std::string& data) {
    auto& facade = platform::Facade::instance();
    switch (event) {
        case Event::opened:
            return facade.send(GameNotifications::ADV_VIDEO_OPENED);
        case Event::closed:
            return facade.send(GameNotifications::ADV_VIDEO_CLOSED);
        case Event::rewarded:
            return facade.send(GameNotifications::ADV_VIDEO_REWARDED, data);
        case Event::showFailed:
            return facade.send(GameNotifications::ADV_VIDEO_FAILED);
        case Event::clicked:
            return facade.send(GameNotifications::ADV_VIDEO_CLICKED, data);
        case Event::availabilityChanged:
            return log::infoch(channel, "Videos available: ", data);
        case Event::started:
            return log::infoch(channel, "The video has started.");
        case Event::ended:
            return log::infoch(channel, "The video has ended.");
    }
}

}  // namespace

void AdvertisingManager::init() {
    if (!videos()) return;
    log::infoch(channel, "Video service ", videos()->version());
    // Stays empty where device services are not supported, and the service is started all the
    // same.
    const std::string userId =
        DeviceServicesManager::isSupported() ? DeviceServicesManager::getUniqueID() : "";
    if (!userId.empty()) log::infoch(channel, "Device id ", userId);
    videos()->start({.appKey = Outside::setting("adsAppKey"),
                     .userId = userId,
                     .adapterDebug = true,
                     .trackNetworkState = true},
                    RewardedVideos::Listener::unowned(onEvent));
}

void AdvertisingManager::setConsent(bool given) {
    // Without a service the choice is dropped here and not remembered.
    if (videos()) videos()->setConsent(given);
}

void AdvertisingManager::onPause() {
    if (videos()) videos()->onPause();
}

void AdvertisingManager::onResume() {
    if (videos()) videos()->onResume();
}

void AdvertisingManager::showRewardedVideo(std::string_view placementName) {
    // Availability changes only the log line. A service that has no video ready is still asked to
    // show one, and what comes of it arrives as an event.
    log::infoch(channel, "Video for ", placementName,
                videos() && videos()->isAvailable() ? "" : ": none available");
    if (videos()) {
        videos()->show(placementName);
    } else {
        // Sent by a timer of zero and not directly, so the caller has returned before
        // ADV_VIDEO_FAILED goes out. It passes through onEvent(), so listeners see the same
        // notification as for a show that failed in the service.
        platform::Timers::after(0, platform::Callback<>::unowned([] { onEvent(Event::showFailed, {}); }));
    }
}

}  // namespace game
