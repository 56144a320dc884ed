/*
 * Keeps one booster's button in step with its item and turns taps into notifications for the
 * level. updateInfo() derives the whole look from the item, the room's armed and free boosters,
 * and the panel's own flags, so it has to run after a change to any of them. A tap goes through
 * onTap() to the shop, to use(), or to unveil(), which calls use() itself once its clip has ended.
 */
#include "game/views/gui/booster_panel.h"

#include "game/mechanics/balls/ball_ids.h"
#include "game/mechanics/game_room.h"
#include "game/sounds/sounds.h"
#include "game/views/mediators.h"
#include "game/views/widgets/clips.h"
#include "game/views/widgets/living.h"
#include "game/views/widgets/picture.h"
#include "game/views/widgets/reward_row.h"
#include "game/views/widgets/texts.h"
#include "game/views/widgets/tooltip.h"
#include "game/views/windows/boosters/buy_booster_windows.h"
#include "platform/app/timers.h"
#include "tarvex/framework/render/views/text.h"
#include "tarvex/utils/components/button_component.h"

namespace game {

using platform::make;
using platform::TouchPhase;
using tarvex::Composition2D;
using Names = InGameNotifications;

namespace {

const GameRoomMediator& room() { return *mediator<GameRoomMediator>(); }

std::string_view armedBooster() { return room().proxy().activeBulletBooster(); }

/// The ball that a shot booster puts into the sling.
std::optional<int> ballOf(const BoosterItem& booster) {
    if (booster.alias() == BoosterAlias::FROG) return BubbleType::FROG;
    if (booster.alias() == BoosterAlias::TURTLE) return BubbleType::TURTLE;
    return {};
}

}  // namespace

BoosterPanel::BoosterPanel(Composition2D& board, platform::Ref<BoosterItem> item, platform::Container& hints)
    : board_(&board), item_(std::move(item)), tooltip_(make<Tooltip>(&hints)), count_(item_->count()) {
    const platform::Rect frame = board.child("panel_frame_bubble").getBounds(board.parent());
    tooltip_->x = frame.x + frame.width / 2;
    tooltip_->y = frame.top();
    tooltip_->setSide(Tooltip::BOTTOM);

    makeButton(board, {this, &BoosterPanel::onTap}).frameControl = false;  // its frames are the unveiling
    board.addEventListener(platform::Event::touched, {this, &BoosterPanel::onTouch});
    updateInfo();
}

BoosterPanel::~BoosterPanel() = default;

void BoosterPanel::dispose() {
    tooltip_->dispose();
    Object::dispose();
}

bool BoosterPanel::isArmed() const { return armedBooster() == item_->alias(); }
bool BoosterPanel::isFree() const { return room().unlimBoosterName() == item_->alias(); }

// ---- What it shows ----

void BoosterPanel::updateInfo() {
    // The lock is tested first, so hasIcon_ stays false until the booster is unlocked; after that
    // the icon is requested once.
    if (!item_->locked() && !std::exchange(hasIcon_, true))
        showIcon(board_->child<Composition2D>("icoBooster"), item_->product());
    const bool open = !item_->locked() && !item_->present() && !unveiling_;
    if (open) board_->goTo(board_->totalFrames() - 1);

    const bool inUse = spent_ || isArmed();
    const bool inStock = isFree() || item_->count() > 0;
    // At most one of the three marks is seen, and none while the board is shut. With no stock, no
    // free use and nothing armed, it is the plus.
    board_->child("used").setVisible(open && inUse);
    board_->child("count").setVisible(open && !inUse && inStock);
    board_->child("plus").setVisible(open && !inUse && !inStock);
    board_->child<tarvex::Text2D>("count.txtCount").setText(isFree() ? "∞" : std::to_string(item_->count()));
    board_->setTouchable(enabled_ && !item_->locked() && !unveiling_);

    constexpr double shopClosesMs = 200;
    // The exchange stands left of the && so that count_ is brought up to date even while the board
    // is shut. If 0 was shown and 3 are there now, 3 > 0 and the icon leaps 200 ms later; a
    // falling count does nothing.
    if (item_->count() > std::exchange(count_, item_->count()) && open)
        platform::Timers::after(shopClosesMs, {this, &BoosterPanel::welcomeMore});
}

void BoosterPanel::welcomeMore() {
    if (auto* icon = board_->getExemplarByName("icoBooster.iconHolder")) leapForJoy(*icon);
}

void BoosterPanel::setEnabled(bool enabled) {
    enabled_ = enabled;
    updateInfo();
}

void BoosterPanel::onTouch(const platform::Event& event) {
    const platform::Touch* const touch = event.touch(*board_);
    // A finger that merely sways leaves the tooltip as it is; any other change of phase, or a lost
    // touch, hides it.
    if (touch && finger_.isSway(*touch)) return;
    const bool held = touch && touch->phase == TouchPhase::began;
    if (held) tooltip_->setText(localized(item_->description()));
    tooltip_->setVisible(held);
}

// ---- Unveiling ----

bool BoosterPanel::unveilIfNew() {
    // A booster without a ball, such as the swap booster, is due as soon as it is unlocked and
    // still to be presented.
    const bool due = !item_->locked() && item_->present() && (!ballOf(*item_) || room().unlimBoosterFlag());
    due ? unveil() : updateInfo();
    return due;
}

void BoosterPanel::unveil() {
    unveiling_ = enabled_ = true;  // a tutorial may still hold the other buttons
    proxy<BoostersProxy>().boosterPresented(*item_);
    updateInfo();
    replay(*board_, {this, &BoosterPanel::onUnveiled});
}

void BoosterPanel::onUnveiled() {
    // Cleared before anything else, because updateInfo() keeps the board untouchable while it is
    // set.
    unveiling_ = false;
    enabled_ ? use() : updateInfo();  // the level may have ended meanwhile
    send(Names::BOOSTER_SHOW_COMPLETE);
}

// ---- Using ----

void BoosterPanel::onTap() {
    if (spent_) return;
    // An armed booster passes even at zero, so that a tap can still take it back.
    if (item_->count() == 0 && !isFree() && !isArmed())
        return openWindow<BuyBoosterInGameMediator>(item_->alias());
    playSound(Sounds::SOUND_INGAME_BOOSTERTAKE);
    item_->present() ? unveil() : use();
}

void BoosterPanel::use() {
    if (const auto ball = ballOf(*item_)) {
        // Read before REMOVE_BUBBLE is sent, since that may change which booster is armed. Tapping
        // the armed one just removes its ball; tapping another removes the old ball first and then
        // adds the new one.
        const bool takenBack = isArmed();
        if (!armedBooster().empty()) send(Names::REMOVE_BUBBLE);
        if (!takenBack) send(Names::ADD_BUBBLE, make<AddBubbleVO>(*ball, "undefined"));
    } else if (item_->alias() == BoosterAlias::PANDA) {
        startSwap();
    }
    // InGameGUI answers this with updateInfo() on its panels, which also takes the mark off a
    // booster that was armed before.
    send(Names::ACTIVATED_BULLET_BOOSTER);
}

void BoosterPanel::startSwap() {
    spent_ = true;
    playSound(Sounds::SOUND_BOOSTER_ACTIVEPANDA);
    makeGrey(board_->child("icoBooster"));
    send(Names::USE_PANDA_BOOSTER);
    send(Names::PANDA_BOOSTER_USED);
}

}  // namespace game
