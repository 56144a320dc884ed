#pragma once

#include <memory>

namespace platform {

/// A GPU context without a screen, current while it lives: for tests that look at pixels and for previews.
class OffscreenContext {
public:
    OffscreenContext();
    ~OffscreenContext();
    OffscreenContext(const OffscreenContext&) = delete;
    OffscreenContext& operator=(const OffscreenContext&) = delete;

private:
    struct Window;
    std::unique_ptr<Window> window_;
};

}  // namespace platform
