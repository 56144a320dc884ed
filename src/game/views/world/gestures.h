#pragma once

#include <string>

#include "platform/app/timers.h"
#include "platform/tween/tween.h"
#include "tarvex/framework/render/views/view.h"

// What a finger does to the things on a screen that it can also drag.

namespace game {

class Tooltip;

/// Follows a finger, and tells one that drags the screen from one that taps.
class FingerWay {
public:
    /// To be called with each touch on the view: how far the finger is from where it went down.
    platform::Point follow(const platform::Touch& touch);
    bool isDrag(const platform::Touch& touch);
    /// No finger holds quite still: such a move changes nothing.
    bool isSway(const platform::Touch& touch);

private:
    platform::Point start_;
};

/// A tap: a touch that ends without having dragged. The view swells under the pointer, and gives way under
/// the finger.
///
///     chest.addComponent<TapComponent>(platform::Callback<>{this, &Chest::open});
class TapComponent final : public tarvex::ComponentBase {
public:
    /// `givesWay`: another view does so in its stead.
    explicit TapComponent(platform::Callback<> action, platform::DisplayObject* givesWay = nullptr)
        : action_(std::move(action)), givesWay_(givesWay) {}

private:
    void init() override;
    void onTouch(const platform::Event& event);
    void show(double size);

    platform::Callback<> action_;
    platform::Weak<platform::DisplayObject> givesWay_;
    platform::Point restingScale_;
    double size_ = 1;
    platform::Weak<platform::Tween> sizing_;
    FingerWay finger_;
};

/// Explains its view in a tooltip when it is touched, where that hides least. The tooltip stays while the
/// finger does, and after a short tap long enough to be read.
class HintComponent final : public tarvex::ComponentBase {
public:
    HintComponent();
    ~HintComponent() override;
    void setText(std::string text);
    void dispose() override;

private:
    void init() override;
    void onTouch(const platform::Event& event);
    void show();
    void hang();
    void hide();

    platform::Ref<Tooltip> tooltip_;
    platform::Timers::Id hiding_ = 0;
    FingerWay finger_;
};

}  // namespace game
