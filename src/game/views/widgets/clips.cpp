#include "game/views/widgets/clips.h"

namespace game {

using platform::Callback;
using tarvex::Composition2D;

void showLabel(Composition2D& clip, std::string_view label) {
    if (clip.hasLabel(label)) clip.gotoLabel(label);
}

void playAt(tarvex::IClip& clip, double fps) {
    clip.setFps(fps);
    clip.play();
}

void replay(Composition2D& clip, const Callback<>& then) {
    clip.goTo(0);
    clip.playToEnd(then);
}

void playOnce(Composition2D& clip, double fps, const Callback<>& then) {
    clip.setFps(fps);
    replay(clip, then);
}

void playBackwards(Composition2D& clip, double fps, const Callback<>& then) {
    clip.setFps(fps);
    clip.reverseFrames();
    clip.playToEnd(then);
}

}  // namespace game
