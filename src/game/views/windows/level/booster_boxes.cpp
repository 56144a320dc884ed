/*
 * Runs the booster boxes from which the player picks what to take into a level. `fill()` pairs up
 * to three boosters with the layout's boxes, and `opened()` then unveils the new ones. The boxes
 * keep no choice of their own: they read and write the window's `chosen_`, which `startLevel()`
 * sends along with its notification. DATA_UPDATED makes the boxes read their boosters again.
 */
#include "game/views/windows/level/booster_boxes.h"

#include <algorithm>

#include "game/dataBase/common/user_control.h"
#include "game/dataBase/gameplay/level_vo.h"
#include "game/dataBase/progress/world.h"
#include "game/game_notifications.h"
#include "game/sounds/sounds.h"
#include "game/views/widgets/reward_row.h"
#include "game/views/widgets/tooltip.h"
#include "game/views/windows/boosters/buy_booster_windows.h"
#include "game/views/world/gestures.h"
#include "platform/app/timers.h"
#include "platform/core/clock.h"
#include "platform/scene/renderer.h"
#include "platform/tween/tween.h"

namespace game {

using platform::Event;
using platform::Ref;
using platform::TouchPhase;
using tarvex::Composition2D;

namespace {

/// The level whose win opens it; 0 when the game does not have that.
int openerOf(const BoosterItem& booster) {
    const LevelData* const level = proxy<ProgressProxy>().getLevelByAlias(booster.unlockLevel());
    return level ? level->order() : 0;
}

/// The player has it, or will soon: until then three locks would only stand in his way.
bool isNear(const BoosterItem& booster) {
    // With level 10 reached, a booster opened by level 12 is near (12 - 10 = 2) and one opened by
    // level 13 is not. An opener of 0 gives no positive distance, so it counts as near.
    constexpr int levelsAhead = 2;
    return !booster.locked() || openerOf(booster) - reachedLevelOrder() <= levelsAhead;
}

}  // namespace

/// One box: shut while its booster is locked or not yet presented; else with its stock, a tick or a plus.
/// Touched, it tells what the booster does, or when it comes.
class BoosterBoardCmp final : public tarvex::ComponentBase {
public:
    BoosterBoardCmp(BoosterWindow& window, Ref<BoosterItem> booster, double pointerOffset)
        : item(std::move(booster)),
          window_(&window),
          tooltip_(platform::make<Tooltip>(&window.part("tips"))) {
        tooltip_->setSide(Tooltip::BOTTOM);
        tooltip_->offset = pointerOffset;
    }

    void update() {
        // A box that is still playing its opening is left alone; `rest` calls this again once it
        // has ended.
        if (box().playing()) return;
        const bool open = !item->locked() && !item->present();
        box().goTo(open ? box().totalFrames() - 1 : 0);
        if (!open) return;
        // Has to come before the next line. Otherwise an active booster ticked there on the first
        // update would look like a presented one that must stay, and with `keepsPresented` its box
        // would not answer.
        answers_ = answers_ || !window_->keepsPresented || !window_->isChosen(item.get());
        if (item->count() > 0 && item->active()) window_->setChosen(item.get(), true);
        showMarks();
    }

    void present() {
        if (item->locked() || !item->present()) return;
        window_->model().get<BoostersProxy>()->boosterPresented(*item);
        // A new booster without stock opens unchosen and shows the plus.
        window_->setChosen(item.get(), item->count() > 0);
        showMarks();
        playSound(Sounds::SOUND_INGAME_BOOSTERTAKE);
        // `update()` gives up while the clip plays, so the clip is stopped first. The box stays
        // open only if `present()` has turned false by now; otherwise `update()` would send it
        // back to frame 0.
        const auto rest = [this] {
            box().stop();
            update();
        };
        box().playToEnd({this, rest});
    }

    // The tooltip was made for the window's "tips", not for the box, so the component disposes of
    // it itself.
    void dispose() override {
        tooltip_->dispose();
        ComponentBase::dispose();
    }

    const Ref<BoosterItem> item;

private:
    Composition2D& box() const { return *view<Composition2D>(); }

    void init() override {
        showIcon(box().child<Composition2D>("icoBooster"), item->product());
        box().addEventListener(Event::touched, {this, &BoosterBoardCmp::onTouch});
        shine();
    }

    // With 3 in stock, a chosen booster shows the tick and no number, and one not chosen shows
    // "3". With none in stock the plus appears.
    void showMarks() const {
        const bool chosen = window_->isChosen(item.get());
        box().child("used").setVisible(chosen);
        box().child("tick").setVisible(chosen);
        box().child("count").setVisible(!chosen && item->count() > 0);
        box().child("plus").setVisible(item->count() <= 0);
        box().child<tarvex::Text2D>("count.txtCount").setText(std::to_string(item->count()));
    }

    // Starts itself again when the tween ends. The delay is drawn anew for each round, so the
    // boxes do not gleam in step.
    void shine() {
        auto& gleam = box().child<Composition2D>("blick");
        gleam.goTo(0);
        platform::Tween::to(&gleam, 0.7, {{"currentFrame", gleam.totalFrames() - 1}},
                            platform::ease::cubicInOut)
            ->delay(platform::Random::between(2, 5))
            ->onComplete({this, &BoosterBoardCmp::shine});
    }

