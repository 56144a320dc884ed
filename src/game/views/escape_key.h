#pragma once

#include "platform/facade/facade.h"

namespace platform {
struct KeyPress;
}

namespace game {

/// Escape presses what leads out of here: the front window's close button, or the exit of the screen. Where a
/// finger could not reach it, the key does nothing either.
class EscapeKeyMediator final : public platform::Mediator {
public:
    void onRegister() override;

private:
    void onKey(const platform::KeyPress& press);
    void leave();

    std::int64_t pressedAt_ = 0;
};

}  // namespace game
