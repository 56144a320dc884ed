/*
 * Turns raw touches on a view into taps and hints, on screens that the same finger can drag. Both
 * components ask a FingerWay whether the touch has strayed. TapComponent keeps the state of the
 * gesture in size_, the size last asked for: an end counts as a tap only if the view is still
 * pressed at that moment. HintComponent tries its tooltip at the places from allHangings() and
 * leaves it where RoomForWords finds the least loss.
 */
#include "game/views/world/gestures.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <utility>

#include "game/dataBase/common/user_control.h"
#include "game/sounds/sounds.h"
#include "game/views/widgets/tooltip.h"
#include "game/views/world/sights.h"
#include "platform/scene/renderer.h"

namespace game {

using platform::Event;
using platform::Timers;
using platform::Touch;
using platform::TouchPhase;

namespace {

constexpr int longestTapWay = 10;
constexpr double overScale = 1.05;
constexpr double pressedScale = 0.92;
constexpr double readingMs = 1500;

/// At which side of a thing its hint may hang: the bubble's side with the pointer, and the point of the
/// thing, in parts of its area, at which that points.
struct Hanging {
    std::string_view pointer;
    platform::Point at;
    double offset = 0;  // of the pointer along that side
};

// Twenty places in order of preference, for hangBest() adds aPlaceFurther with each step down the
// list. The first is above the thing, with the pointer in the middle of the bubble's lower side.
std::vector<Hanging> allHangings() {
    std::vector<Hanging> all;
    for (const Hanging& side : {Hanging{Tooltip::BOTTOM, {0.5, 0}},
                                {Tooltip::LEFT, {1, 0.5}},
                                {Tooltip::RIGHT, {0, 0.5}},
                                {Tooltip::TOP, {0.5, 1}}}) {
        for (const double offset : {0.5, 0.25, 0.75, 0.0, 1.0})
            all.push_back({side.pointer, side.at, offset});
    }
    return all;
}

}  // namespace

platform::Point FingerWay::follow(const Touch& touch) {
    if (touch.phase == TouchPhase::began) start_ = touch.position;
    return touch.position - start_;
}

// The way is cut to whole numbers first, so 10.9 still passes for a tap and 11 is a drag. A hover
// has no touch-down of its own: start_ is left from an earlier touch and says nothing about it.
bool FingerWay::isDrag(const Touch& touch) {
    const platform::Point way = follow(touch);
    return touch.phase != TouchPhase::hover && (std::abs(static_cast<int>(way.x)) > longestTapWay ||
                                                std::abs(static_cast<int>(way.y)) > longestTapWay);
}

bool FingerWay::isSway(const Touch& touch) { return !isDrag(touch) && touch.phase == TouchPhase::moved; }

void TapComponent::init() {
    if (!givesWay_) givesWay_ = view();
    // The sizes are factors of this scale, so a view mirrored at -1 is pressed to -0.92 and stays
    // mirrored.
    restingScale_ = {givesWay_->scaleX(), givesWay_->scaleY()};
    view()->setTouchable(true);
    view()->setUseHandCursor(true);
    view()->addEventListener(Event::touched, {this, &TapComponent::onTouch});
}

void TapComponent::onTouch(const Event& event) {
    const Touch* touch = event.touch(*view());
    if (!touch || !CommonProxy::userControlEnable()) return show(1);
    if (finger_.isDrag(*touch)) return show(1);
    if (touch->phase == TouchPhase::hover) return show(overScale);
    if (touch->phase == TouchPhase::began) return show(pressedScale);
    // A finger that strayed has set size_ back to 1, and coming back does not press again, so its
    // end is no tap.
    if (touch->phase != TouchPhase::ended || size_ != pressedScale) return;
    show(1);
    if (!platform::Renderer::current()->press(*touch)) return;
    playSound(Sounds::SOUND_MAP_CLICK_BUTTON);
    action_();
}

void TapComponent::show(double size) {
    if (std::exchange(size_, size) == size) return;
    const bool down = size == pressedScale;
    const platform::Point scale = restingScale_ * size;
    // Otherwise two tweens could pull at the same scale.
    if (const auto former = sizing_.lock()) former->kill();
    sizing_ =
        platform::Tween::to(givesWay_.get(), down ? 0.05 : 0.2, {{"scaleX", scale.x}, {"scaleY", scale.y}},
                            down ? platform::ease::standard : platform::ease::backOut);
}

HintComponent::HintComponent() = default;
HintComponent::~HintComponent() = default;

// The view must already have its parent, which is handed to the tooltip. hang() also needs that
// parent to be a Composition2D: its cast throws for anything else.
void HintComponent::init() {
    tooltip_ = platform::make<Tooltip>(view()->parent());
    view()->setTouchable(true);
    view()->setUseHandCursor(true);
    view()->addEventListener(Event::touched, {this, &HintComponent::onTouch});
}

void HintComponent::setText(std::string text) { tooltip_->setText(std::move(text)); }

void HintComponent::onTouch(const Event& event) {
    const Touch* touch = event.touch(*view());
    if (!touch) return;
    if (touch->phase == TouchPhase::began) show();
    if (finger_.isDrag(*touch)) hide();
    if (touch->phase == TouchPhase::ended) hiding_ = Timers::after(readingMs, {this, &HintComponent::hide});
}

void HintComponent::show() {
    // A hiding still due from the last touch would cut this one short.
    Timers::cancel(hiding_);
    hang();
    tooltip_->setVisible(true);
    playSound(Sounds::SOUND_MAP_BUTTON_HOVER);
}

/// Where it hides least of the thing that it explains, and of all others.
void HintComponent::hang() {
    constexpr double pointerLength = 18, aPlaceFurther = 100;
    const auto& map = dynamic_cast<tarvex::Composition2D&>(*view()->parent());
    const platform::Rect thing = areaOf(*view());
    Sights sights = landmarksOf(map);
    std::ranges::copy(markersOf(map), std::back_inserter(sights));
    std::ranges::copy(birdsOver(map), std::back_inserter(sights));
    const RoomForWords room(map, std::move(sights));

    // Each try moves the tooltip itself, since its area depends on side, offset and place;
    // hangBest() ends by hanging it at the best place once more.
    hangBest(allHangings(), aPlaceFurther, [&](const Hanging& hanging) {
        // Turns 0..1 into -1..1: {0.5, 0} gives {0, -1}, so the tooltip is put 18 above the middle
        // of the top edge.
        const platform::Point outward = hanging.at * 2 - platform::Point{1, 1};
        tooltip_->setSide(hanging.pointer);
        tooltip_->offset = hanging.offset;
        tooltip_->x = thing.x + hanging.at.x * thing.width + outward.x * pointerLength;
        tooltip_->y = thing.y + hanging.at.y * thing.height + outward.y * pointerLength;
        return room.lossAt(tooltip_->area());
    });
}

void HintComponent::hide() { tooltip_->setVisible(false); }

void HintComponent::dispose() {
    if (const auto tooltip = std::exchange(tooltip_, nullptr)) tooltip->dispose();
    ComponentBase::dispose();
}

}  // namespace game
