/*
 * Sums the voices into one buffer: each reads its source into a shared spare buffer and adds it,
 * scaled by its gliding volume, and is dropped once it answers false. The mutex guards the list,
 * while the settings of a voice are atomics that change without it.
 */
#include "platform/sound/mixer.h"

#include <algorithm>

namespace platform {

namespace {

constexpr float usualGlide = 1.0F / 441;  // from silence to full volume in 10 ms

}  // namespace

Voice::Voice(std::unique_ptr<SampleSource> source, double volume)
    : source_(std::move(source)), wanted_(static_cast<float>(volume)), glide_(usualGlide) {}

void Voice::fade(double seconds) {
    // Half volume over 0.3 s gives steps of 0.5 / 13230. The floor keeps them above zero when the
    // wanted volume is already zero, or the voice would never reach silence.
    glide_ = std::max(wanted_.load(), 0.01F) / static_cast<float>(seconds * Mixer::rate);
    wanted_ = 0;
    fading_ = true;
}

bool Voice::addTo(std::span<float> mix, std::span<float> spare) {
    const std::size_t count = source_->read(spare);
    const float wanted = wanted_, glide = glide_;
    if (volume_ < 0) volume_ = wanted;
    for (std::size_t i = 0; i < count; i += Mixer::sides) {
        volume_ += std::clamp(wanted - volume_, -glide, glide);
        for (std::size_t side = 0; side < Mixer::sides; ++side) mix[i + side] += spare[i + side] * volume_;
    }
    // Zero is met exactly, for the clamp lets the last step be all that remains.
    return count == mix.size() && !(fading_ && volume_ == 0);
}

void Mixer::add(std::shared_ptr<Voice> voice) {
    const std::lock_guard lock(mutex_);
    voices_.push_back(std::move(voice));
}

void Mixer::clear() {
    const std::lock_guard lock(mutex_);
    voices_.clear();
}

void Mixer::next(std::span<float> mix) {
    std::ranges::fill(mix, 0.0F);
    const std::lock_guard lock(mutex_);
    spare_.resize(mix.size());
    std::erase_if(voices_, [&](const auto& voice) { return !voice->addTo(mix, spare_); });
}

}  // namespace platform
