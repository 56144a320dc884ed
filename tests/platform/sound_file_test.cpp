/*
 * Decodes a short recorded tone and checks length, pitch and looping by counting waves in the
 * samples, as compressed sound does not come back sample for sample. Data that is no sound must
 * yield the length 0.
 */
#include "platform/sound/sound_file.h"

#include <doctest/doctest.h>

#include "platform/app/files.h"

using platform::Mixer;

TEST_CASE("an MP3 sound has its length and its pitch, from any second on, and again and again") {
    constexpr double pitch = 440, length = 0.5;
    const auto file =
        std::make_shared<const platform::Bytes>(platform::Files::read("tests/platform/tone.mp3").value());
    CHECK(platform::secondsOfSound(file) == doctest::Approx(length).epsilon(0.02));

    const auto wavesIn = [](std::span<const float> samples) {
        // Samples of the sides alternate, so steps of Mixer::sides stay on the first one. A wave
        // is counted where it rises through zero.
        int waves = 0;
        for (std::size_t i = Mixer::sides; i < samples.size(); i += Mixer::sides)
            waves += samples[i - Mixer::sides] <= 0 && samples[i] > 0;
        return waves;
    };
    // A quarter of a second from 0.2 ends at 0.45, still inside the tone, so the buffer is filled
    // both times and holds about 110 waves.
    for (const double from : {0.0, 0.2}) {
        constexpr double seconds = 0.25;
        std::vector<float> samples(static_cast<std::size_t>(seconds * Mixer::rate) * Mixer::sides);
        CHECK(platform::streamSound(file, false, from)->read(samples) == samples.size());
        CHECK(wavesIn(samples) == doctest::Approx(seconds * pitch).epsilon(0.03));
    }
    // Three seconds hold the tone six times over: looped it fills them, played once it stays below
    // a fifth, 0.6 seconds.
    std::vector<float> samples(3 * Mixer::rate * Mixer::sides);
    CHECK(platform::streamSound(file, true, 0)->read(samples) == samples.size());
    CHECK(platform::streamSound(file, false, 0)->read(samples) < samples.size() / 5);
}

TEST_CASE("what is no sound has no length") {
    // The second text is the mark with which an Ogg page begins, with nothing behind it.
    for (const std::string text : {"", "OggS", "a page that was sent in the place of a sound"}) {
        CHECK(platform::secondsOfSound(std::make_shared<const platform::Bytes>(text.begin(), text.end())) ==
              0);
    }
}
