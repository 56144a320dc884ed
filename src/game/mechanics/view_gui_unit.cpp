#include "game/mechanics/view_gui_unit.h"

namespace game {

void ViewGUIUnit::setLoop(bool loop) {
    loop_ = loop;
    push();
}

void ViewGUIUnit::setFps(double fps) {
    fps_ = fps;
    push();
}

void ViewGUIUnit::setPlaying(bool playing) {
    playing_ = playing;
    push();
}

void ViewGUIUnit::destroyOnCompelte() {
    destroyOnComplete_ = true;
    push();
}

void ViewGUIUnit::addView(const platform::Ref<platform::DisplayObject>& view) {
    addChild(view);
    push();
}

void ViewGUIUnit::push() {
    platform::DisplayObject* view = getChildAt(0);
    auto* clip = dynamic_cast<tarvex::IClip*>(view);
    if (!clip) return;
    clip->setLoop(loop_ && !destroyOnComplete_);
    clip->setFps(fps_);
    clip->setPlaying(playing_);
    if (destroyOnComplete_) view->addEventListener(platform::Event::complete, {this, &ViewGUIUnit::remove});
}

}  // namespace game
