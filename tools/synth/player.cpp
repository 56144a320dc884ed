#include "synth/player.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

namespace synth {

namespace {

// A struck or plucked body: how high, how loud and how long each of its tones is, relative to the first.
// By these numbers the ear knows the material.
struct Mode {
    double ratio, gain, decay;
};

std::vector<Mode> stringModes() {
    std::vector<Mode> modes;  // plucked at a fifth of its length: every fifth tone is missing
    for (int n = 1; n < 20; ++n)
        modes.push_back({n * 1.0, std::abs(std::sin(n * Tau / 10)) / n, 1 / (0.85 + 0.15 * n)});
    return modes;
}

const std::map<std::string, std::vector<Mode>> Bodies = {
    {"marimba", {{1, 1, 1}, {4, 0.5, 0.35}, {9.8, 0.25, 0.15}}},
    {"kalimba", {{1, 1, 1}, {2.01, 0.2, 0.5}, {5.4, 0.3, 0.3}, {13.3, 0.12, 0.1}}},
    {"chime", {{1, 1, 1}, {2.76, 0.35, 0.5}, {5.4, 0.18, 0.25}, {8.93, 0.07, 0.12}}},
    {"glass", {{1, 1, 1}, {2.32, 0.6, 0.8}, {4.25, 0.45, 0.6}, {6.63, 0.25, 0.4}, {9.38, 0.12, 0.25}}},
    {"block", {{1, 1, 1}, {2.42, 0.6, 0.7}, {4.1, 0.35, 0.5}, {5.9, 0.2, 0.35}}},
    {"skin", {{1, 1, 1}, {1.59, 0.5, 0.7}, {2.14, 0.35, 0.55}, {2.65, 0.25, 0.45}, {3.5, 0.12, 0.3}}},
    {"tin",
     {{1, 0.7, 1}, {1.47, 1, 0.9}, {2.09, 0.8, 0.75}, {2.56, 0.6, 0.6}, {3.9, 0.4, 0.45}, {5.2, 0.2, 0.3}}},
    {"string", stringModes()},
};

enum class Wave { sine, triangle, saw, pulse, noise };
const std::map<std::string, Wave> Waves = {{"sine", Wave::sine},
                                           {"triangle", Wave::triangle},
                                           {"saw", Wave::saw},
                                           {"pulse", Wave::pulse},
                                           {"noise", Wave::noise}};

// A saw jumps once in each round; the samples beside the jump are rounded off so that it does not whistle.
double saw(double phase, double step) {
    phase -= std::floor(phase);
    if (phase < step) return 2 * phase - 1 + std::pow(1 - phase / step, 2);
    if (phase > 1 - step) return 2 * phase - 1 - std::pow(1 - (1 - phase) / step, 2);
    return 2 * phase - 1;
}

// What a harder touch adds to a tone that lies so much higher than the note: overtones grow faster than it.
double brighter(double touch, double ratio) {
    constexpr double perOctave = 0.5;  // dB for each dB of touch
    return fromDecibel(touch * perOctave * std::log2(std::max(1.0, ratio)));
}

// The raw signal of one layer, sample by sample.
class Source {
public:
    Source(const Layer& layer, double frequency, double touch, Random& random)
        : layer_(layer), random_(random) {
        const auto body = Bodies.find(layer.source);
        if (body == Bodies.end()) {
            wave_ = Waves.at(layer.source);
            return;
        }
        // "decay" is that of C5; lower notes ring longer, higher ones shorter.
        const double ring = layer.decay * std::clamp(std::sqrt(523.25 / frequency), 0.4, 1.8);
        double strength = 1;
        // The mallet never meets the same spot twice: each stroke mixes the tones a little differently.
        for (const Mode& mode : body->second) {
            const double spot = modes_.empty() ? 0 : random.between(-2.5, 2.5);
            const double ringing = ring * mode.decay * random.between(0.9, 1.1);
            modes_.push_back({mode.ratio * random.between(0.9988, 1.0012),
                              mode.gain * strength * brighter(touch, mode.ratio) * fromDecibel(spot),
                              std::pow(Silence, 1 / (ringing * Rate))});
            strength *= layer.bright;
        }
    }

