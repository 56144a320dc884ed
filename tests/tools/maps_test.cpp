#include "content/maps.h"

#include <doctest/doctest.h>

#include "platform/app/files.h"
#include "support/folder.h"

using namespace content;

TEST_CASE("a slip in the settings of a map is named with its file") {
    struct Slip {
        const char *file, *right, *wrong, *complaint;
    };
    constexpr const char *common = "settings/map/common.json", *meadow = "settings/map/episode_1.json";
    const Slip slips[] = {
        {common, "map/hero.json", "map/heron.json", "is no layout"},
        {common, R"("episode_3":)", R"("episode_7":)", "lacks its map"},
        {common, R"("episodes": {)", R"("episodes": {"episode_9": {},)", R"(is not in "gameplay_map")"},
        {"settings/lobby.json", R"("episode_2")", R"("episode_1")", "lacks a place on a continent"},
        {meadow, R"("launcher_4")", R"("launcher_44")", "is not on the map"},
        {meadow, R"("level_4")", R"("level_14")", "stands for no level of episode_1"},
        {meadow, R"("level_4")", R"("level_5")", "has 0 markers"},
        {meadow, R"("level_5")", R"("level_4")", "has 2 markers"},
        {meadow, R"("duration")", R"("seconds")", "none takes time"},
        {meadow, R"({"x": -160})", R"({"left": -160})", R"(cannot do this with "left")"},
        {"settings/metaGame.json", "[3, 4", "[2, 4", R"(has no "meta_2")"},
        {"offline/cms.json", R"("puzzle_static": [)", R"("locked": {}, "puzzle_static": [)",
         "no \"puzzle_2\""},
    };
    platform::Files::setContentFolder({});
    for (const Slip& slip : slips) {
        const test::Folder folder;
        const fs::path source = folder / "content";
        writeFile(source / "offline/cms.json", readFile("content/offline/cms.json"));
        fs::copy("content/settings", source / "settings", fs::copy_options::recursive);
        writeFile(source / slip.file, replaceAll(readFile(source / slip.file), slip.right, slip.wrong));

        std::vector<std::string> mistakes;
        checkMaps(source, platform::Files::contentFolder(), mistakes);
        INFO(std::string(slip.wrong));
        REQUIRE(!mistakes.empty());
        CHECK(mistakes.front().starts_with("content/settings/"));
        CHECK(mistakes.front().find(slip.complaint) != std::string::npos);
    }
}
