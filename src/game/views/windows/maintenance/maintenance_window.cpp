/*
 * Counts down to a moment that TehWorksProxy holds: the dial is redrawn from the proxy each
 * second, and the window closes itself once the time is zero. A button or a touch on the backdrop
 * dismisses it, which also resets the proxy's time, and announceMaintenance opens the window only
 * while that time is above zero.
 */
#include "game/views/windows/maintenance/maintenance_window.h"

#include "game/dataBase/maintenance/maintenance.h"
#include "game/proxies.h"
#include "game/screens.h"
#include "game/views/widgets/texts.h"
#include "tarvex/framework/base_notifications.h"

namespace game {

namespace {

TehWorksProxy& notice() { return proxy<TehWorksProxy>(); }

class TehWorksButtonsCommand final : public WindowButtons<TehWorksMediator> {
    void pressed(const std::string&) override { window().dismiss(); }
};

}  // namespace

TehWorksMediator::TehWorksMediator()
    : GameWindow(NAME, Priority::PRIORITY_NORMAL, commands<TehWorksButtonsCommand>()) {}

void TehWorksMediator::fill() {
    showDial();
    addNotificationListener(tarvex::BaseNotifications::TICKER_STEP_SECOND,
                            {this, &TehWorksMediator::onSecond});
}

void TehWorksMediator::onSecond() {
    // A tick can still come while the window is closing; the dial then stays as it is, and close
    // is not called a second time.
    if (isClosing()) return;
    showDial();
    if (notice().tehWorksTime() == 0) close();
}

void TehWorksMediator::showDial() {
    showTime(part<tarvex::Text2D>("panel.txtDial"), TehWorksProxy::formatTime(notice().tehWorksTime()));
}

void TehWorksMediator::dismiss() {
    notice().resetTehWorksTime();
    close();
}

void screens::announceMaintenance() {
    if (notice().tehWorksTime() > 0) openWindow<TehWorksMediator>();
}

}  // namespace game
