#include "game/views/world/gestures.h"

#include <cstdlib>
#include <utility>

#include "game/dataBase/common/user_control.h"
#include "game/sounds/sounds.h"
#include "game/views/stage.h"
#include "game/views/widgets/tooltip.h"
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

}  // namespace

platform::Point FingerWay::follow(const Touch& touch) {
    if (touch.phase == TouchPhase::began) start_ = touch.position;
    return touch.position - start_;
}

bool FingerWay::isDrag(const Touch& touch) {
    const platform::Point way = follow(touch);
    return touch.phase != TouchPhase::hover && (std::abs(static_cast<int>(way.x)) > longestTapWay ||
                                                std::abs(static_cast<int>(way.y)) > longestTapWay);
}

void TapComponent::init() {
    if (!givesWay_) givesWay_ = view();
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
    if (const auto former = sizing_.lock()) former->kill();
    sizing_ =
        platform::Tween::to(givesWay_.get(), down ? 0.05 : 0.2, {{"scaleX", scale.x}, {"scaleY", scale.y}},
                            down ? platform::ease::standard : platform::ease::backOut);
}

HintComponent::HintComponent() = default;
HintComponent::~HintComponent() = default;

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
    Timers::cancel(hiding_);
    const platform::Rect onStage = view()->getBounds(nullptr), box = view()->bounds();
    const bool nearRightEdge = onStage.x + onStage.width / 2 > stageMiddle.x;
    tooltip_->setSide(nearRightEdge ? Tooltip::RIGHT : Tooltip::LEFT);
    tooltip_->x = box.right() - box.width / (nearRightEdge ? 1.3 : 3);
    tooltip_->y = box.y + box.height / 4;  // clear of the count of stars at its foot
    tooltip_->setVisible(true);
    playSound(Sounds::SOUND_MAP_BUTTON_HOVER);
}

void HintComponent::hide() { tooltip_->setVisible(false); }

void HintComponent::dispose() {
    if (const auto tooltip = std::exchange(tooltip_, nullptr)) tooltip->dispose();
    ComponentBase::dispose();
}

}  // namespace game
