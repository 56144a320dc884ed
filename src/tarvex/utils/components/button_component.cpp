#include "tarvex/utils/components/button_component.h"

#include "platform/core/pace.h"

namespace tarvex {

using platform::Event;
using platform::Touch;
using platform::TouchPhase;

bool isSecondPress(platform::Point place) {
    constexpr int togetherMs = 450;  // from release to release, at the pace of a child's finger
    constexpr double fingerWidth = 50;
    static struct {
        platform::Point place;
        std::int64_t time = -togetherMs;
    } last;
    const std::int64_t since = platform::Pace::now() - last.time;
    if (since >= 0 && since < togetherMs && distance(place, last.place) < fingerWidth) return true;
    last = {place, platform::Pace::now()};
    return false;
}

void ButtonComponent::init() {
    view()->setTouchable(true);
    view()->addEventListener(Event::addedToStage, {this, &ButtonComponent::prepare});
    view()->addEventListener(Event::touched, {this, &ButtonComponent::onTouch});
    if (view()->stage()) prepare();
}

void ButtonComponent::prepare() {
    view()->setUseHandCursor(true);
    if (auto* container = view<platform::Container>()) container->setTouchGroup(true);
    if (auto* clip = view<IClip>()) clip->stop();
}

void ButtonComponent::setDisable(bool disabled) {
    if (view()) view()->setTouchable(!disabled);
}

void ButtonComponent::showFrame(int frame) {
    auto* clip = view<IClip>();
    if (frameControl && clip && clip->currentFrame() != frame - 1) clip->setCurrentFrame(frame - 1);
}

void ButtonComponent::onTouch(const Event& event) {
    const std::vector<Touch> touches = event.touches(*view());
    if (touches.empty()) return showFrame(calmFrame_);
    const Touch& touch = touches.front();
    if (touch.phase == TouchPhase::hover) showFrame(upFrame_);
    if (touch.phase == TouchPhase::began) showFrame(pressFrame_);
    if (touch.phase == TouchPhase::ended) showFrame(calmFrame_);

    const bool isClick = touches.size() == 1 && touch.phase == TouchPhase::ended && !disable() &&
                         view()->hitTest(touch.location(*view()));
    if (isClick && !isSecondPress(touch.position)) listeners_.dispatch(*this);
}

void ButtonComponent::dispose() {
    if (view()) {
        view()->removeEventListener(Event::addedToStage, {this, &ButtonComponent::prepare});
        view()->removeEventListener(Event::touched, {this, &ButtonComponent::onTouch});
    }
    listeners_.clear();
    ComponentBase::dispose();
}

}  // namespace tarvex
