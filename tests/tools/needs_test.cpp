/*
 * Builds a small set of content in a workbench, then lets checkNeeds judge one .needs file after
 * another against what was built. The first file asks for things that are all there and must bring
 * no complaint; each row of the table asks for one thing that is missing or does not fit, and must
 * bring one line that begins with the file at fault. The library is opened once, so the cases
 * share it, and between them just src/hello.needs is written anew. The last step changes a built
 * settings file instead.
 */
#include "content/needs.h"

#include <doctest/doctest.h>

#include "support/workbench.h"

using namespace content;

TEST_CASE("what the code asks for in vain is told with the line that asks") {
    Workbench shop;
    shop.write("pictures/dot.svg", R"(<svg viewBox="0 0 9 9"><rect id="all" width="5" height="5"/></svg>)");
    // Two squares of 1600 cannot share a sheet of 2048 x 2048: side by side they need 3200, and
    // their areas come to 5,120,000 of 4,194,304. One alone takes 61 %, so the east and west kits
    // are built without a complaint and clash only when a sheet asks for both.
    shop.write("pictures/wall.svg",
               R"(<svg viewBox="0 0 1600 1600"><rect width="1600" height="1600"/></svg>)");
    shop.write("kits/a.kit", "dot = dot.svg\nhop = dot.svg#all*3\n");
    shop.write("kits/grounds/hill.kit", "dot = dot.svg\n");
    shop.write("kits/east.kit", "wall = wall.svg\n");
    shop.write("kits/west.kit", "wall = wall.svg\n");
    shop.write("texts/en.txt", "hello = Hello\n");
    shop.write("settings/lobby.json", R"({"meadow": {"fps": 30}})");
    shop.write("settings/unions.json", R"({"Small": ["kits/a.kit"]})");
    // The level has mode save and a type 0, so the rows below that bind kits/west to either of
    // them must complain about level_1.
    shop.write("levels/level_1.level", "mode save\nshots 9\ncolors 1\nstars 1 2 3\nG = type 0\ngrid\n a G\n");
    shop.write("layouts/hello.layout",
               "window HelloMediator\nkits kits/a\nlabel open 2\ndot pic dot\ninner clip\n    hop pic hop\n");
    // A mistake made here would mix with the complaints that the cases provoke.
    REQUIRE(shop.mistakes() == "");
    const Library library = openLibrary(shop.places, "en");

    // Joins both lists that checkNeeds returns, one complaint a line, so a case need not know
    // which list its complaint falls into.
    const auto complaints = [&](const std::string& needs) {
        writeFile(shop.folder / "src/hello.needs", needs);
        std::string all;
        const Needs found = checkNeeds(shop.folder / "src", shop.places.output, library);
        for (const auto* list : {&found.mistakes, &found.missing})
            for (const std::string& complaint : *list) all += complaint + "\n";
        return all;
    };
    // Under a window, hop is found without naming inner, the clip that holds it. A composition
    // wants the nesting spelled out: the row that puts hop directly under hello must fail.
    CHECK(complaints(R"(
text hello
kit kits/{a,east}
item kits/a dot hop*3
file settings/lobby.json
settings settings/lobby.json meadow.fps
composition hello frames 2 labels open
    dot    pic
    inner  clip
        hop  seq frames 3
window HelloMediator
    hop  anim
sheet Walls
    always kits/east
)") == "");

    for (const auto& [line, complaint] : std::vector<std::pair<std::string, const char*>>{
             {"text goodbye", "texts/en.txt has no \"goodbye\""},
             {"kit kits/b", "kits/b.kit"},
             {"item kits/a spot", "kits/a has no spot"},
             {"item kits/grounds/* spot", "kits/grounds/hill has no spot"},
             {"item kits/a hop*4", "must be a sequence of 4 frames"},
             {"file settings/map.json", "settings/map.json"},
             {"particles effects/dust", "particles/effects/dust.particles"},
             {"font Text_30", "the font Text_30"},
             {"sound sounds/balls/pop", "the sound sounds/balls/pop"},
             {"settings settings/lobby.json meadow.loop", "has no \"meadow.loop\""},
             {"composition goodbye", "layouts/goodbye.layout"},
             {"composition hello frames 3", "has 2 frames"},
             {"composition hello labels open,shut", "has no label \"shut\""},
             {"composition hello\n    hop seq", "has no child \"hop\""},
             {"composition hello\n    dot clip", "hello.dot is a pic"},
             {"composition hello\n    inner clip\n        hop seq frames 4", "has 3 frames"},
             {"window GoodbyeMediator", "\"window GoodbyeMediator\""},
             {"window HelloMediator\n    spot pic", "has no child \"spot\""},
             {"sheet Walls\n    always kits/east kits/west", "do not fit one sheet"},
             {"sheet Walls\n    always kits/east\n    type 0 kits/west", "do not fit one sheet in level_1"},
             {"sheet Walls\n    always kits/east\n    mode save kits/west",
              "do not fit one sheet in level_1"}}) {
        CAPTURE(line);
        const std::string all = complaints(line + "\n");
        CHECK(all.starts_with("src/hello.needs:"));
        CHECK(all == doctest::Contains(complaint));
        // One line break means one complaint, so a slip may not drag others along that merely
        // follow from it.
        CHECK(std::ranges::count(all, '\n') == 1);
    }
    // The union is changed in the output and the needs are empty, so this complaint comes from the
    // built settings alone.
    writeFile(shop.places.output / "settings/unions.json", R"({"Both": ["kits/east.kit", "kits/west.kit"]})");
    CHECK(complaints("") == doctest::Contains("the kits of \"Both\" do not fit one sheet"));
}
