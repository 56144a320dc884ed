#include "tarvex/utils/log.h"

#include <doctest/doctest.h>

#include "platform/console/console.h"
#include "support/folder.h"

TEST_CASE("the word that opens and closes the console is no part of its command line") {
    const test::QuietLog restored;
    const auto stage = platform::make<platform::NativeStage>();
    tarvex::log::startOnScene(*stage, "owl");
    int runs = 0;
    tarvex::log::addSlashCommand("hi", platform::Callback<>::unowned([&] { ++runs; }));
    for (const char letter : std::string_view("owlowlowl/hi\r"))
        stage->keyDown.dispatch({letter, letter == '\r' ? 0 : static_cast<char32_t>(letter)});
    CHECK(runs == 1);
}
