/*
 * Keeps the button in step with the event data and opens the event's windows. A refresh runs the
 * same path as the second's tick, and both end in `updateEvent`, which a closed window calls too.
 * A result that finds the player busy is therefore asked for again within a second.
 */
#include "game/views/lobby/events_button.h"

#include <utility>

#include "game/dataBase/analytics/track_event.h"
#include "game/dataBase/events/events_data.h"
#include "game/views/mediators.h"
#include "game/views/splash_screen.h"
#include "game/views/tutorial/free_stage.h"
#include "game/views/widgets/clips.h"
#include "game/views/widgets/texts.h"
#include "game/views/windows/events/events_window.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/render/views/text.h"
#include "tarvex/framework/windows/windows_manager.h"

namespace game {

EventsButton::EventsButton(LobbyGUI& gui) : LobbyPiece(gui) {
    onPress("btnEvents", {this, &EventsButton::open});
    listen(tarvex::BaseNotifications::TICKER_STEP_SECOND, {this, &EventsButton::onTick});
    listen(tarvex::WindowsCommands::WINDOW_CLOSED, {this, &EventsButton::updateEvent});
    proxy<EventsDataProxy>().checkProgress();
}

void EventsButton::refresh() {
    // Set here and not in the tick, so that after a tap the mark stays away until the next
    // refresh.
    show("btnEvents.icon_new", proxy<EventsDataProxy>().showIconNew());
    onTick();
}

void EventsButton::open() {
    if (isUp<SplashScreenMediator>()) return;
    show("btnEvents.icon_new", false);
    openWindow<EventsWindowMediator>();
}

void EventsButton::onTick() {
    auto& events = proxy<EventsDataProxy>();
    show("btnEvents", events.isActive());
    if (events.isActive()) {
        showEventHost(part("btnEvents.masters"), events.character());
        showLabel(part("btnEvents.emblem"), events.eventType());
        showTime(part<tarvex::Text2D>("btnEvents.timerTxt"), events.strTime());
        // The flag lives in the proxy and is set as it is read: one report goes out, and later
        // ticks send nothing until it is false again.
        if (!std::exchange(events.sendFirstProgressEvent, true))
            sendAnalytics(TrackEvent::EVENT_DATA_PROGRESS);
    }
    updateEvent();
}

void EventsButton::updateEvent() {
    const auto& events = proxy<EventsDataProxy>();
    if (!events.finishEvent() || !events.isUnlocked()) return;
    // The list closes even if the stage is not free; the result then waits for a later call.
    if (auto* list = mediator<EventsWindowMediator>()) list->close();
    if (isStageFree()) openWindow<EventsFinishWindowMediator>();
}

}  // namespace game
