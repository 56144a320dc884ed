#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <random>
#include <string>
#include <vector>

namespace synth {

using Signal = std::vector<double>;
using Channels = std::vector<Signal>;  // one or two

constexpr double Rate = 44100;
constexpr double Tau = 6.283185307179586;
constexpr double Silence = 0.001;  // -60 dB: what is weaker counts as silent

inline double fromDecibel(double decibel) { return std::pow(10.0, decibel / 20); }
inline double toDecibel(double factor) { return 20 * std::log10(std::max(factor, 1e-9)); }
inline double frequencyOf(double note) { return 440 * std::pow(2.0, (note - 69) / 12); }
inline std::size_t samples(double seconds) {
    return static_cast<std::size_t>(std::lround(std::max(0.0, seconds) * Rate));
}

// Weighs a signal as the ear does (ITU-R BS.1770, at 44100 Hz): highs count a little more, lows less.
class Ear {
public:
    double power(double sample) {
        const double heard = low_.next(high_.next(sample));
        return heard * heard;
    }
    // In dB (LUFS), of the mean power of both sides together.
    static double loudness(double power) { return -0.691 + 10 * std::log10(std::max(power, 1e-12)); }

private:
    struct Filter {
        double b0, b1, b2, a1, a2;
        double z1 = 0, z2 = 0;
        double next(double in) {
            const double out = b0 * in + z1;
            z1 = b1 * in - a1 * out + z2;
            z2 = b2 * in - a2 * out;
            return out;
        }
    };
    Filter high_{1.5308412300, -2.6509799952, 1.1690790799, -1.6636551133, 0.7125954281};
    Filter low_{1, -2, 1, -1.9891696736, 0.9891990357};
};

// Chance, seeded with the recipe's name: the same recipe gives the same file every time.
class Random {
public:
    explicit Random(const std::string& name) {
        uint32_t seed = 7;
        for (const char letter : name) seed = seed * 31 + static_cast<unsigned char>(letter);
        engine_.seed(seed);
    }
    double between(double low, double high) {
        return low + (high - low) * static_cast<double>(engine_() - engine_.min()) / 2147483645.0;
    }

private:
    std::minstd_rand engine_;
};

// "C5", "F#4", "Bb3" -> its number (C4, the middle C, is 60), or -1 when the word is no note.
int noteNumber(const std::string& word);

}  // namespace synth
