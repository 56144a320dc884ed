#pragma once

#include <optional>
#include <string>

#include "tarvex/framework/render/views/view.h"

namespace game {

/// A view that something in the level shows on the panels above it. It is there at once; its picture comes
/// when it has loaded. It is placed, turned and moved like any view.
class ViewGUIUnit final : public tarvex::Sprite2D {
public:
    ViewGUIUnit() { setTouchable(false); }

    void play() { setPlaying(true); }
    void stop() { setPlaying(false); }
    /// It, and every clip inside it.
    void playAll();
    void setFrame(int frame);
    void setLabel(std::string label);
    void setLoop(bool loop);
    void setFps(double fps);
    /// It goes when its animation has ended.
    void destroyOnCompelte();
    void remove() { removeFromParent(true); }

    bool viewReady() const { return numChildren() > 0; }
    /// For the panels: the picture has come.
    void addView(const platform::Ref<platform::DisplayObject>& view);

private:
    void setPlaying(bool playing);
    void push();

    std::optional<int> frame_;
    std::string label_;
    bool playing_ = true;
    bool allPlay_ = false;
    bool loop_ = true;
    bool destroyOnComplete_ = false;
    double fps_ = 60;
};

}  // namespace game
