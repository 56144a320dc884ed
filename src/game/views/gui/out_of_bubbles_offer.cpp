/*
 * Offers more shots on a panel that slides in when they run low. Each AMMO event of the engine
 * comes to onAmmo, which sends the alarm's start or finish and opens or closes the panel; the
 * button leads to buy, and the answer to the order comes back in onBought. The flag open_ tells
 * where the panel is heading, even while it still slides, and sold_ keeps it away after a
 * purchase. The listener hangs on one game, so refreshListeners has to follow the building of each
 * new one.
 */
#include "game/views/gui/out_of_bubbles_offer.h"

#include "game/controller/level/buy_out_bubbles.h"
#include "game/dataBase/boosters/boosters.h"
#include "game/dataBase/gameplay/current_level.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/shop/shop.h"
#include "game/game_notifications.h"
#include "game/mechanics/game_room.h"
#include "game/screens.h"
#include "game/views/mediators.h"
#include "game/views/widgets/living.h"
#include "game/views/widgets/reward_row.h"
#include "game/views/widgets/texts.h"
#include "platform/scene/filter.h"
#include "tarvex/framework/render/views/text.h"

namespace game {

using platform::Goal;
using platform::make;
using platform::Tween;
using tarvex::Composition2D;
using tarvex::Text2D;
namespace ease = platform::ease;

namespace {

// Asks the room at every use, so that no game of an earlier level is held here.
Game& engine() { return *mediator<GameRoomMediator>()->game(); }

}  // namespace

// The place in the layout is read into shownX_ before the panel is moved away. A panel 200 wide
// waits at x = -500.
OutOfBubblesOffer::OutOfBubblesOffer(Composition2D& panel)
    : panel_(&panel), shownX_(panel.x()), hiddenX_(-2.5 * panel.width()) {
    panel.setX(hiddenX_);
    panel.setVisible(false);
    makeButton(panel.child("btnContinue"), {this, &OutOfBubblesOffer::buy});
}

void OutOfBubblesOffer::refreshListeners() {
    sold_ = false;
    engine().addListener(tarvex::EngineEvents::AMMO, {this, &OutOfBubblesOffer::onAmmo});
}

void OutOfBubblesOffer::onAmmo() {
    // The first purchase is made in the window, at a price of its own.
    const bool low =
        !ShopProxy::isFirstBuyFailend() && engine().ammo() <= proxy<CurrentLevelProxy>().alarmingNumber();
    // This goes out at every change of the shots, not just when the limit is crossed. With an
    // alarming number of 5, 5 shots send the start and 6 the finish.
    engine().dispatch(low ? MechanicsEvents::ALARM_AMMO_START : MechanicsEvents::ALARM_AMMO_FINISH);
    if (!low) return close();
    // After a purchase, or while the player has no control, the alarm still sounds but the panel
    // stays away.
    if (!sold_ && engine().control()) open();
}

// ---- Coming and going ----

void OutOfBubblesOffer::open() {
    constexpr double seconds = 0.5;
    constexpr int pulses = 3;
    const auto& level = proxy<CurrentLevelProxy>();
    // The ware depends on the level's mode and on the attempt step; without one for them, nothing
    // slides in.
    const auto item = proxy<ShopProxy>().failEnd().getShopItem(level.mode() + "_popup", level.attemptStep());
    if (!item) return;
    // Each further low shot comes through here again, and the texts are written anew only for
    // another item.
    if (std::exchange(item_, item) != item) showWare();

    // While it comes, it takes no touch: the finger may have been on its way to the sling.
    if (!std::exchange(open_, true)) panel_->setTouchable(false);
    panel_->setVisible(true);
    // A pulse that is cut short would leave its red behind, so filter and power go back to nothing
    // before the next one.
    panel_->child("panel").setFilter(nullptr);
    tintPower_ = 0;
    Tween::killAllOf(this);
    // A slide outwards may still be running, and its end would hide the panel again.
    Tween::killAllOf(panel_.get());
    const auto stand = [this] {
        panel_->setTouchable(true);
        pulse(pulses);
    };
    const platform::Callback<> arrived{this, stand};
    Tween::to(panel_.get(), seconds, {{"x", shownX_}}, ease::cubicOut)->onComplete(arrived);
}

void OutOfBubblesOffer::showWare() {
    const auto write = [this](std::string_view name, const std::string& words) {
        panel_->child<Text2D>(name).setText(words);
    };
    write("txt_title", localized("popup_out_of_bubbles_title"));
    write("ware.moves", 'x' + std::to_string(item_->countBalls));
    write("btnContinue.price", std::to_string(item_->cost));
    write("btnContinue.oldPrice", std::to_string(item_->oldCost));

    auto& ware = panel_->child<Composition2D>("ware");
    // One special ball that is also a booster is enough to leave this label.
    ware.gotoLabel("alone");
    for (const SpecialBallOption& ball : item_->generateSpecialBallsList()) {
        if (const BoosterItem* booster = proxy<BoostersProxy>().getItemByAlias(ball.alias)) {
            ware.gotoLabel("withBooster");
            showIcon(ware.child<Composition2D>("bonusBooster"), booster->product());
        }
    }
}

// Each pulse reddens and clears in 0.2 seconds each way and then calls for the rest: pulse(3)
// takes about 1.2 seconds, and pulse(0) removes the filter.
void OutOfBubblesOffer::pulse(int times) {
    constexpr double reddest = 0.5;
    if (times == 0) return panel_->child("panel").setFilter(nullptr);
    const platform::Callback<> again{this, [this, times] { pulse(times - 1); }};
    tintTo(reddest, ease::cubicIn, {this, [this, again] { tintTo(0, ease::cubicOut, again); }});
}

void OutOfBubblesOffer::tintTo(double power, platform::Ease curve, const platform::Callback<>& then) {
    constexpr double seconds = 0.2;
    constexpr platform::Rgb red = 0xFF0000;
    const auto show = [this] {
        panel_->child("panel").setFilter(
            make<platform::ColorMatrixFilter>(platform::ColorMatrix::tint(red, tintPower_)));
    };
    // This tween belongs to the offer and not to the panel, so pulse and slide can be stopped
    // apart from each other.
    Tween::to(this, seconds, {Goal(tintPower_, power)}, curve)->onUpdate({this, show})->onComplete(then);
}

/// It sells nothing on its way out: the level may be won already.
void OutOfBubblesOffer::close() {
    constexpr double seconds = 1;
    // onAmmo calls this at every shot while there are plenty, so a closed panel must not start its
    // slide again.
    if (!std::exchange(open_, false)) return;
    panel_->setTouchable(false);
    Tween::killAllOf(panel_.get());
    const platform::Callback<> gone{this, [this] { panel_->setVisible(false); }};
    Tween::to(panel_.get(), seconds, {{"x", hiddenX_}}, ease::cubicIn)->onComplete(gone);
}

// ---- Buying ----

void OutOfBubblesOffer::buy() {
    if (!open_ || proxy<GameRoomProxy>().ballsInCannon().current() == 0) return;
    // Too few coins lead to the bank, and the panel stays open and touchable for another try.
    if (proxy<PlayerProxy>().coins() < item_->cost) return screens::openBank();
    // A second tap before the answer would send a second order.
    panel_->setTouchable(false);
    const auto bought = tarvex::Progress::get({this, &OutOfBubblesOffer::onBought});
    send(GameNotifications::BUY_OUT_BUBBLES, make<OutBubblesVO>(item_, bought));
}

void OutOfBubblesOffer::onBought() {
    sold_ = true;
    close();
}

}  // namespace game
