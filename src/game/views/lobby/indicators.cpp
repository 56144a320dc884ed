#include "game/views/lobby/indicators.h"

#include <utility>

#include "game/dataBase/balloons/balloons.h"
#include "game/dataBase/hearts/hearts.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/game_notifications.h"
#include "game/remarketing/remarketing.h"
#include "game/screens.h"
#include "game/views/mediators.h"
#include "game/views/widgets/texts.h"
#include "game/views/windows/fortune/fortune_window.h"

namespace game {

using platform::DisplayObject;
using platform::Tween;

namespace {

/// The picture leaps for joy when its number has grown.
void cheerIfMore(DisplayObject& picture, std::optional<int>& shown, int now) {
    const std::optional<int> before = std::exchange(shown, now);
    if (!before || now <= *before) return;
    Tween::killAllOf(&picture);
    picture.setScale(1.35);
    Tween::to(&picture, 0.5, {{"scale", 1}}, platform::ease::backOut);
}

}  // namespace

CoinsIndicator::CoinsIndicator(LobbyGUI& gui) : LobbyPiece(gui) {
    for (const char* name : {"moneyCmp", "btnAddMoney"}) onTap(name, {this, [] { screens::openBank(); }});
    part<DisplayObject>("txtMoney").setTouchable(false);
    listen(GameNotifications::DATA_TRANSFER, {this, &CoinsIndicator::refresh});
}

void CoinsIndicator::refresh() {
    const int coins = FortuneMediator::coinsWithoutPrize().value_or(proxy<PlayerProxy>().coins());
    setText("txtMoney", groupedNumber(coins));
    cheerIfMore(part("moneyCmp.purse"), shown_, coins);
}

LivesIndicator::LivesIndicator(LobbyGUI& gui) : LobbyPiece(gui) {
    for (const char* name : {"lifeCmp", "btnAddLife"})
        onTap(name, {this, [this] { screens::openLivesWindow(isOver(LobbyMode::moon)); }});
    part<DisplayObject>("txtTime").setTouchable(false);
}

void LivesIndicator::enter() {
    const bool moon = isOver(LobbyMode::moon);
    show("lifeCmp.lifes.heart", !moon);
    show("lifeCmp.lifes.balloon", moon);
    shown_.reset();
    for (const auto name :
         {GameNotifications::HEART_TICK, GameNotifications::BALLOONS_TICK, GameNotifications::DATA_TRANSFER})
        listen(name, {this, &LivesIndicator::refresh});
}

void LivesIndicator::refresh() {
    if (FortuneMediator::coinsWithoutPrize()) return;
    const bool moon = isOver(LobbyMode::moon);
    const LivesProxy& lives = moon ? static_cast<LivesProxy&>(proxy<BalloonsProxy>()) : proxy<HeartsProxy>();
    const bool endless = lives.isUnLimit();
    setText("lifeCmp.lifes.txtLife", endless ? "∞" : std::to_string(lives.count()));
    setText("txtTime", lives.isFull() && !endless ? localized("common_hearts_full") : lives.dial());
    cheerIfMore(part("lifeCmp.lifes"), shown_, lives.count());
    if (!lives.canPlay() && std::exchange(moon ? showMoonBanner_ : showBanner_, false))
        send(GameNotifications::OPEN_REMARKETING_WINDOW, RemarketingProxy::EVENT_LIFE_END);
}

}  // namespace game
