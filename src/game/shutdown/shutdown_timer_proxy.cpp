/*
 * Counts ticks of one second between `appDiactivated` and `appActivated`, and exits the
 * application at `TOTAL_COUNT`. The counter starts at zero each time, so separate absences do not
 * add up. `dispose` unregisters the command, which looks the proxy up in the model at each tick.
 */
#include "game/shutdown/shutdown_timer_proxy.h"

#include "platform/app/application.h"
#include "tarvex/framework/base_notifications.h"

namespace game {

using tarvex::BaseNotifications;

namespace {

class AppShutdownCommand final : public platform::Command {
public:
    void execute(const platform::Notification&) override {
        auto& timer = *model().get<ShutdownTimerProxy>();
        if (++timer.counter >= timer.TOTAL_COUNT) platform::Application::exit();
        complete();
    }
};

}  // namespace

void ShutdownTimerProxy::appDiactivated() {
    counter = 0;
    control().reg<AppShutdownCommand>(BaseNotifications::TICKER_STEP_SECOND);
}

void ShutdownTimerProxy::appActivated() {
    control().del<AppShutdownCommand>(BaseNotifications::TICKER_STEP_SECOND);
}

void ShutdownTimerProxy::dispose() {
    appActivated();
    Proxy::dispose();
}

}  // namespace game
