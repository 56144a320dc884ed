/*
 * Tells whether the stage is covered or free, and lets callers wait until it is free by asking
 * again on a timer.
 */
#include "game/views/tutorial/free_stage.h"

#include <algorithm>

#include "game/dataBase/common/ceremony.h"
#include "game/screens.h"
#include "game/views/dialogs/story_dialog.h"
#include "game/views/mediators.h"
#include "game/views/tutorial/comics_screen.h"
#include "platform/app/timers.h"
#include "tarvex/framework/windows/window_base_mediator.h"

namespace game {

bool isStageCovered() {
    const auto isWindow = [](const auto& each) {
        return dynamic_cast<tarvex::WindowBaseMediator*>(each.get()) != nullptr;
    };
    return std::ranges::any_of(platform::Facade::instance().view.all(), isWindow) || isUp<DialogMediator>() ||
           isUp<TutorialComicsMediator>() || screens::isCovered();
}

bool isStageFree() { return CommonProxy::userControlEnable() && !ceremonies().on() && !isStageCovered(); }

void whenStageRests(const platform::Callback<>& then) {
    constexpr double momentMs = 100;
    // Each failed check starts another 100 ms timer under the same owner, so even on a free stage
    // the callback does not run before the first 100 ms.
    const auto ask = [then] { isStageFree() ? then() : whenStageRests(then); };
    platform::Timers::after(momentMs, {then.owner(), ask});
}

}  // namespace game
