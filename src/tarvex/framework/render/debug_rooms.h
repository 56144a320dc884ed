#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "platform/facade/facade.h"
#include "platform/scene/container.h"
#include "platform/scene/text.h"

namespace tarvex {

class DynamicAtlas;

/// For developers: shows the atlases on the GPU. Double taps open and close one, fingers move it, the wheel
/// zooms, and the pointer names the picture under it.
class TestAtlasMediator final : public platform::Mediator {
public:
    void onRegister() override;
    void dispose() override;

private:
    struct Handle;  // what a finger can take: a button, or an open atlas

    void addButtons(const std::string& title, const std::vector<platform::Ref<DynamicAtlas>>& atlases,
                    double x, double width);
    void openAtlas(const std::string& label, const platform::Ref<DynamicAtlas>& atlas);
    void onTouch(const platform::Event& event);
    void onWheel(double delta);
    void pointAt(const Handle& handle, platform::Point place);
    void stopPointing();

    platform::Ref<platform::Container> layer_;
    platform::Ref<platform::Container> info_;
    platform::Ref<platform::TextField> infoText_;
    platform::Ref<platform::DisplayObject> highlight_;
    platform::Weak<platform::DisplayObject> zoomTarget_;
    std::vector<std::shared_ptr<Handle>> handles_;
};

/// For developers: hides everything, shows it again one object a frame, and logs the draw calls that each one
/// costs.
class TestDrawCallsMediator final : public platform::Mediator {
public:
    void onRegister() override;

private:
    struct Observer;

    void observe(Observer& observer);
    void onFrame();
    void finish();
    void restorePlaying(const Observer& observer);

    std::shared_ptr<Observer> root_;
    std::vector<std::size_t> path_;
    bool filterPending_ = false;
    std::string shown_;
};

}  // namespace tarvex
