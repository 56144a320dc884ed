#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "platform/app/timers.h"
#include "platform/facade/facade.h"

namespace tarvex {

/// The game's pulse: "TickerStepFrame" and its subscribers every frame, "TickerStepSecond" every second, also
/// while the game is in the background.
///
/// Subscriptions take effect at the end of a frame, those of one frame in reverse order; a removed subscriber
/// is not called any more, not even in the same frame.
class TickersMediator final : public platform::Mediator {
public:
    void onRegister() override;
    void dispose() override;

    void subscribe(const platform::Callback<>& callback);
    void unsubscribe(const platform::Callback<>& callback);

    /// Hands the memory that is free back to the machine. It takes some milliseconds.
    static void returnFreeMemory();

    /// Whether memory must not be tidied up right now, because a level is on the screen. The game says so.
    std::function<bool()> levelIsOnScreen;

private:
    void onFrame();
    void onSecond();
    void tidyMemory();

    std::vector<platform::Callback<>> active_;  // removed ones are empty until the end of the frame
    std::vector<platform::Callback<>> pending_;
    platform::Timers::Id timer_ = 0;
    int secondsSinceTidying_ = 0;
};

}  // namespace tarvex
