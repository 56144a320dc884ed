#pragma once

#include "game/dataBase/shop/shop_items.h"
#include "tarvex/framework/render/compositions/composition.h"

namespace game {

/// The sign that slides in from the left when the shots run low, and sells more of them once in a level. It
/// also sounds the slingshot's alarm.
class OutOfBubblesOffer final : public platform::Object {
public:
    /// The panel is drawn where it is shown.
    explicit OutOfBubblesOffer(tarvex::Composition2D& panel);

    /// From now on it watches the shots of the level that has been built.
    void refreshListeners();
    void close();

private:
    void onAmmo();
    void open();
    void showWare();
    void pulse(int times);
    void tintTo(double power, platform::Ease curve, const platform::Callback<>& then);
    void buy();
    void onBought();

    platform::Ref<tarvex::Composition2D> panel_;
    platform::Ref<FailEndShopItem> item_;
    const double shownX_;
    const double hiddenX_;
    double tintPower_ = 0;
    bool open_ = false;
    bool sold_ = false;
};

}  // namespace game
