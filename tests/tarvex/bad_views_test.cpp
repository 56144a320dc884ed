/*
 * Gives each file in tests/fuzz/views to `tryView` and judges the answer by the file's name:
 * "good" must bring no refusal, "bad" must bring one, and any other name only has to get through
 * the trial.
 */
#include <doctest/doctest.h>

#include <filesystem>

#include "platform/app/files.h"
#include "support/view_trial.h"

TEST_CASE("files of views are shown or refused, whatever is in them") {
    for (const auto& file : std::filesystem::directory_iterator("tests/fuzz/views")) {
        const std::string name = file.path().filename().string();
        CAPTURE(name);
        const auto bytes = platform::Files::read(file.path());
        REQUIRE(bytes);
        const std::string refusal = tryView({reinterpret_cast<const char*>(bytes->data()), bytes->size()});
        if (name.starts_with("good")) CHECK(refusal == "");
        if (name.starts_with("bad")) CHECK(refusal != "");
    }
}
