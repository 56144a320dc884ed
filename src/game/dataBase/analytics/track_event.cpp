/*
 * Wraps an event's name and its optional body in one SendAnalyticsVO and sends it out as
 * SEND_ANALYTICS.
 */
#include "game/dataBase/analytics/track_event.h"

#include "game/game_notifications.h"
#include "game/proxies.h"
#include "platform/facade/facade.h"

namespace game {

void sendAnalytics(std::string_view event, platform::Body additions) {
    send(GameNotifications::SEND_ANALYTICS, platform::make<SendAnalyticsVO>(event, std::move(additions)));
}

}  // namespace game
