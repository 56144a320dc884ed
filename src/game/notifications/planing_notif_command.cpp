/*
 * Plans the reminders anew at each run: three at fixed distances, and two more only if lives are
 * missing or an episode is being unlocked. All times pass through `calculateTime`, which keeps
 * them out of the night.
 */
#include "game/notifications/planing_notif_command.h"

#include <ctime>

#include "game/dataBase/texts/localized.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/services/device_services_manager.h"
#include "platform/core/clock.h"

namespace game {

namespace {

constexpr int HOUR = 60 * 60, DAY = 24 * HOUR, WEEK = 7 * DAY;
constexpr int NIGHT_LIMIT = 20, MORNING_LIMIT = 10;

}  // namespace

void PlaningNotifCommand::execute(const platform::Notification&) {
    const std::int64_t now = platform::Clock::epochMs();
    const auto plan = [&](int id, int seconds, const std::string& number) {
        DeviceServicesManager::createNotification(id, calculateTime(seconds, now),
                                                  localized("notifications_title" + number),
                                                  localized("notifications_message" + number));
    };
    // The state's counts are those of its last request: a copy is brought up to now.
    LocalState state = OfflineProxy::get();
    state.catchUp(now);

    // Clears first, for a reminder that no longer applies, such as that of lives now full, is not
    // planned again and would stay.
    DeviceServicesManager::clearAllNotifications();
    plan(ONE_DAY_ID, DAY, "1");
    plan(THREE_DAYS_ID, 3 * DAY, "2");
    plan(ONE_WEEK_ID, WEEK, "3");
    // With three lives missing this is two whole restore times and what is left of the running
    // one.
    if (const int missing = LocalState::LIVE_MAX_COUNT - state.lives;
        missing > 0 && state.firstAuthTimeStamp != 0)
        plan(LIVES_ID, (missing - 1) * LocalState::LIVE_RESTORE_TIME + state.earth().restoreTime(now), "4");
    if (state.unlockEpisodeTimeCont > 0) plan(EPISODE_ID, static_cast<int>(state.unlockEpisodeTimeCont), "5");
    complete();
}

// Judges by the local hour at which the reminder would come, not by the present one.
int PlaningNotifCommand::calculateTime(int seconds, std::int64_t nowMs) {
    const std::time_t fireTime = nowMs / 1000 + seconds;
    std::tm local{};
    localtime_r(&fireTime, &local);
    // Whole hours are added and the minutes stay: 21:30 moves by 13 hours to 10:30, and 3:15 by 7
    // to 10:15. 20:00 already counts as night, 10:00 no longer.
    if (local.tm_hour >= NIGHT_LIMIT) return seconds + (24 - local.tm_hour + MORNING_LIMIT) * HOUR;
    if (local.tm_hour < MORNING_LIMIT) return seconds + (MORNING_LIMIT - local.tm_hour) * HOUR;
    return seconds;
}

}  // namespace game
