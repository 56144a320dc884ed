// ./play --level FILE

#include <doctest/doctest.h>

#include <fstream>
#include <string>

#include "support/folder.h"
#include "support/server_process.h"

namespace {

// Starts the real program with a faulty level file for each case, and expects one line that names
// the file and the mistake, then exit code 1. levelOf builds the JSON text around the balls
// without checking them, so that a case can break the syntax, a value or the list itself.
std::string levelOf(const std::string& mode, int shots, const std::string& balls, int colors = 3) {
    return R"({"level": {"gaps": 11, "starlevel": [1, 2, 3], "mode": ")" + mode + R"(", "queue": )" +
           std::to_string(shots) + R"(, "randomColors": )" + std::to_string(colors) + R"(, "graph": [)" +
           balls + "]}}";
}

}  // namespace

TEST_CASE("whoever draws a level hears in one line what is wrong with it") {
    const std::string ball = R"({"type": 1, "color": 0, "x": 3, "y": 2})";
    // Two balls without a comma spoil the JSON; the same two with a comma are readable and reach
    // the check for shared places.
    const struct {
        std::string file;
        const char* complaint;
    } cases[] = {
        {levelOf("classic", 5, ball + ball), "is no JSON: at line 1, "},
        {R"({"level": {"gaps": 11}})", ": \"graph\" is missing"},
        {levelOf("classic", 5, "7"), "\"graph\" must be a list of balls"},
        {levelOf("clasic", 5, ball), "mode clasic"},
        {levelOf("classic", 0, ball), "\"queue\""},
        {levelOf("classic", 5, ball + ", " + ball), "two balls share a place, line=2 order=3"},
        {levelOf("classic", 5, ball, 6), "there are only 5 colours"},
    };
    const test::Folder folder;
    const std::string file = folder / "mine.json";
    for (const auto& level : cases) {
        CAPTURE(level.complaint);
        // The stream lives for this statement alone, so the file is replaced, written and closed
        // before the program opens it.
        std::ofstream(file) << level.file;
        test::Process game({test::buildFolder() / "src/zovedu-reduzu", "--level", file});
        const std::string line = game.readLine();
        CHECK(line.starts_with(file));
        CHECK(line == doctest::Contains(level.complaint));
        // An empty second line shows that nothing follows the complaint.
        CHECK(game.readLine().empty());
        CHECK(game.exitCode() == 1);
    }
}
