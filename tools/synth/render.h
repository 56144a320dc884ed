#pragma once

#include <string>

#include "synth/recipe.h"

namespace synth {

/// Each class of sounds has its level, so that nobody has to guess a volume.
struct Level {
    double loudness, peak;  // dB: of the loudest tenth of a second (music: of the whole); at most
    double start;           // ms until a quarter of the peak, at most
};
/// Null for a class that is unknown.
const Level* findLevel(const std::string& name);

struct Rendered {
    Channels sound;         // mono or stereo, at the level of its class
    bool tooPeaky = false;  // quieter than its class, because its peaks allow no more
};

// One take of a recipe: `take` counts its notes from 0.
Rendered render(const Recipe& recipe, std::size_t take, const Voices& voices);

// One player alone, dry, at its true level.
Channels solo(const Recipe& recipe, const Voices& voices, const std::string& player);

// "NAME", "NAME~2", "NAME~3" ...
std::string takeName(const Recipe& recipe, std::size_t take);

// Makes all voices equally loud, so that a player's "gain" tells how loud it really is beside the others.
void balance(Voices& voices);

// In dB, as the ear weighs it: of the loudest stretch of `window` seconds.
double loudness(const Channels& sound, double window);
double peakOf(const Channels& sound);

std::string wavFile(const Channels& sound);
std::string oggFile(const Channels& sound);

}  // namespace synth
