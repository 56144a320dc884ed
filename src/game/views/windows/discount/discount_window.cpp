/*
 * Announces a discount with a countdown of its remaining time. btnOk closes the window and goes on
 * to the bank, while any other button just closes it. openIfDue() decides whether to open it and
 * reports this to its caller.
 */
#include "game/views/windows/discount/discount_window.h"

#include "game/dataBase/discount/discount.h"
#include "game/proxies.h"
#include "game/screens.h"
#include "game/views/widgets/countdown_text.h"

namespace game {

namespace {

class DiscountWindowButtonCommand final : public WindowButtons<DiscountWindowMediator> {
    void pressed(const std::string& name) override {
        if (name == "btnOk") return window().closeThen({&window(), screens::openBank});
        closeWindow();
    }
};

}  // namespace

DiscountWindowMediator::DiscountWindowMediator()
    : GameWindow(NAME, Priority::PRIORITY_NORMAL, commands<DiscountWindowButtonCommand>()) {}

void DiscountWindowMediator::fill() {
    showCountdown(part<tarvex::Text2D>("timer.txtTimer"),
                  [this] { return model().get<DiscountProxy>()->activeTime(); });
}

bool DiscountWindowMediator::openIfDue() {
    auto& discount = proxy<DiscountProxy>();
    // The order of the two tests matters: needToShow is cleared only when the discount is active,
    // so one that has not begun keeps its flag for a later call.
    const bool due = discount.isActive() && std::exchange(discount.needToShow, false);
    if (due) openWindow<DiscountWindowMediator>();
    return due;
}

}  // namespace game
