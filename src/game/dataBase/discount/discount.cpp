#include "game/dataBase/discount/discount.h"

#include "tarvex/framework/base_notifications.h"

namespace game {

/// There while a discount runs.
class DiscountTicker final : public platform::Mediator {
    void onRegister() override {
        addNotificationListener(tarvex::BaseNotifications::TICKER_STEP_SECOND,
                                {this, [this] { model().get<DiscountProxy>()->decrementSecond(); }});
    }
};

namespace {

struct UpdateDiscountCommand final : UpdateCommand<DiscountProxy> {
    std::string wrongBodyMessage() const override {
        return "В теле оповещения для UpdateDiscountCommand ожидался объект UpdateDataVO.";
    }
};

std::string twoFigures(int number) { return (number < 10 ? "0" : "") + std::to_string(number); }

}  // namespace

void DiscountProxy::onRegister() { onTransfer<UpdateDiscountCommand>(); }

void DiscountProxy::dispose() {
    view().del<DiscountTicker>();
    left_.set(0);
    DataProxy::dispose();
}

void DiscountProxy::updateData(const platform::Value& data) {
    const platform::Value& block = data["DiscountData"];
    readKey(block, "flag_show", needToShow);
    if (int seconds = 0; readKey(block, "discount_bank", seconds)) setActiveTime(seconds);
}

void DiscountProxy::setActiveTime(int seconds) {
    left_.set(seconds);
    if (isActive() && !view().has<DiscountTicker>()) view().reg<DiscountTicker>();
}

void DiscountProxy::decrementSecond() {
    if (!isActive()) {
        texts_ = {};
        view().del<DiscountTicker>();
        return send(GameNotifications::DISCOUNT_OFF);
    }
    left_.tick();
    const int left = activeTime();
    texts_ = {std::to_string(left / 86400), twoFigures(left % 86400 / 3600), twoFigures(left % 3600 / 60),
              twoFigures(left % 60)};
    send(GameNotifications::DISCOUNT_TICK);
}

}  // namespace game
