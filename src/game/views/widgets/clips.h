#pragma once

#include <span>
#include <string_view>

#include "tarvex/framework/render/compositions/composition.h"

// The ways in which screens play their clips.

namespace game {

/// Turns it to the label, if it has one of that name.
void showLabel(tarvex::Composition2D& clip, std::string_view label);

/// Plays on from where it stands.
void playAt(tarvex::IClip& clip, double fps);

// From its first frame to its last: at its own speed, or at this one.
void replay(tarvex::Composition2D& clip, const platform::Callback<>& then = {});
void playOnce(tarvex::Composition2D& clip, double fps, const platform::Callback<>& then = {});

/// What is heard when a clip comes to a label, so that it is in time also for who hurries it. A sound that
/// comes again rings a step higher, if it has takes for that.
struct LabelSound {
    std::string_view label, sound;
};
void playSoundsAlong(tarvex::Composition2D& clip, std::span<const LabelSound> sounds);

/// From where it stands back to its beginning, as whatever has opened closes.
void playBackwards(tarvex::Composition2D& clip, double fps, const platform::Callback<>& then);

}  // namespace game
