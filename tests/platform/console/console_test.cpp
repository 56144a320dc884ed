/*
 * Types lines into a console by sending key presses to its stage, then compares what a small
 * command owner has written down. The steps share one console, so its visibility, its command-line
 * permission and its printed text carry over from one step to the next.
 */
#include "platform/console/console.h"

#include <doctest/doctest.h>

#include "support/folder.h"

using namespace platform;

namespace {

struct Cheat : Object {
    std::string got;
    void add(const std::string& arguments) { got += "add(" + arguments + ")"; }
    void win() { got += "win"; }
    void fail() { throw std::runtime_error("no"); }
};

}  // namespace

TEST_CASE("typed lines run commands") {
    const test::QuietLog quiet;
    const Ref<NativeStage> stage = make<NativeStage>();
    const Ref<Console> console = make<Console>(*stage);
    const Ref<Cheat> cheat = make<Cheat>();
    console->addSlashCommand("add", {cheat.get(), &Cheat::add});
    // The closing false holds /win back: it records nothing in the table below and runs only after
    // allowCommandLine(true).
    console->addSlashCommand("win", {cheat.get(), &Cheat::win}, "wins", false);
    console->addSlashCommand("fail", {cheat.get(), &Cheat::fail});
    console->setVisible(true);

    const auto type = [&](std::string_view text) {
        for (const char c : text) stage->keyDown.dispatch(KeyPress{c, static_cast<char32_t>(c)});
        // Key 13, which carries no character, ends the line and runs it.
        stage->keyDown.dispatch(KeyPress{13, 0});
    };
    const struct {
        std::string line, got;
    } cases[] = {{"/add 5 coins", "add(5 coins)"},    {"/add", "add()"},
                 {"/add 1; /add 2;", "add(1)add(2)"}, {"/win", ""},
                 {"/fail; /add 3", "add(3)"},         {"/unknown; /add 4", ""}};
    for (const auto& [line, got] : cases) {
        CAPTURE(line);
        cheat->got.clear();
        type(line);
        CHECK(cheat->got == got);
    }
    cheat->got.clear();
    console->allowCommandLine(true);
    type("/win");
    CHECK(cheat->got == "win");
    // Key 38 brings back the line typed last, so key 13 runs /win again.
    stage->keyDown.dispatch(KeyPress{38, 0});
    stage->keyDown.dispatch(KeyPress{13, 0});
    CHECK(cheat->got == "winwin");

    console->setVisible(false);
    // A hidden console takes no keys, so the record stays as it was.
    type("/win");
    CHECK(cheat->got == "winwin");
    CHECK(console->allText() == doctest::Contains("> /add 5 coins\n"));
}
