/*
 * Raises the global `Pace::steps` from 1 to 4 and sets it back. The touch handler only raises it
 * and the frame handler only lowers it, so the hurry lasts until a frame finds nothing to watch.
 * In between, `watches_` carries the last frame's answer over to the next finger that comes down.
 */
#include "game/views/hurry.h"

#include <algorithm>
#include <utility>

#include "game/dataBase/common/ceremony.h"
#include "game/dataBase/common/user_control.h"
#include "platform/core/pace.h"
#include "tarvex/framework/render/stage_render_mediator.h"

namespace game {

using platform::Pace;
using platform::Touch;

namespace {

constexpr int hurriedPace = 4;
// Counted from one touch-down to the next: 399 ms apart is tapping along, 400 ms is not.
constexpr int tapsAlongMs = 400;

bool isThereToWatch() {
    return (ceremonies().on() || !CommonProxy::userControlEnable()) && !wordsToRead().on();
}

/// A button shows the hand. While input is off it takes nothing, and the tap is free.
bool isFree(const Touch& tap) {
    return !CommonProxy::userControlEnable() || !tap.chain ||
           std::ranges::none_of(*tap.chain, [](const auto& view) { return view->useHandCursor(); });
}

}  // namespace

void HurryMediator::onRegister() {
    const auto watch = [this](tarvex::StageRenderMediator& drawn) {
        drawn.nativeStage()->frame.add({this, &HurryMediator::onFrame});
        drawn.renderer()->stage()->addEventListener(platform::Event::touched,
                                                    {this, &HurryMediator::onTouch});
    };
    view().callWith<tarvex::StageRenderMediator>({this, watch});
}

void HurryMediator::onTouch(const platform::Event& event) {
    const auto begins = [](const Touch& touch) { return touch.phase == platform::TouchPhase::began; };
    const auto hurries = [](const Touch& touch) {
        return touch.phase == platform::TouchPhase::ended && isFree(touch);
    };
    // The wish is settled at touch-down and used when the finger lifts. By then the same tap may
    // have started a ceremony, and that must not count.
    if (std::ranges::any_of(event.allTouches(), begins)) {
        const std::int64_t last = std::exchange(tappedAt_, Pace::now());
        wantsOn_ = watches_ || tappedAt_ - last < tapsAlongMs;
    }
    if (wantsOn_ && isThereToWatch() && std::ranges::any_of(event.allTouches(), hurries))
        Pace::steps = hurriedPace;
}

void HurryMediator::onFrame() {
    watches_ = isThereToWatch();
    if (!watches_) Pace::steps = 1;
}

}  // namespace game
