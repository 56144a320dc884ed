#pragma once

#include <map>
#include <string>
#include <vector>

#include "platform/core/guard.h"
#include "platform/facade/facade.h"

namespace game {

/// Keeps kits on the graphics card for a screen or a window. The first holder of a kit loads it, the last one
/// frees it. A kit that is in a union comes and goes with its union.
///
///     kits_.hold({"kits/fortune.kit"}, {this, &Screen::onKits});     // and in dispose():
///     kits_.release();
class Kits {
public:
    /// Adds to what it holds. `then` is called when they are there, at once if they are.
    void hold(const std::vector<std::string>& links, const platform::Callback<>& then = {});
    void release();

private:
    std::vector<platform::Switch::Guard> held_;
};

/// Knows which kits are held.
class KitsProxy final : public platform::Proxy {
public:
    /// The kits that every screen and window may count on, from the start to the end of the run.
    static void holdShared();

private:
    friend class Kits;
    static KitsProxy& instance();
    void freeUnused();

    std::map<std::string, platform::Switch> holders_;
    Kits shared_;
};

}  // namespace game
