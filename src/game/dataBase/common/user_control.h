#pragma once

#include <memory>
#include <vector>

#include "platform/facade/facade.h"

namespace game {

/// Switches the player's input off while an animation must not be disturbed. It is given back by `release()`,
/// and at the latest when its owner's life ends: no screen that has gone leaves the game deaf.
///
///     input_.take(*this);      // a member
///     …
///     input_.release();
class InputLock {
public:
    /// Taking it again changes nothing.
    void take(platform::Object& owner);
    void release() { owner_.reset(); }
    bool taken() const { return owner_ && *owner_; }

private:
    std::shared_ptr<platform::Weak<platform::Object>> owner_;
};

/// The one switch of the player's input on screens and windows. Touch handlers ask it.
class CommonProxy final : public platform::Proxy {
public:
    /// True while nobody has an `InputLock`.
    static bool userControlEnable();

private:
    friend class InputLock;
    std::vector<std::weak_ptr<platform::Weak<platform::Object>>> locks_;
};

}  // namespace game
