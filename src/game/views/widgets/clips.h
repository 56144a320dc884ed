#pragma once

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

/// From where it stands back to its beginning, as whatever has opened closes.
void playBackwards(tarvex::Composition2D& clip, double fps, const platform::Callback<>& then);

}  // namespace game
