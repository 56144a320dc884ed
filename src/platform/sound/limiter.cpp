#include "platform/sound/limiter.h"

#include <algorithm>
#include <cmath>

namespace platform {

namespace {

// Of the gain, from one moment to the next: down in 3 ms, and up again in half a second. A jump would click.
constexpr std::size_t fall = 128;
constexpr float attack = 1.0F / fall;
constexpr float release = 1.0F / 22050;

}  // namespace

void Limiter::process(std::span<float> samples, std::size_t channels) {
    if (mix_.empty()) mix_.resize(fall * channels);
    mix_.insert(mix_.end(), samples.begin(), samples.end());
    allowed_.resize(mix_.size() / channels);
    float ahead = 1;
    for (std::size_t i = allowed_.size(); i-- > 0;) {
        float peak = ceiling;
        for (const float sample : std::span(mix_).subspan(i * channels, channels))
            peak = std::max(peak, std::abs(sample));
        allowed_[i] = ahead = std::min(ceiling / peak, ahead + attack);
    }
    for (std::size_t i = 0; i < samples.size(); ++i) {
        if (i % channels == 0) gain_ = std::min(allowed_[i / channels], gain_ + release);
        samples[i] = mix_[i] * gain_;
    }
    mix_.erase(mix_.begin(), mix_.end() - static_cast<std::ptrdiff_t>(fall * channels));
}

}  // namespace platform
