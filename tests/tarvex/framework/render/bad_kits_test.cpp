#include <doctest/doctest.h>

#include <filesystem>

#include "platform/app/files.h"
#include "support/kit_trial.h"

// Whatever could break the reader: each is drawn or refused.
TEST_CASE("pre-rasterised files from outside do no harm") {
    for (const auto& file : std::filesystem::directory_iterator("tests/fuzz/kits")) {
        CAPTURE(file.path().string());
        CHECK(tryKit(platform::Files::read(file.path()).value()) ==
              file.path().filename().string().starts_with("good"));
    }
}
