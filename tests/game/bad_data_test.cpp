// Spoilt saved states and answers: the fuzzers begin with these, and what they find joins them.

#include <doctest/doctest.h>

#include <filesystem>
#include <random>

#include "platform/app/files.h"
#include "support/data_trials.h"

namespace {

using Trial = void (*)(std::span<const std::uint8_t>);

void tryAll(Trial trial, const char* folder) {
    for (const auto& file : std::filesystem::directory_iterator(folder)) {
        CAPTURE(file.path().string());
        CHECK_NOTHROW(trial(*platform::Files::read(std::filesystem::absolute(file.path()))));
    }
}

/// Under the sanitizers a whole game takes the fuzzers seconds; here it is tried more often.
void tryByLot(Trial trial) {
    for (unsigned seed = 1; seed <= 150; ++seed) {
        CAPTURE(seed);
        std::mt19937 lot(seed);
        std::vector<std::uint8_t> bytes(100);
        for (std::uint8_t& byte : bytes) byte = static_cast<std::uint8_t>(lot());
        bytes[0] = seed % 2;
        CHECK_NOTHROW(trial(bytes));
    }
}

}  // namespace

TEST_CASE("a spoilt saved state does no harm") { tryAll(trySavedState, "tests/fuzz/states"); }
TEST_CASE("spoilt answers do no harm") { tryAll(tryServerAnswers, "tests/fuzz/answers"); }

TEST_SUITE("long") {
    TEST_CASE("saved states that are spoilt by lot") { tryByLot(trySavedState); }
    TEST_CASE("answers that are spoilt by lot") { tryByLot(tryServerAnswers); }
}
