#include "platform/sound/limiter.h"

#include <algorithm>
#include <cmath>

namespace platform {

namespace {

// Of the gain, from one moment to the next: down in 3 ms, and up again in half a second. A jump would click.
constexpr float attack = 1.0F / 128;
constexpr float release = 1.0F / 22050;

}  // namespace

void Limiter::process(std::span<float> samples, std::size_t channels) {
    allowed_.resize(samples.size() / channels);
    float ahead = 1;
    for (std::size_t i = allowed_.size(); i-- > 0;) {
        float peak = ceiling;
        for (const float sample : samples.subspan(i * channels, channels))
            peak = std::max(peak, std::abs(sample));
        allowed_[i] = ahead = std::min(ceiling / peak, ahead + attack);
    }
    for (std::size_t i = 0; i < allowed_.size(); ++i) {
        gain_ = std::min(allowed_[i], gain_ + release);
        for (float& sample : samples.subspan(i * channels, channels)) sample *= gain_;
    }
}

}  // namespace platform
