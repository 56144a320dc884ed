/*
 * Turns touches on a view into presses and, for a clip, into frames. init subscribes to the view's
 * events, prepare sets the view up whenever it comes onto the stage, and onTouch first changes the
 * frame and then decides whether the touch was a click. A click still needs the renderer's consent
 * before press calls the listeners.
 */
#include "tarvex/utils/components/button_component.h"

#include "platform/scene/renderer.h"

namespace tarvex {

using platform::Event;
using platform::Touch;
using platform::TouchPhase;

namespace {

/// What holds it takes touches as one: a window that has begun to close, perhaps since the finger came down.
bool isInGroup(const platform::DisplayObject& button) {
    // The search starts above the button, since prepare makes a container button a touch group
    // itself and its own flag would rule out every click.
    const platform::Container* over = button.parent();
    while (over && !over->touchGroup()) over = over->parent();
    return over;
}

}  // namespace

void ButtonComponent::init() {
    view()->setTouchable(true);
    view()->addEventListener(Event::addedToStage, {this, &ButtonComponent::prepare});
    view()->addEventListener(Event::touched, {this, &ButtonComponent::onTouch});
    // A view already on the stage gets no addedToStage for that, so it is prepared here.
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
    // Frames count from 1 here and from 0 in the clip, so frame 3 is set as 2.
    if (frameControl && clip && clip->currentFrame() != frame - 1) clip->setCurrentFrame(frame - 1);
}

void ButtonComponent::onTouch(const Event& event) {
    const std::vector<Touch> touches = event.touches(*view());
    if (touches.empty()) return showFrame(calmFrame_);
    const Touch& touch = touches.front();
    if (touch.phase == TouchPhase::hover) showFrame(upFrame_);
    if (touch.phase == TouchPhase::began) showFrame(pressFrame_);
    if (touch.phase == TouchPhase::ended) showFrame(calmFrame_);

    // Frames follow the first touch, but a click needs it to be the only one.
    const bool isClick = touches.size() == 1 && touch.phase == TouchPhase::ended && !disable() &&
                         !isInGroup(*view()) && view()->hitTest(touch.location(*view()));
    if (isClick && platform::Renderer::current()->press(touch)) press();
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
