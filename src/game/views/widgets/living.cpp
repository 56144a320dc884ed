/*
 * Walks the tree of a layout and gives its buttons sound and motion, its texts auto scaling, and
 * its clips the looping or touch setting that their descriptions ask for. Feedback comes from two
 * components that listen to the touches of one button and work apart from each other. The tree
 * walk and the making of single buttons both add them through one guarded helper, so a view may
 * pass through either way, or both, and still have one pair. Air masks and the leap of a picture
 * stand by themselves.
 */
#include "game/views/widgets/living.h"

#include <algorithm>
#include <cstdlib>

#include "game/sounds/sounds.h"
#include "game/views/widgets/clips.h"
#include "platform/core/errors.h"
#include "platform/tween/tween.h"
#include "tarvex/framework/render/compositions/composition.h"
#include "tarvex/framework/render/views/text.h"
#include "tarvex/utils/components/button_component.h"

namespace game {

using platform::DisplayObject;
using platform::Event;
using platform::TouchPhase;
using tarvex::ButtonComponent;
using tarvex::Composition2D;

namespace {

/// The key sounds as it goes down, so that it is heard whatever the button then does to its window.
class ButtonSound final : public tarvex::ComponentBase {
    void init() override { view()->addEventListener(Event::touched, {this, &ButtonSound::onTouch}); }

    // `over_` keeps whether the last event had a touch on the button, so the hover sound comes on
    // entry and not with each motion. It is updated before the early return; otherwise leaving
    // would go unnoticed and the next entry would be silent.
    void onTouch(const Event& event) {
        const auto touches = event.touches(*view());
        const bool wasOver = std::exchange(over_, !touches.empty());
        if (!over_) return;
        const TouchPhase phase = touches.front().phase;
        if (phase == TouchPhase::began) playSound(Sounds::SOUND_MAP_CLICK_BUTTON);
        if (phase == TouchPhase::hover && !wasOver) playSound(Sounds::SOUND_MAP_BUTTON_HOVER);
    }

    bool over_ = false;
};

/// A button without frames for its states (a row, a tab, a check box) swells under the pointer and gives way
/// to the finger. For an unseen touch area, the thing that it lies on does.
class ButtonSwell final : public tarvex::ComponentBase {
    void init() override { view()->addEventListener(Event::touched, {this, &ButtonSwell::onTouch}); }

    // Asked at each touch, not once at init, so the answer follows the button's settings as they
    // are now. A clip too short to reach `pressFrame` counts as having no frames for its states.
    bool hasFramesForStates() const {
        const auto* clip = view<tarvex::IClip>();
        const auto* button = view<tarvex::IExtendable>()->getComponent<ButtonComponent>();
        return clip && button && button->frameControl && clip->totalFrames() >= button->pressFrame();
    }

    void onTouch(const Event& event) {
        constexpr double mostPoints = 10, mostShare = 0.05, unseen = 0.01;
        if (hasFramesForStates()) return;
        DisplayObject& face = view()->alpha() < unseen && view()->parent() ? *view()->parent() : *view();
        // Its window's motion may have placed it anew meanwhile.
        if (face.scaleX() != shown_.x) calm_ = {face.scaleX(), face.scaleY()};

        const auto touches = event.touches(*view());
        const TouchPhase phase = touches.empty() ? TouchPhase::ended : touches.front().phase;
        // Hover swells and a press shrinks; a moved or ended touch, or none at all, brings back
        // the calm scale.
        const double way = phase == TouchPhase::hover ? 1 : phase == TouchPhase::began ? -1 : 0;
        // The change is 5 percent, but at most about 10 points: a face 100 wide goes to 1.05 of
        // its calm scale, one 400 wide only to 1.025. The floor of 1 keeps an empty face from
        // dividing by zero.
        shown_ = calm_ * (1 + way * std::min(mostShare, mostPoints / std::max(face.width(), 1.0)));
        face.setScaleX(shown_.x);
        face.setScaleY(shown_.y);
    }

    platform::Point calm_;
    platform::Point shown_;
};

// The sound stands for the pair: where it is present the swell is too, so a second call adds no
// second listener.
void addFeel(tarvex::IExtendable& button) {
    if (button.hasComponent<ButtonSound>()) return;
    button.addComponent<ButtonSound>();
    button.addComponent<ButtonSwell>();
}

/// With the sequences that lie in it: eyes that blink, a flame.
void playForEver(Composition2D& clip, double fps) {
    clip.setLoop(true);
    playAt(clip, fps);
    clip.forEachExemplar([&](DisplayObject& child) {
        auto* sequence = dynamic_cast<tarvex::IClip*>(&child);
        // Nested compositions are passed over here, because `bringToLife` comes to them later and
        // goes by their own descriptions.
        if (!sequence || dynamic_cast<Composition2D*>(&child)) return;
        sequence->setLoop(true);
        playAt(*sequence, fps);
    });
}

/// The compiler notes the layout's words in the description: "ghost live 40".
void obeyDescription(Composition2D& clip) {
    constexpr std::string_view live = "live ";
    const std::string& words = clip.description();
    if (words.starts_with("ghost")) clip.setTouchable(false);
    if (const auto at = words.find(live); at != std::string::npos) {
        // In "ghost live 40" the word is found at 6 and the number is read from 11, which gives
        // 40. `atof` gives 0 where no number follows, and then nothing is played.
        const double fps = std::atof(words.c_str() + at + live.size());
        if (fps > 0) playForEver(clip, fps);
    }
}

}  // namespace

void bringToLife(Composition2D& layout) {
    obeyDescription(layout);
    if (layout.hasComponent<ButtonComponent>()) addFeel(layout);
    layout.forEachExemplar([](DisplayObject& child) {
        if (auto* text = dynamic_cast<tarvex::Text2D*>(&child)) text->setAutoScale(true);
        if (auto* clip = dynamic_cast<Composition2D*>(&child)) bringToLife(*clip);
    });
}

void showAirMasks(Composition2D& layout, bool shown) {
    layout.forEachExemplar([&](DisplayObject& child) {
        if (child.name() == "air_mask") child.setVisible(shown);
        if (auto* clip = dynamic_cast<Composition2D*>(&child)) showAirMasks(*clip, shown);
    });
}

// A view that cannot hold components throws before anything is changed. One that is a button
// already keeps its component, and `action` is added to that.
ButtonComponent& makeButton(DisplayObject& view, const platform::Callback<>& action) {
    auto* owner = dynamic_cast<tarvex::IExtendable*>(&view);
    if (!owner) throw platform::ThrowError("\"" + view.name() + "\" cannot be a button.");
    if (!owner->hasComponent<ButtonComponent>()) owner->addComponent<ButtonComponent>();
    addFeel(*owner);
    ButtonComponent& button = *owner->getComponent<ButtonComponent>();
    button.addDownListener(action);
    return button;
}

void leapForJoy(DisplayObject& picture) {
    // A leap still under way is ended first, or two tweens would pull at the same scale. The new
    // one settles at 1, whatever the scale was before.
    platform::Tween::killAllOf(&picture);
    picture.setScale(1.35);
    platform::Tween::to(&picture, 0.5, {{"scale", 1}}, platform::ease::backOut);
}

}  // namespace game
