#pragma once

#include <array>

#include "synth/recipe.h"

namespace synth {

// Everything that sounds: dry, and on its way into the room. In a loop, what rings past the end goes on
// at the start. That is what makes it seamless.
struct Mix {
    explicit Mix(double loopSeconds) : loop(samples(loopSeconds)) { grow(loop); }

    void grow(std::size_t size) {
        for (Channels* channels : {&dry, &wet})
            for (Signal& signal : *channels) signal.resize(size);
    }

    void add(std::size_t position, double value, const std::array<double, 2>& sides, double room) {
        if (loop) position %= loop;
        if (position >= dry[0].size()) grow(position + samples(0.5));
        for (std::size_t side = 0; side < 2; ++side) {
            dry[side][position] += value * sides[side];
            wet[side][position] += value * sides[side] * room;
        }
    }

    std::size_t loop;
    Channels dry{2}, wet{2};
};

struct Note {
    double time, length, frequency;  // seconds, seconds, Hz
    double gain = 1, pan = 0, room = 0;
    double shift = 1;  // of all its frequencies, for the pieces of something that scatters
    double touch = 0;  // dB: how hard somebody plays it; harder is brighter
};

// Adds the room. A loop runs through it twice, so that its start already holds the echo of its end.
Channels withRoom(Mix& mix, double space);

// Plays notes on a layer, or on a voice made of layers.
class Player {
public:
    Player(const Voices& voices, Mix& mix, Random& random) : voices_(voices), mix_(mix), random_(random) {}
    void play(const Layer& layer, Note note);

private:
    void playOnce(const Layer& layer, Note note);
    void sound(const Layer& layer, const Note& note);

    const Voices& voices_;
    Mix& mix_;
    Random& random_;
};

// Whether the word names a wave or a body, and not a voice.
bool isSource(const std::string& name);

}  // namespace synth
