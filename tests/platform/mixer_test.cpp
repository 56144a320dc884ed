/*
 * Runs voices with constant tones through the mixer, so a sample of the mix shows the sum of the
 * volumes directly. After a first check of the sum, the output is gathered in one long record, and
 * its largest step between neighbours shows whether anything jumped.
 */
#include "platform/sound/mixer.h"

#include <doctest/doctest.h>

#include <algorithm>
#include <cmath>

using platform::Mixer;
using platform::Voice;

namespace {

/// A steady tone of a given length in samples.
class Steady final : public platform::SampleSource {
public:
    explicit Steady(std::size_t length) : left_(length) {}
    // Returns fewer samples than asked for once the tone runs out, and then 0.
    std::size_t read(std::span<float> samples) override {
        const std::size_t count = std::min(samples.size(), left_);
        std::fill_n(samples.begin(), count, 1.0F);
        left_ -= count;
        return count;
    }

private:
    std::size_t left_;
};

}  // namespace

TEST_CASE("the mixer adds up what sounds, lets go of what has ended, and never jumps") {
    Mixer mixer;
    std::vector<float> mix(2000);
    const auto voice = std::make_shared<Voice>(std::make_unique<Steady>(1'000'000), 1);
    voice->setVolume(0.5);  // before it is first heard: it begins so
    mixer.add(voice);
    mixer.add(std::make_shared<Voice>(std::make_unique<Steady>(1000), 0.25));
    mixer.next(mix);
    // 0.5 and 0.25 add up to 0.75 until the short voice ends after 1000 samples.
    CHECK((mix.front() == 0.75F && mix[999] == 0.75F && mix[1000] == 0.5F));

    // Begins after the first mix, whose drop from 0.75 to 0.5 is the source's own end.
    std::vector<float> heard;
    const auto listen = [&] {
        mixer.next(mix);
        heard.insert(heard.end(), mix.begin(), mix.end());
    };
    listen();
    voice->setVolume(1);
    listen();
    CHECK(heard.back() == 1);
    voice->fade(0.1);
    for (int i = 0; i < 5; ++i) listen();
    CHECK(heard.back() == 0);
    const auto next = std::make_shared<Voice>(std::make_unique<Steady>(1'000'000), 1);
    // Without this the voice would come in at full volume, a step of 1.
    next->beginSoftly();
    mixer.add(next);
    listen();
    CHECK(heard.back() == 1);
    float steepest = 0;
    for (std::size_t i = 1; i < heard.size(); ++i)
        steepest = std::max(steepest, std::abs(heard[i] - heard[i - 1]));
    CHECK(steepest < 0.01F);
}
