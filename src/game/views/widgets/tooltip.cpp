/*
 * Loads a bubble layout, aims one of its four pointers at a spot of a container and fades the
 * bubble in and out. Text, side and visibility may be set before the layout is there, so they are
 * kept in fields and `onReady` applies them. `refresh` picks the pointer and places the bubble,
 * while `startFade` runs `fade` frame by frame until the alpha matches `visible_`.
 */
#include "game/views/widgets/tooltip.h"

#include <algorithm>
#include <numbers>

#include "game/lookup.h"
#include "game/views/stage.h"
#include "game/views/widgets/picture.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/render/views/definitions.h"
#include "tarvex/framework/render/views/text.h"
#include "tarvex/utils/string_utility.h"

namespace game {

using tarvex::Composition2D;

namespace {

constexpr double fadeStep = 0.1;

bool isAcross(std::string_view side) { return side == Tooltip::TOP || side == Tooltip::BOTTOM; }

}  // namespace

Tooltip::Tooltip(platform::Container* container)
    : x(stageMiddle.x),
      y(stageMiddle.y),
      container_(container),
      pointers_{{{TOP, {}}, {RIGHT, {}}, {BOTTOM, {}}, {LEFT, {}}}} {
    tarvex::Render::getView("compositions/ui/tooltip/tooltip.json", {this, &Tooltip::onReady});
}

void Tooltip::onReady(const tarvex::Result& result) {
    bubble_ = viewFrom<Composition2D>(result);
    if (!bubble_) return;
    auto& text = bubble_->child<tarvex::Text2D>("txt");
    platform::TextFormat format = text.format();
    format.verticalAlign = platform::VerticalAlign::top;
    text.setFormat(format);
    text.setAutoScale(true);
    showText();
    // The "_min" view becomes the pointer itself; "_max" merely marks the far end of its travel
    // and stays hidden. With ends at 20 and 120 the length is 100, and an offset of 0.25 puts the
    // pointer at 45.
    for (Pointer& pointer : pointers_) {
        const std::string name(pointer.side);
        pointer.view = &bubble_->child(name + "_pointer_min");
        platform::DisplayObject& end = bubble_->child(name + "_pointer_max");
        const auto along = [&](const platform::DisplayObject& view) {
            return isAcross(pointer.side) ? view.x() : view.y();
        };
        pointer.min = along(*pointer.view);
        pointer.length = along(end) - pointer.min;
        pointer.view->setVisible(false);
        end.setVisible(false);
    }
    bubble_->setAlpha(0);
    bubble_->setScale(0);
    refresh();
    startFade();
}

// The search finds one of the four, since `side_` starts as RIGHT and `setSide` throws on other
// words before storing them.
const Tooltip::Pointer& Tooltip::active() const { return *findBy(pointers_, &Pointer::side, side_); }

platform::Point Tooltip::Pointer::at(double offset) const {
    const double place = min + length * std::clamp(offset, 0.0, 1.0);
    return isAcross(side) ? platform::Point{place, view->y()} : platform::Point{view->x(), place};
}

void Tooltip::refresh() {
    if (!visible_ || !bubble_) return;
    for (const Pointer& pointer : pointers_) pointer.view->setVisible(pointer.side == side_);
    const Pointer& pointer = active();
    pointer.view->setPosition(pointer.at(offset));
    // With the pivot on the pointer, the pointer lands on x, y and the bubble grows and shrinks
    // around that spot.
    bubble_->setPivot(pointer.view->position());
    bubble_->setPosition({x, y});
    if (bubble_->parent()) {
        bubble_->parent()->setChildIndex(bubble_, bubble_->parent()->numChildren() - 1);
    } else {
        addBubble();
    }
}

/// A layout knows its children by name, so each bubble in it needs one of its own.
void Tooltip::addBubble() {
    if (auto* composition = dynamic_cast<Composition2D*>(container_.get())) {
        const auto nameOf = [](int number) { return "tooltip_" + std::to_string(number); };
        int number = 1;
        // If "tooltip_1" belongs to another child, this bubble tries "tooltip_2"; a name it
        // already holds counts as free.
        for (auto* taken = composition->getExemplarByName(nameOf(number)); taken && taken != bubble_.get();
             taken = composition->getExemplarByName(nameOf(number))) {
            ++number;
        }
        bubble_->setName(nameOf(number));
    }
    if (container_) container_->addChild(bubble_);
}

void Tooltip::setSide(std::string_view side) {
    if (!findBy(pointers_, &Pointer::side, side)) {
        throw platform::ThrowError(
            tarvex::StringUtility::format("Указываемая сторона тултипа не может быть \"{0}\". Допустимые "
                                          "значения: Tooltip.TOP, Tooltip.RIGHT, "
                                          "Tooltip.BOTTOM, Tooltip.LEFT.",
                                          side));
    }
    side_ = side;
}

void Tooltip::setText(std::string text) {
    text_ = std::move(text);
    if (bubble_) showText();
}

/// A single line would hang at the top of the bubble, so the field moves until its letters are in the middle.
void Tooltip::showText() {
    auto& text = bubble_->child<tarvex::Text2D>("txt");
    text.setText(text_);
    const platform::Rect ink = text.textBounds();
    // Letters that start at 4 and are 20 high have their middle at 14; in a box 60 high the pivot
    // becomes -16, which moves the field down by 16.
    text.setPivotY(ink.y + ink.height / 2 - text.boxSize().y / 2);
}

void Tooltip::setVisible(bool visible) {
    visible_ = visible;
    refresh();
    startFade();
}

void Tooltip::startFade() {
    if (bubble_ && bubble_->alpha() != (visible_ ? 1 : 0)) everyFrame({this, &Tooltip::fade});
}

void Tooltip::fade() {
    // The clamp makes the alpha land exactly on 0 or 1, which the test for stopping needs, as
    // repeated steps of 0.1 need not add up to 1. At alpha 0.5 the scale is about 0.71.
    const double alpha = std::clamp(bubble_->alpha() + (visible_ ? fadeStep : -fadeStep), 0.0, 1.0);
    bubble_->setScale(std::sin(std::numbers::pi / 2 * alpha));
    bubble_->setAlpha(alpha);
    bubble_->setVisible(alpha > 0);
    if (alpha == 0 || alpha == 1) stopEveryFrame({this, &Tooltip::fade});
}

platform::Rect Tooltip::size() const {
    return bubble_ ? bubble_->getBounds(bubble_.get()) : platform::Rect();
}

platform::Rect Tooltip::area() const {
    if (!bubble_) return {};
    const platform::Rect frame = bubble_->child("bubble").bounds();
    const platform::Point pointer = active().at(offset);
    // Reckoned at full scale, however far the fade has come: with x at 300, a frame that starts at
    // 12 and the pointer at 2, the left edge is 310.
    return {x + frame.x - pointer.x, y + frame.y - pointer.y, frame.width, frame.height};
}

void Tooltip::dispose() {
    // Must come before the bubble goes, since `fade` uses it without a check.
    stopEveryFrame({this, &Tooltip::fade});
    Object::dispose();
    if (const auto bubble = std::exchange(bubble_, nullptr)) bubble->dispose();
}

}  // namespace game
