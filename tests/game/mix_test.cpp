/*
 * Sends the game's sound through SDL's disk driver into a file and reads the raw bytes back, to
 * check the loudness limit, the change to another device and the silence in the background. The
 * driver and its path are set in the environment before the output is opened. The player lives in
 * an inner block, so it is gone before the output is closed.
 */
#include <doctest/doctest.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <thread>

#include "game/sounds/sounds.h"
#include "platform/sound/limiter.h"
#include "support/player.h"
#include "tarvex/framework/audio/audio.h"

namespace {

/// A sound card that writes into a file.
void plugIn(const std::filesystem::path& file) {
    // The last argument replaces a value left by an earlier test. The environment belongs to the
    // whole process, so the setting outlives the test that made it.
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", file.c_str(), 1);
}

}  // namespace

TEST_CASE("what is too loud for the sound card does not clip") {
    const test::Folder folder;
    const std::filesystem::path heard = folder / "mix.raw";
    plugIn(heard);
    {
        Player player({.plays = false});
        REQUIRE(platform::SoundOutput::open());
        tarvex::Audio::play(game::Sounds::SOUND_BOOSTER_FLASK_EXPLOSION)->setVolume(4);
        player.wait(1);
        // 44100 floats are 176400 bytes: half a second of two channels at 44100 frames a second.
        constexpr std::size_t halfASecond = 44100 * sizeof(float);
        // Counted from the present size, so that what is written after the sound has started is in
        // the file too.
        const auto enough = std::filesystem::file_size(heard) + halfASecond;
        while (std::filesystem::file_size(heard) < enough)
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    platform::SoundOutput::close();

    const platform::Bytes bytes = platform::Files::read(heard).value();
    // The division drops an incomplete float at the end, and the copy avoids reading floats from
    // bytes that may not be aligned for them.
    std::vector<float> samples(bytes.size() / sizeof(float));
    std::memcpy(samples.data(), bytes.data(), samples.size() * sizeof(float));
    float peak = 0;
    for (const float sample : samples) peak = std::max(peak, std::abs(sample));
    // The peak must reach the ceiling as well as stay near it. A silent file has a peak of 0 and
    // fails.
    CHECK(peak == doctest::Approx(platform::Limiter::ceiling).epsilon(0.01));
}

TEST_CASE("when the sound card is pulled out, what plays goes on from the next one") {
    const test::Folder folder;
    const std::filesystem::path heard = folder / "next.raw";
    {
        Player player({.plays = false});
        const std::filesystem::path cable = folder / "cable";
        REQUIRE(::mkfifo(cable.c_str(), S_IRWXU) == 0);
        // The pipe needs a reader before it is opened for writing, or that opening would block.
        // O_NONBLOCK lets the reader itself open without waiting for a writer.
        const int card = ::open(cable.c_str(), O_RDONLY | O_NONBLOCK);
        plugIn(cable);
        REQUIRE(platform::SoundOutput::open());
        tarvex::Audio::play(game::Sounds::SOUND_BOOSTER_BEE_SWARM, true);
        // The next card is named before the first is closed. Closing the pipe's last reader makes
        // further writes fail, and the output then has to find the new path.
        plugIn(heard);
        ::close(card);
        const auto isHeard = [&] {
            const platform::Bytes bytes = platform::Files::read(heard).value_or(platform::Bytes());
            return std::ranges::any_of(bytes, [](const auto byte) { return byte != 0; });
        };
        // Tries for about five seconds of real time, and gives the game a turn in each round.
        for (int tries = 0; tries < 500 && !isHeard(); ++tries) {
            player.run(1);
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
        CHECK(isHeard());
    }
    platform::SoundOutput::close();
}

TEST_CASE("in the background the game is silent, and it goes on when it is back") {
    const test::Folder folder;
    const std::filesystem::path heard = folder / "away.raw";
    plugIn(heard);
    {
        Player player({.plays = false});
        REQUIRE(platform::SoundOutput::open());
        tarvex::Audio::play(game::Sounds::SOUND_BOOSTER_BEE_SWARM, true);
        const auto isHeardNow = [&] {
            // 4410 floats are a twentieth of a second. Looking at the tail alone tells what is
            // heard now from what was heard before, and a shorter file is taken whole.
            constexpr std::ptrdiff_t aMoment = 4410 * sizeof(float);
            const platform::Bytes bytes = platform::Files::read(heard).value_or(platform::Bytes());
            return std::any_of(bytes.end() - std::min(aMoment, std::ssize(bytes)), bytes.end(),
                               [](const auto byte) { return byte != 0; });
        };
        // Waits up to about five seconds without running the game, so the change has to reach the
        // file with no further step of it.
        const auto becomes = [&](bool loud) {
            for (int tries = 0; tries < 500 && isHeardNow() != loud; ++tries)
                std::this_thread::sleep_for(std::chrono::milliseconds(10));
            return isHeardNow() == loud;
        };
        player.wait(0.1);
        CHECK(becomes(true));
        player.application.stage().deactivated.dispatch();
        CHECK(becomes(false));
        player.application.stage().activated.dispatch();
        CHECK(becomes(true));
    }
    platform::SoundOutput::close();
}
