/*
 * Small helpers that set a clip's speed, frame and direction before playing it, and tie sounds to
 * its labels.
 */
#include "game/views/widgets/clips.h"

#include <map>

#include "game/sounds/sounds.h"
#include "tarvex/framework/audio/audio.h"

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

void playSoundsAlong(Composition2D& clip, std::span<const LabelSound> sounds) {
    std::map<std::string_view, int> heard;
    for (const auto& [label, sound] : sounds) {
        // Counts how often the sound has come up in the list so far: sounds a, b, a get 1, 1, 2.
        // The listener keeps only a view of the sound's name, so its characters must outlive the
        // listener.
        const auto play = [sound = sound, inARow = ++heard[sound]](const std::string&,
                                                                   Composition2D& playing) {
            // A clip that closes by running backwards passes the same labels again, and stays
            // silent.
            if (playing.reversed()) return;
            tarvex::Audio::setInARow(inARow);
            playSound(sound);
        };
        clip.addFrameListener(label, Composition2D::LabelListener{&clip, play});
    }
}

void playBackwards(Composition2D& clip, double fps, const Callback<>& then) {
    clip.setFps(fps);
    clip.reverseFrames();
    clip.playToEnd(then);
}

}  // namespace game
