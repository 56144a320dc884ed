#pragma once

#include <span>
#include <vector>

namespace platform {

/// Turns the mix down for the moment in which many sounds fall together, so that it never clips. Everything
/// quieter passes as it is.
class Limiter {
public:
    static constexpr float ceiling = 0.89F;  // 1 dB below full scale

    /// The next samples of the mix, the channels of each moment side by side. They come out 3 ms late: it
    /// turns down before the loud moment is there.
    void process(std::span<float> samples, std::size_t channels);

private:
    std::vector<float> mix_;      // what has not come out yet
    std::vector<float> allowed_;  // the highest gain for each moment
    float gain_ = 1;
};

}  // namespace platform
