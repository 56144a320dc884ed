// Spoilt saved states and answers: the fuzzers begin with these, and what they find joins them.

#include <doctest/doctest.h>

#include <filesystem>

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

}  // namespace

TEST_CASE("a spoilt saved state does no harm") { tryAll(trySavedState, "tests/fuzz/states"); }
TEST_CASE("spoilt answers do no harm") { tryAll(tryServerAnswers, "tests/fuzz/answers"); }
