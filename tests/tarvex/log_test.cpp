/*
 * Tries the log from its two ends: commands typed on the stage, and lines written to standard
 * error. The first test sends key events one by one, the second puts a file in the terminal's
 * place for two calls and reads it afterwards.
 */
#include "tarvex/utils/log.h"

#include <doctest/doctest.h>
#include <fcntl.h>
#include <unistd.h>

#include "platform/app/files.h"
#include "platform/console/console.h"
#include "support/folder.h"

TEST_CASE("the word that opens and closes the console is no part of its command line") {
    const test::QuietLog restored;
    const auto stage = platform::make<platform::NativeStage>();
    tarvex::log::startOnScene(*stage, "owl");
    int runs = 0;
    tarvex::log::addSlashCommand("hi", platform::Callback<>::unowned([&] { ++runs; }));
    // The word comes three times, so the console opens, closes and opens again before the command.
    // Letters left over from the word would stand before the slash and spoil it. Return is sent
    // with its key code and no character.
    for (const char letter : std::string_view("owlowlowl/hi\r"))
        stage->keyDown.dispatch({letter, letter == '\r' ? 0 : static_cast<char32_t>(letter)});
    CHECK(runs == 1);
}

TEST_CASE("errors reach the terminal, but not those of requests to a server") {
    const test::Folder folder;
    // The copy of the terminal's descriptor is the only way back once the file has taken its
    // number.
    const int terminal = dup(STDERR_FILENO), file = creat((folder / "told").c_str(), 0600);
    dup2(file, STDERR_FILENO);
    tarvex::log::errorch(tarvex::LogChannel::HTTP, "no answer");
    tarvex::log::error("a fault");
    // Put back before the checks, so that later output reaches the terminal again; the two spare
    // descriptors are then closed.
    dup2(terminal, STDERR_FILENO);
    close(file);
    close(terminal);

    const std::string told(platform::textOf(platform::Files::read(folder / "told").value()));
    CHECK(told == doctest::Contains("a fault"));
    CHECK(told != doctest::Contains("no answer"));
}
