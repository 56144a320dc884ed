/*
 * Remembers how a picture is to be played and applies all of it whenever a setting changes or the
 * picture arrives, so callers need not wait for loading.
 */
#include "game/mechanics/view_gui_unit.h"

#include "tarvex/framework/render/compositions/composition.h"

namespace game {

using tarvex::Composition2D;

namespace {

void playInside(const Composition2D& scene) {
    scene.forEachExemplar([](platform::DisplayObject& inner) {
        if (auto* clip = dynamic_cast<tarvex::IClip*>(&inner)) clip->play();
        if (const auto* nested = dynamic_cast<const Composition2D*>(&inner)) playInside(*nested);
    });
}

}  // namespace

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
    // Forgets `playAll()`, or the next push would start the inner clips again.
    allPlay_ = false;
    push();
}

void ViewGUIUnit::playAll() {
    playing_ = allPlay_ = true;
    push();
}

void ViewGUIUnit::setFrame(int frame) {
    frame_ = frame;
    push();
}

void ViewGUIUnit::setLabel(std::string label) {
    label_ = std::move(label);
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
    // Before the picture comes the values just wait in the fields.
    if (!clip) return;
    // An endless clip would not complete, and the view would never go.
    clip->setLoop(loop_ && !destroyOnComplete_);
    clip->setFps(fps_);
    // Each push repeats this jump, even one caused by `setFps`. The label comes later and wins
    // over the frame.
    if (frame_) clip->setCurrentFrame(*frame_);
    clip->setPlaying(playing_);
    if (auto* scene = dynamic_cast<Composition2D*>(view)) {
        if (scene->hasLabel(label_)) scene->gotoLabel(label_);
        if (allPlay_) playInside(*scene);
    }
    if (destroyOnComplete_) view->addEventListener(platform::Event::complete, {this, &ViewGUIUnit::remove});
}

}  // namespace game
