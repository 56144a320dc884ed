/*
 * Scrolls lists by knob, wheel and finger. Each of these sets one shared aim, `target_`, with its
 * share of the way in `offset_`; an update in every frame then lets list and knob glide there.
 * Swipes and direct jumps move the list at once instead. The list's y runs from 0 at the top down
 * to minus the length of the hidden lines. Rows far outside the window are hidden after each move.
 * A simpler scroll at the end ties a container straight to its knob, without gliding.
 */
#include "game/views/widgets/scroll_bar.h"

#include <algorithm>
#include <cmath>

#include "game/views/mediators.h"
#include "game/views/stage.h"
#include "tarvex/framework/common/root_stage_mediator.h"

namespace game {

using platform::Event;
using platform::Ref;
using platform::TouchPhase;

namespace {

/// Of the way that is left, in each frame.
constexpr double glide = 1.0 / 6;
/// A list that is let go runs on as far as it would in so many frames.
constexpr double flingFrames = 10;
/// A finger that has moved this far means the list, not the button under it.
constexpr double swipeDistance = 12;

/// It arrives, so that a list at rest is not drawn again.
double approach(double from, double to) {
    // From 0 to 60 the first step is 10, the next about 8.3. Within half a point it gives `to`
    // itself, so `update` can compare with == and stop.
    return std::abs(to - from) < 0.5 ? to : from + (to - from) * glide;
}

// The finger may touch a text or picture inside a button, so the search climbs through the parents
// to the nearest one.
tarvex::ButtonComponent* buttonUnder(const platform::Touch& touch) {
    for (platform::DisplayObject* view = touch.target.get(); view; view = view->parent()) {
        const auto* owner = dynamic_cast<tarvex::IExtendable*>(view);
        if (auto* button = owner ? owner->getComponent<tarvex::ButtonComponent>() : nullptr) return button;
    }
    return nullptr;
}

}  // namespace

ScrollBar::ScrollBar(Ref<tarvex::Composition2D> sliderPanel, Ref<tarvex::Composition2D> list,
                     Ref<PanelListMetrics> metrics, int minLines, bool useTouch)
    : panel_(std::move(sliderPanel)),
      list_(std::move(list)),
      metrics_(std::move(metrics)),
      minLines_(minLines) {
    if (useTouch) swipeOn(*list_);
    knob_ = panel_ ? panel_->getExemplarByName("button") : nullptr;
    if (knob_) {
        zone_ = panel_->child("scroll_line").getBounds(panel_.get());
        // The knob's place in the layout marks its top end, and the same margin is given at the
        // bottom. A line at 20, 200 high, with the knob at 15 gives a margin of 5 and a zone from
        // 15 to 225.
        const double margin = zone_.y - knob_->y();
        zone_.y -= margin;
        zone_.height += 2 * margin;
        panel_->addEventListener(Event::touched, {this, &ScrollBar::onPanelTouch});
    }
    everyFrame({this, &ScrollBar::update});
    if (auto* root = mediator<tarvex::RootStageMediator>())
        root->stage().wheel.add({this, &ScrollBar::onWheel});
    // Comes last, as it needs the zone and the metrics.
    resetList();
}

void ScrollBar::swipeOn(platform::DisplayObject& area) {
    area.addEventListener(Event::touched, {this, &ScrollBar::onListTouch});
}

void ScrollBar::placeKnob() {
    if (knob_) knob_->setY(offset_ * zone_.height + zone_.y);
}

void ScrollBar::resetList(double offset) { goToLine(static_cast<int>(std::lround(offset * hiddenLines()))); }

void ScrollBar::goToLine(int line) { jumpTo(-line * metrics_->offsets.y); }

void ScrollBar::jumpTo(double y) {
    if (panel_) panel_->setVisible(hiddenLines() > 0);
    // The aim is clamped first and then taken as the list's place, so a jump cannot pass either
    // end; visibility follows from the new y.
    aimAt(y);
    list_->setY(target_);
    placeKnob();
    refreshVisibility();
}

void ScrollBar::aimAt(double y) {
    // With 4 hidden lines of 96 the length is 384: -96 gives an offset of 0.25, and -500 is held
    // at -384. If nothing is hidden both become 0, without a division.
    const double length = std::max(hiddenLines(), 0) * metrics_->offsets.y;
    target_ = std::clamp(y, -length, 0.0);
    offset_ = length > 0 ? -target_ / length : 0;
}

void ScrollBar::update() {
    // Ahead of the early return, because the knob may still be gliding when the list has arrived.
    // While it is dragged the finger alone moves it.
    if (knob_ && !dragging_) knob_->setY(approach(knob_->y(), offset_ * zone_.height + zone_.y));
    speed_ /= 2;  // a finger that rests before it is lifted throws nothing
    if (list_->y() == target_) return;
    list_->setY(approach(list_->y(), target_));
    refreshVisibility();
}

void ScrollBar::onPanelTouch(const Event& event) {
    const platform::Touch* touch = event.touch(*panel_);
    dragging_ = touch && touch->phase != TouchPhase::hover && touch->phase != TouchPhase::ended;
    if (!dragging_ || zone_.height <= 0) return;
    knob_->setY(std::clamp(touch->location(*panel_).y, zone_.y, zone_.y + zone_.height));
    // The knob follows the finger smoothly, but the list aims at whole lines. On release the knob
    // glides to the line's exact place.
    const double line = std::round((knob_->y() - zone_.y) / zone_.height * hiddenLines());
    aimAt(-line * metrics_->offsets.y);
}

void ScrollBar::onListTouch(const Event& event) {
    auto& area = static_cast<platform::DisplayObject&>(*event.currentTarget());
    const platform::Touch* touch = event.touch(area);
    // Several areas can share this listener, so an area that loses its touch clears the mark only
    // if it was its own.
    if (touch || pointedAt_.get() == &area) pointedAt_ = touch ? &area : nullptr;
    if (!touch || !list_->parent() || hiddenLines() <= 0) return;

    if (touch->phase == TouchPhase::began) {
        swiped_ = speed_ = 0;
        // Aiming at where the list is now stops a glide under the finger.
        aimAt(list_->y());
    } else if (touch->phase == TouchPhase::moved) {
        // Measured in the parent, which does not move along with the list.
        speed_ = touch->movement(*list_->parent()).y;
        swiped_ += std::abs(speed_);
        jumpTo(list_->y() + speed_);
        // The button is found once and kept, so the same one is enabled again at the end, wherever
        // the finger is by then.
        if (swiped_ > swipeDistance && !spared_) spared_ = buttonUnder(*touch);
        if (spared_) spared_->setDisable(true);
    } else if (touch->phase == TouchPhase::ended) {
        // The 2 makes up for one halving in `update`. A last movement of 12, halved once, throws
        // the list 2 * 6 * 10 = 120 on; after three frames of rest only 30.
        if (swiped_ > swipeDistance) aimAt(target_ + 2 * speed_ * flingFrames);
        if (const auto button = std::exchange(spared_, {})) button->setDisable(false);
    }
}

void ScrollBar::onWheel(double notches) {
    // Counted from the aim and not from the present place, so quick notches add up, one line each.
    if (pointedAt_) aimAt(target_ + notches * metrics_->offsets.y);
}

void ScrollBar::refreshVisibility() {
    const double pitch = metrics_->offsets.y;
    for (const auto& row : list_->children()) {
        const double y = row->y() + list_->y() - metrics_->first.y;
        // One line more than the window is kept on either side, so that rows are there before they
        // glide in. With 5 lines of 96, rows strictly between -96 and 576 show.
        row->setVisible(y > -pitch && y < (minLines_ + 1) * pitch);
    }
}

void ScrollBar::dispose() {
    Object::dispose();
    stopEveryFrame({this, &ScrollBar::update});
}

BaseScroll::BaseScroll(Ref<platform::Container> container, Ref<platform::DisplayObject> scrollLine,
                       Ref<platform::DisplayObject> scroller, int heightContainer)
    : container_(std::move(container)),
      track_(std::move(scrollLine)),
      knob_(std::move(scroller)),
      visibleHeight_(heightContainer) {
    knob_->setY(0);
    knob_->setUseHandCursor(true);
    knob_->addEventListener(Event::touched, {this, &BaseScroll::onTouch});
}

void BaseScroll::onTouch(const Event& event) {
    const platform::Touch* touch = event.touch(*knob_, TouchPhase::moved);
    if (!touch) return;
    const double track = track_->height();
    knob_->setY(std::clamp(knob_->y() + touch->movement(*knob_).y, 0.0, track));
    const double height = container_->height();
    // Content shorter than the window gives 0 here and so stays where it is.
    const double lowest = std::min(0.0, visibleHeight_ - height);
    // With a height of 1000, a track of 350 and a knob of 50, each point of the knob moves the
    // content 2.5. In a window of 400 it stops at -600.
    container_->setY(std::max(-height / (track + knob_->height()) * knob_->y(), lowest));
}

void BaseScroll::goTop() {
    knob_->setY(0);
    container_->setY(0);
}

}  // namespace game
