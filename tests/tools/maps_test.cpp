/*
 * Puts one wrong phrase at a time into a copy of the game's real settings and checks that
 * checkMaps names the slip. mistakesWith() makes the copy, replaces the phrase in the given files
 * and returns the complaints. The phrases are quoted from those settings letter for letter, so a
 * change there may call for a change here.
 */
#include "content/maps.h"

#include <doctest/doctest.h>

#include "platform/app/files.h"
#include "support/folder.h"

using namespace content;

namespace {

constexpr const char *rules = "offline/cms.json", *common = "settings/map/common.json";

/// What is wrong when these words stand in the place of the right ones.
std::vector<std::string> mistakesWith(const char* right, const char* wrong,
                                      std::initializer_list<std::string> files) {
    // Goes back to the default content folder, in case an earlier case has set another; checkMaps
    // is given that folder below.
    platform::Files::setContentFolder({});
    const test::Folder folder;
    const fs::path source = folder / "content";
    // Copying a single file does not create its parent folder, so this one has to exist
    // beforehand. It also creates the content folder above it.
    fs::create_directories(source / "offline");
    // The source path is relative, so the tests have to be run from the folder that holds
    // "content". Working on a copy leaves the real settings as they are and keeps one slip from
    // reaching the next.
    fs::copy("content/settings", source / "settings", fs::copy_options::recursive);
    fs::copy(fs::path("content") / rules, source / rules);
    for (const std::string& file : files)
        writeFile(source / file, replaceAll(readFile(source / file), right, wrong));
    std::vector<std::string> mistakes;
    checkMaps(source, platform::Files::contentFolder(), mistakes);
    return mistakes;
}

}  // namespace

TEST_CASE("a slip in the settings of a map is named with its file") {
    struct Slip {
        const char *file, *right, *wrong, *complaint;
    };
    constexpr const char *meadow = "settings/map/episode_1.json", *moon = "settings/moon/common.json",
                         *crater = "settings/moon/moon_episode_1.json";
    // A phrase is as long as it needs to be to hit the intended place, as with the "number" before
    // level_10. Renaming a level has two effects, tried separately: turning level_4 into level_5
    // leaves level_4 with no marker, and the reverse gives it two.
    const Slip slips[] = {
        {common, "map/hero.json", "map/heron.json", "is no layout"},
        {common, "map/raven.json", "map/ravens.json", "is no layout"},
        {common, "map/avatar_friend.json", "map/avatar_friends.json", "is no layout"},
        {common, R"("episode_3":)", R"("episode_7":)", "lacks its map"},
        {common, R"("episodes": {)", R"("episodes": {"episode_9": {},)", R"(is not in "gameplay_map")"},
        {"settings/lobby.json", R"("episode_2")", R"("episode_1")", "lacks a place on a continent"},
        {"settings/lobby.json", R"({"x": 110,)", R"({"left": 110,)", R"(cannot do this with "left")"},
        {meadow, R"("launcher_4")", R"("launcher_44")", "is not on the map"},
        {meadow, R"("level_4")", R"("level_14")", "stands for no level of episode_1"},
        {meadow, R"("level_4")", R"("level_5")", "has 0 markers"},
        {meadow, R"("level_5")", R"("level_4")", "has 2 markers"},
        {meadow, R"("number", "level": "level_10")", R"("number", "level": "level_11")",
         "stands for no level"},
        {meadow, R"("duration")", R"("seconds")", "none takes time"},
        {meadow, R"({"x": -160})", R"({"left": -160})", R"(cannot do this with "left")"},
        {meadow, R"({"x": 330})", R"({"play": [1]})", R"(cannot do this with "play")"},
        {"settings/metaGame.json", "[3, 4", "[2, 4", R"(has no "meta_2")"},
        {"settings/chicks.json", R"({"level": 7})", R"({"level": 7}, {"level": 8})", R"(has no "chick_2")"},
        {moon, "map/raven.json", "map/ravens.json", "is no layout"},
        {moon, R"("moon_episode_1":)", R"("moon_episode_7":)", "lacks its picture"},
        {crater, R"("crows_6")", R"("crows_7")", "is not on the moon"},
        {crater, R"("level": "moon_6")", R"("level": "moon_5")", "has no crow before it"},
        {crater, R"("level": "moon_6")", R"("level": "moon_6", "start": {"left": 1})", R"(with "left")"},
        {rules, R"("moon_5"])", R"("moon_5", "moon_6"])", "has no marker moon_6"},
        {rules, R"("puzzle_static": [)", R"("locked": {}, "puzzle_static": [)", "no \"puzzle_2\""},
    };
    for (const Slip& slip : slips) {
        const std::vector<std::string> mistakes = mistakesWith(slip.right, slip.wrong, {slip.file});
        INFO(std::string(slip.wrong));
        // An empty list means that the slip went unnoticed or that the phrase is no longer in the
        // file; front() must not be called then.
        REQUIRE(!mistakes.empty());
        // This holds for a slip in the offline rules as well: the complaint names the settings
        // that no longer agree with them.
        CHECK(mistakes.front().starts_with("content/settings/"));
        CHECK(mistakes.front() == doctest::Contains(slip.complaint));
    }
}

TEST_CASE("a new episode is told at once all that it lacks") {
    std::string all;
    // The closing quote belongs to the phrase, so names that merely begin with episode_1 are left
    // alone. Two files are changed together, to make the new episode known both to the rules and
    // to the map.
    for (const std::string& mistake : mistakesWith(R"("episode_1")", R"("episode_9")", {rules, common}))
        all += mistake + "\n";
    // A single run must report these together, so that nobody has to mend one thing and build
    // again to learn of the next.
    for (const std::string wanted :
         {"kits/backgrounds/episode_9.kit", "puzzle_episode_9.jpg", "map_lvl_episode_9",
          "puzzle_window_episode_9", "a place on a continent"})
        CHECK_MESSAGE(all.find(wanted) != std::string::npos, wanted);
}
