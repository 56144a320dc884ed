#pragma once

#include <string>

#include "platform/scene/animation_clock.h"
#include "platform/scene/container.h"

namespace platform {

class Renderer;
class TextField;

/// A small plate for developers: pictures a second, draw calls (two of them its own) and the memory of
/// textures.
class StatsDisplay : public Container, public Animatable {
public:
    StatsDisplay(Renderer& renderer, const std::string& font);
    void advanceTime(double seconds) override;

protected:
    void onAddedToStage() override;
    void onRemovedFromStage() override;

private:
    Weak<Renderer> renderer_;
    Ref<TextField> text_;
    double since_ = 0;  // real milliseconds
    int drawings_ = 0;
};

}  // namespace platform