    double next(double frequency, double seconds) {
        const double step = frequency / Rate;
        phase_ += step;
        if (!modes_.empty()) return struck(step);
        switch (wave_) {
            case Wave::noise:
                return random_.between(-1, 1);
            case Wave::triangle:
                return 4 * std::abs(phase_ - std::floor(phase_) - 0.5) - 1;
            case Wave::saw:
                return saw(phase_, step);
            case Wave::pulse:
                return saw(phase_, step) - saw(phase_ + layer_.width, step);
            case Wave::sine:
                break;
        }
        const double index =
            layer_.index == 0 ? 0 : layer_.index * std::pow(Silence, seconds / layer_.indexDecay);
        return std::sin(Tau * phase_ + index * std::sin(Tau * phase_ * layer_.ratio));
    }

private:
    double struck(double step) {
        double sum = 0;
        for (Mode& mode : modes_) {
            if (mode.gain < 1e-5 || step * mode.ratio > 0.4) continue;  // faded, or too high to be heard
            sum += mode.gain * std::sin(Tau * phase_ * mode.ratio);
            mode.gain *= mode.decay;
        }
        return sum;
    }

    const Layer& layer_;
    Random& random_;
    Wave wave_ = Wave::sine;
    double phase_ = 0;
    std::vector<Mode> modes_;  // here "decay" is the factor from sample to sample
};

// Two-pole filter in its state-variable form: it stays steady while its frequency moves.
class Filter {
public:
    enum Kind { Low, High, Band };

    double next(double in, Kind kind, double frequency, double q) {
        if (frequency != frequency_) g_ = std::tan(Tau / 2 * std::clamp(frequency / Rate, 0.0002, 0.45));
        frequency_ = frequency;
        const double band = (first_ + g_ * (in - second_)) / (1 + g_ * (g_ + 1 / q));
        const double low = second_ + g_ * band;
        first_ = 2 * band - first_;
        second_ = 2 * low - second_;
        return kind == Low ? low : kind == Band ? band / q : in - band / q - low;
    }

private:
    double frequency_ = -1, g_ = 0, first_ = 0, second_ = 0;
};

// Sixteen delay lines that feed each other; every trip through them comes back weaker and darker.
class Room {
public:
    explicit Room(double seconds) {
        const double size = std::clamp(std::sqrt(seconds / 1.6), 0.35, 1.3);
        for (std::size_t i = 0; i < Lines; ++i) {
            lines_[i].resize(static_cast<std::size_t>(Lengths[i] * size));
            keep_[i] = std::pow(Silence, static_cast<double>(lines_[i].size()) / (seconds * Rate));
        }
    }

