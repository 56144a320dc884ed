#pragma once

#include <deque>
#include <string>

#include "platform/core/object.h"

namespace platform {
class Container;
class NativeStage;
class TextField;
struct KeyPress;
}  // namespace platform

namespace game {

/// The bridge's log over the upper half of the stage: F1 shows and hides it, the arrows scroll it.
class LogOverlay final : public platform::Object {
public:
    explicit LogOverlay(platform::NativeStage& stage);
    ~LogOverlay() override;
    void dispose() override;

    void append(std::string line);
    void setShown(bool shown);

private:
    void onKeyDown(const platform::KeyPress& key);
    void redraw();

    std::deque<std::string> lines_;
    int firstLine_ = 0;
    int indent_ = 0;
    platform::Ref<platform::Container> panel_;  // null while it is hidden
    platform::Ref<platform::TextField> text_;
};

}  // namespace game