    void onTouch(const Event& event) {
        const platform::Touch* touch = event.touch(box());
        if (touch && finger_.isSway(*touch)) return;
        const bool heard = touch && isListening();
        const bool held = heard && (touch->phase == TouchPhase::hover || touch->phase == TouchPhase::began);
        box().child<Composition2D>("plus").goTo(held ? 1 : 0);
        // Or the timer of an earlier tap would take away the tooltip that is shown now.
        platform::Timers::cancel(hiding_);
        if (heard && item->locked() && touch->phase == TouchPhase::ended) {
            constexpr double readingMs = 1500;  // after a short tap
            hiding_ = platform::Timers::after(readingMs, {this, [this] { showTooltip(false); }});
            return;
        }
        // On an open box the tooltip lasts as long as the finger or pointer rests on it; without a
        // touch on the box this hides it.
        showTooltip(held);
        const TouchPhase decisive = window_->choosesOnPress ? TouchPhase::began : TouchPhase::ended;
        // The hit test matters on release: a finger that slid off the box before lifting chooses
        // nothing.
        const bool decides =
            heard && answers_ && touch->phase == decisive && box().hitTest(touch->location(box()));
        if (decides && platform::Renderer::current()->press(*touch)) choose();
    }

    // A locked box listens for the sake of its tooltip. One that is unlocked but not yet presented
    // does neither, as `answers_` is still false.
    bool isListening() const {
        return (answers_ || item->locked()) && window_ && !window_->isClosing() &&
               (!window_->obeysUserControl || CommonProxy::userControlEnable());
    }

    void showTooltip(bool shown) const {
        constexpr double upperEdge = -50;
        if (shown) {
            // One tooltip at a time: the others go before this one is placed.
            for (const auto& other : window_->boxes_) other->tooltip_->setVisible(false);
            tooltip_->x = box().x();
            tooltip_->y = box().y() + upperEdge;
            tooltip_->setText(item->locked() ? localized("booster_tooltip_locked", {openerOf(*item)})
                                             : localized(item->description()));
            tooltip_->refresh();
        }
        tooltip_->setVisible(shown);
    }

    void choose() const {
        // Without stock a touch leads to the purchase and leaves the choice as it is.
        if (item->count() <= 0) {
            showTooltip(false);
            return openWindow<BuyBoosterStartLevelMediator>(item->alias());
        }
        playSound(Sounds::SOUND_BOOSTER_CLICKACTIVE);
        const bool wanted = !window_->isChosen(item.get());
        window_->setChosen(item.get(), wanted);
        // Or the next update would tick what was bought again.
        if (!wanted) window_->model().get<BoostersProxy>()->leaveBehind(*item);
        showMarks();
    }

    platform::Weak<BoosterWindow> window_;
    Ref<Tooltip> tooltip_;
    platform::Timers::Id hiding_ = 0;
    FingerWay finger_;
    // Whether a touch may choose or buy. `update()` sets it once the box is open, and nothing
    // takes it back.
    bool answers_ = false;
};

void BoosterWindow::fill() {
    constexpr double pointerOffsets[]{0.3, 0.5, 0.7};
    const BoosterItems boosters =
        model().get<BoostersProxy>()->generateItemsList(&BoosterItem::isChosenBeforeLevel);
    // An empty list has nothing near, so the cheers replace the boxes then, too.
    const bool anyNear = std::ranges::any_of(boosters, [](const auto& booster) { return isNear(*booster); });
    setVisible("txtChoose", anyNear);
    setVisible("cheers", !anyNear);
    for (std::size_t i = 0; i < std::size(pointerOffsets); ++i) {
        Composition2D& box = part("box" + std::to_string(i + 1));
        box.setVisible(anyNear && i < boosters.size());
        // Boxes hidden because nothing is near get their component as well; boosters beyond the
        // third get none.
        if (i < boosters.size())
            boxes_.emplace_back(&box.addComponent<BoosterBoardCmp>(*this, boosters[i], pointerOffsets[i]));
    }
    // New boosters are still shut after this first update; `opened()` unveils them when the window
    // can be seen.
    updateBoosters();
    addNotificationListener(GameNotifications::DATA_UPDATED, {this, &BoosterWindow::updateBoosters});
}

void BoosterWindow::opened() {
    for (const auto& box : boxes_) box->present();
}

void BoosterWindow::updateBoosters() {
    for (const auto& box : boxes_) box->update();
}

bool BoosterWindow::isChosen(const BoosterItem* booster) const {
    return std::ranges::find(chosen_, booster, &Ref<BoosterItem>::get) != chosen_.end();
}

// Choosing twice keeps the first place and adds no duplicate. A booster dropped and chosen again
// moves to the end: A, B, then A off and on gives B, A.
void BoosterWindow::setChosen(BoosterItem* booster, bool chosen) {
    if (!chosen) std::erase(chosen_, booster);
    if (chosen && !isChosen(booster)) chosen_.emplace_back(booster);
}

void BoosterWindow::startLevel() {
    send(GameNotifications::START_LEVEL, platform::make<StartLevelVO>(chosen_));
}

}  // namespace game
