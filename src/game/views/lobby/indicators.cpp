/*
 * Writes coins and lives into the top bar and makes their pictures leap when a number grows. Both
 * hold their numbers back while prizes are being drawn or are on their way, and `Prizes::COUNTED`
 * brings the refresh that catches up. Lives choose hearts or balloons anew by the mode at each
 * refresh.
 */
#include "game/views/lobby/indicators.h"

#include <algorithm>
#include <utility>

#include "game/dataBase/balloons/balloons.h"
#include "game/dataBase/hearts/hearts.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/game_notifications.h"
#include "game/remarketing/remarketing.h"
#include "game/screens.h"
#include "game/views/mediators.h"
#include "game/views/prizes.h"
#include "game/views/widgets/living.h"
#include "game/views/widgets/texts.h"
#include "tarvex/framework/render/views/text.h"

namespace game {

using platform::DisplayObject;

namespace {

// The first number only sets the mark: none to 5 is quiet, 5 to 8 leaps, 8 to 3 is quiet, and 3 to
// 4 leaps again.
void cheerIfMore(DisplayObject& picture, std::optional<int>& shown, int now) {
    const std::optional<int> before = std::exchange(shown, now);
    if (before && now > *before) leapForJoy(picture);
}

}  // namespace

CoinsIndicator::CoinsIndicator(LobbyGUI& gui) : LobbyPiece(gui) {
    for (const char* name : {"moneyCmp", "btnAddMoney"}) onTap(name, {this, [] { screens::openBank(); }});
    part<DisplayObject>("txtMoney").setTouchable(false);
    for (const auto name : {GameNotifications::DATA_TRANSFER, Prizes::COUNTED})
        listen(name, {this, &CoinsIndicator::refresh});
}

void CoinsIndicator::refresh() {
    if (Prizes::beingDrawn().on()) return;
    // He may spend what is still on its way.
    const int coins = std::max(0, proxy<PlayerProxy>().coins() - Prizes::awaited<CoinsProduct>());
    // With 500 coins of which 100 are awaited it shows 400; with 60 left and 100 awaited it shows
    // 0, not -40.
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
    // Hearts and balloons are different counts, so going from 3 of one to 5 of the other must not
    // leap. It also lets the next refresh through.
    shown_.reset();
    for (const auto name : {GameNotifications::HEART_TICK, GameNotifications::BALLOONS_TICK,
                            GameNotifications::DATA_TRANSFER, Prizes::COUNTED})
        listen(name, {this, &LivesIndicator::refresh});
}

void LivesIndicator::refresh() {
    const int awaited =
        Prizes::awaited<InfinityLifeProduct, FullLifeProduct, InfinityBalloonsProduct, FullBalloonsProduct>();
    // Without a number on show there is nothing to hold back, so the first refresh after a mode
    // change writes in any case.
    if (shown_ && (awaited > 0 || Prizes::beingDrawn().on())) return;
    const bool moon = isOver(LobbyMode::moon);
    const LivesProxy& lives = moon ? static_cast<LivesProxy&>(proxy<BalloonsProxy>()) : proxy<HeartsProxy>();
    const bool endless = lives.isUnLimit();
    setText("lifeCmp.lifes.txtLife", endless ? "∞" : std::to_string(lives.count()));
    showTime(part<tarvex::Text2D>("txtTime"),
             lives.isFull() && !endless ? localized("common_hearts_full") : lives.dial());
    cheerIfMore(part("lifeCmp.lifes"), shown_, lives.count());
    // The flag is spent only when he cannot play, since the left side is tested first.
    if (!lives.canPlay() && std::exchange(moon ? showMoonBanner_ : showBanner_, false))
        send(GameNotifications::OPEN_REMARKETING_WINDOW, RemarketingProxy::EVENT_LIFE_END);
}

}  // namespace game
