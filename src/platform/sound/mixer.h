#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

namespace platform {

/// Gives out a sound piece by piece, left and right side by side.
class SampleSource {
public:
    virtual ~SampleSource() = default;
    /// Fills in the next samples. Answers how many: fewer than there is room for when the sound is over.
    virtual std::size_t read(std::span<float> samples) = 0;
};

/// A sound on its way to the loudspeaker. It is turned up and down on the main thread and read by whoever
/// mixes; its volume glides, for a jump would click.
class Voice {
public:
    Voice(std::unique_ptr<SampleSource> source, double volume);

    /// Before it is added: a sound that is entered amid its notes would begin with a click.
    void beginSoftly() { volume_ = 0; }
    void setVolume(double volume) { wanted_ = static_cast<float>(volume); }
    double volume() const { return wanted_; }
    /// Dies away within so many seconds, and is over.
    void fade(double seconds);

    /// Adds its next samples to the mix; false when it is over. `spare` is as long as the mix.
    bool addTo(std::span<float> mix, std::span<float> spare);

private:
    std::unique_ptr<SampleSource> source_;
    std::atomic<float> wanted_;
    std::atomic<float> glide_;  // the most that the volume changes from one moment to the next
    std::atomic<bool> fading_ = false;
    float volume_ = -1;  // not heard yet: it begins at the volume that is wanted then
};

/// Adds up all that sounds now.
class Mixer {
public:
    static constexpr int rate = 44100;
    static constexpr std::size_t sides = 2;

    void add(std::shared_ptr<Voice> voice);
    void clear();
    /// The next samples of the mix, however loud. Any thread may ask for them.
    void next(std::span<float> mix);

private:
    std::mutex mutex_;
    std::vector<std::shared_ptr<Voice>> voices_;
    std::vector<float> spare_;
};

}  // namespace platform
