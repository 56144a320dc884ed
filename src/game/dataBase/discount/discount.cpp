/*
 * Counts a discount down and tells the game what is left. updateData() starts the countdown; the
 * ticker then calls decrementSecond(), which moves it, renews the texts and sends a tick, and at
 * the end removes the ticker.
 */
#include "game/dataBase/discount/discount.h"

#include "game/game_notifications.h"
#include "platform/core/date.h"

namespace game {

using platform::figures;

namespace {

/// There while a discount runs.
struct DiscountTicker final : SecondTicker {
    using SecondTicker::SecondTicker;
};

struct UpdateDiscountCommand final : UpdateCommand<DiscountProxy> {
    std::string wrongBodyMessage() const override {
        return "В теле оповещения для UpdateDiscountCommand ожидался объект UpdateDataVO.";
    }
};

}  // namespace

void DiscountProxy::onRegister() { onTransfer<UpdateDiscountCommand>(); }

void DiscountProxy::updateData(const platform::Value& data) {
    const platform::Value& block = data["DiscountData"];
    readKey(block, "flag_show", needToShow);
    // Data without "discount_bank" leaves a running countdown as it is.
    if (int seconds = 0; readKey(block, "discount_bank", seconds)) setActiveTime(seconds);
}

void DiscountProxy::setActiveTime(int seconds) {
    left_.set(seconds);
    if (isActive()) startTicker<DiscountTicker>({this, &DiscountProxy::decrementSecond});
}

void DiscountProxy::decrementSecond() {
    // Tested before the countdown moves, so the end takes a step of its own: DISCOUNT_OFF is never
    // sent in the same step as a tick.
    if (!isActive()) {
        texts_ = {};
        view().del<DiscountTicker>();
        return send(GameNotifications::DISCOUNT_OFF);
    }
    left_.tick();
    const platform::TimeParts left(activeTime());
    texts_ = {std::to_string(left.days), figures(left.hours), figures(left.minutes), figures(left.seconds)};
    send(GameNotifications::DISCOUNT_TICK);
}

}  // namespace game