    std::array<double, 2> next(double left, double right) {
        std::array<double, Lines> out{};
        for (std::size_t i = 0; i < Lines; ++i)
            out[i] = dark_[i] += 0.55 * (lines_[i][time_ % lines_[i].size()] * keep_[i] - dark_[i]);
        const std::array<double, 2> heard = {out[1] - out[4] + out[9] - out[14],
                                             out[2] - out[7] + out[8] - out[13]};
        // Mixes every line into every other, at equal strength.
        for (std::size_t half = 1; half < Lines; half *= 2)
            for (std::size_t i = 0; i < Lines; ++i)
                if (!(i & half)) out[i] += out[i | half], out[i | half] = out[i] - 2 * out[i | half];
        for (std::size_t i = 0; i < Lines; ++i)
            lines_[i][time_ % lines_[i].size()] = (i % 2 ? right : left) + out[i] / 4;
        ++time_;
        return heard;
    }

private:
    static constexpr std::size_t Lines = 16;
    static constexpr std::array<double, Lines> Lengths = {443,  557,  661,  773,  887,  997,  1109, 1229,
                                                          1361, 1481, 1613, 1741, 1877, 2011, 2153, 2297};
    std::array<Signal, Lines> lines_;
    std::array<double, Lines> keep_{}, dark_{};
    std::size_t time_ = 0;
};

}  // namespace

bool isSource(const std::string& name) { return Waves.contains(name) || Bodies.contains(name); }

Channels withRoom(Mix& mix, double space) {
    if (!mix.loop) mix.grow(mix.dry[0].size() + samples(space));
    Room room(space);
    Channels sound = mix.dry;
    for (int round = mix.loop ? 0 : 1; round < 2; ++round)
        for (std::size_t i = 0; i < sound[0].size(); ++i) {
            const std::array<double, 2> echo = room.next(mix.wet[0][i], mix.wet[1][i]);
            for (std::size_t side = 0; side < 2 && round == 1; ++side) sound[side][i] += echo[side];
        }
    return sound;
}

void Player::play(const Layer& layer, Note note) {
    note.time += layer.at;
    note.gain *= fromDecibel(layer.gain);
    note.pan = std::clamp(note.pan + layer.pan, -1.0, 1.0);
    note.room += layer.room;
    if (layer.scatter == 0) return playOnce(layer, note);
    for (int i = 0; i < layer.scatter; ++i) {
        const double when = (i + random_.between(0, 1)) / layer.scatter;
        Note copy = note;  // dense at first, then thinner; in a loop even
        copy.time += layer.scatterTime * (mix_.loop ? when : when * when);
        copy.shift *= std::pow(2.0, random_.between(-1, 1) * layer.scatterSpread / 12);
        copy.gain *= fromDecibel(random_.between(-10, 0));
        playOnce(layer, copy);
    }
}

void Player::playOnce(const Layer& layer, Note note) {
    if (isSource(layer.source)) return sound(layer, note);
    const auto voice = voices_.find(layer.source);
    if (voice == voices_.end()) throw std::runtime_error("unknown voice \"" + layer.source + "\"");
    note.gain *= voice->second.gain;
    note.frequency = layer.pitch.at(0, note.frequency) * std::exchange(note.shift, 1);
    note.length = std::max(note.length, layer.hold);
    for (const Layer& inner : voice->second.layers) {
        Note part = note;
        part.gain *= brighter(note.touch, inner.pitch.at(0, note.frequency) / note.frequency);
        play(inner, part);
    }
}

void Player::sound(const Layer& layer, const Note& note) {
    const bool isBody = Bodies.count(layer.source);  // fades by itself
    const double hold = layer.sustain ? std::max(0.0, note.length - layer.attack) : layer.hold;
    // What sustains through a whole loop has no start and no end. All its movements are rounded to whole
    // cycles, and it runs twice: only the second round, which continues the first, is heard.
    const bool endless = layer.sustain && mix_.loop && samples(note.length) >= mix_.loop;
    const double length = endless ? note.length : layer.attack + hold + layer.decay * (isBody ? 1.8 : 1);
    const auto closing = [&](double rate) { return endless ? std::round(rate * length) / length : rate; };
    const std::size_t start = samples(note.time), count = samples(length);
    const double angle = (note.pan + 1) * Tau / 8;  // as loud at the sides as in the middle
    const std::array<double, 2> sides = {note.gain * std::cos(angle), note.gain * std::sin(angle)};
    const double vibrato = Tau * closing(layer.vibratoRate), tremolo = Tau * closing(layer.tremoloRate);

    const auto valueOf = [&](const Curve& curve, double t) {
        return curve.at(t, note.frequency) * note.shift;
    };
    Source source(layer, valueOf(layer.pitch, 0), note.touch, random_);
    Filter low, high, band;
    const Random chance = random_;
    for (int round = endless ? 0 : 1; round < 2; ++round) {
        if (endless) random_ = chance;
        for (std::size_t i = 0; i < count; ++i) {
            const double t = static_cast<double>(i) / Rate;
            double frequency = closing(valueOf(layer.pitch, t));
            if (vibrato > 0) {
                const double swell = endless ? 1 : std::clamp((t - 0.1) / 0.2, 0.0, 1.0);  // it comes in late
                frequency *= 1 + layer.vibratoDepth * 0.0595 * swell * std::sin(vibrato * t);
            }
            double value = source.next(frequency, t);
            if (layer.drive > 0) value = std::tanh(value * layer.drive) / std::tanh(layer.drive);
            if (layer.band) value = band.next(value, Filter::Band, valueOf(*layer.band, t), layer.q);
            if (layer.low) value = low.next(value, Filter::Low, valueOf(*layer.low, t), layer.q);
            if (layer.high) value = high.next(value, Filter::High, valueOf(*layer.high, t), layer.q);
            if (tremolo > 0) value *= 1 - layer.tremoloDepth * (0.5 - 0.5 * std::sin(tremolo * t));
            if (!endless && t < layer.attack) value *= 0.5 - 0.5 * std::cos(Tau / 2 * t / layer.attack);
            const double fading = t - layer.attack - hold;
            if (!endless && !isBody && fading > 0) value *= std::pow(Silence, fading / layer.decay);
            if (round == 1) mix_.add(start + i, value, sides, note.room);
        }
    }
}

}  // namespace synth
