#include <doctest/doctest.h>

#include <filesystem>
#include <fstream>
#include <sstream>

#include "support/level_trial.h"

// Whatever once broke the reader or the engine: each is built or refused.
TEST_CASE("levels from outside do no harm") {
    for (const auto& file : std::filesystem::directory_iterator("tests/fuzz/levels")) {
        CAPTURE(file.path().string());
        std::ostringstream text;
        text << std::ifstream(file.path(), std::ios::binary).rdbuf();
        const std::string refusal = tryLevel(text.str());
        CHECK(refusal.empty() == file.path().filename().string().starts_with("good"));
    }
}
