/*
 * Takes the game's real rules, puts one slip at a time into a copy and expects checkRules to name
 * the file and the reason. A row gives a fragment of the true text and what replaces it, so the
 * table also shows which promises between the rules, the levels and the settings are kept under
 * watch. Each slip gets a fresh folder with five files, of which one is spoilt; the names of the
 * levels are gathered once and shared by all slips.
 */
#include "content/rules.h"

#include <doctest/doctest.h>

#include "support/folder.h"

using namespace content;

TEST_CASE("a slip in the game's own rules is named with its file") {
    // `file` must be one of the five that the loop below copies, or the slip never gets into the
    // folder. `complaint` is a part of the message, not the whole of it.
    struct Slip {
        const char *file, *right, *wrong, *complaint;
    };
    constexpr const char* rules = "offline/cms.json";
    // `right` has to agree with the file letter by letter, line breaks and indents included, so a
    // new layout of cms.json can break a row. If it is not found the text stays as it is, and the
    // row tests nothing. The spoilt text must still be JSON: the row that empties a gate renames
    // the old one to "former" instead of cutting it, and the row that adds a feather closes one
    // reward and opens the next, so that the braces still match. An empty `wrong` takes the
    // fragment out.
    const Slip slips[] = {
        {rules, R"("level_60", "puzzle")", R"("level_0", "puzzle")", "has no file in content/levels"},
        {rules, R"("after_level": "level_10")", R"("after_level": "level_0")", "is in no episode"},
        {rules, R"("episodeAlias": "episode_4")", R"("episodeAlias": "episode_0")", "is no episode"},
        {rules, R"("type": "discount_bank")", R"("type": "discount")", "is no kind of reward"},
        {rules, R"("count": 1, "alias": "Panda_bubble")", R"("count": 1, "alias": "Panda")", "not among the"},
        {rules, R"(24, "alias": "puzzle_3_24")", R"(23, "alias": "puzzle_3_24")", "24 puzzle pieces"},
        {rules, R"("stars": 42)", R"("stars": 99)", "more stars than episode_4"},
        {rules, R"("unlock": "level_6")", R"("unlock": "level_7")", "teaches a booster that is still locked"},
        {rules, R"("count": 2, "alias": "Penguin_bubble")", R"("count": 2, "alias": "Hedgehog_Bubble")",
         R"("Hedgehog_Bubble" of "zq_offer_group_2" opens only after level_22)"},
        {rules, R"("stars": 18)", R"("stars": 15)", R"(of "episode_bonus_levels" opens only after level_6)"},
        {rules, R"("episodeAlias": "episode_2", "alias": "level_24")",
         R"("episodeAlias": "episode_2", "alias": "level_16")", R"(of "tucan" opens only after level_17)"},
        {rules, R"("dailymin": 5)", R"("dailymin": 3)", R"(of "daily" opens only after level_4)"},
        {rules, R"("after_level": "level_10")", R"("after_level": "level_8")", R"(of "fortuna" opens only)"},
        {"settings/practice_events.json", "Turtle_Bubble", "Penguin_bubble", R"(of "prizes" opens only)"},
        {"settings/practice_tasks.json", "Frog_Bubble", "Penguin_bubble", R"(of "rewards" opens only)"},
        {rules, R"("go_to_world_map")", R"("go_to_map")", "does not lead to the planet"},
        {rules, R"("attempt": 4)", R"("attempt": 5)", "has no price 4"},
        {rules, R"("storeId": "lifeoffer",)", R"("storeId": "other",)", "is on sale, but not in"},
        {rules, R"("storeId": "zq_1h_unlim")", R"("storeId": "other")", "is on sale, but not in"},
        {rules, R"("episode_4")", R"("episode_6")", "stands where episode_4 is due"},
        {rules, R"("moon_7", "moon_8")", R"("moon_8", "moon_7")", "stands where moon_7 is due"},
        {rules, R"("locked": {)", R"("locked": {"options": []}, "former": {)", "gate that nobody can open"},
        {rules, R"("interval": 14400)", R"("interval": 0)", R"(has no "interval")"},
        {rules, R"("order": 2, "cost": 15)", R"("order": 4, "cost": 15)", "otherwise than 1, 2, 3"},
        {rules, R"("puzzle_static": [)", R"("locked": {"options": []}, "puzzle_static": [)",
         "nobody can open"},
        {rules, R"({"type": "unlimit_life", "count": 60}
)",
         R"({"type": "feather", "count": 60}
)",
         "is not paid by the treasure of moon_episode_2"},
        {rules, R"("moon_5"],
                "rewards": [)",
         R"("moon_5"],
                "rewards": [{"type": "coins", "count": 1}, {"type": "coins", "count": 2}, {"type": "life", "count": 3},)",
         "has more rewards than its window can show"},
        {rules, R"("discount_bank", "count": 86400)",
         R"("coins", "count": 5}, {"type": "feather", "count": 5)", "pays only the first reward of level_20"},
        {rules, R"("storeId": "zq_bank_group_1", "cost": "0.99", "rewards": [{"type": "coins", "count": 30)",
         R"("storeId": "zq_bank_group_1", "cost": "0.99", "rewards": [{"type": "coins", "count": 3)",
         "shows 30 coins, and gives 3 coins"},
        {rules, R"("aliasLvl": "bonus_level_2")", R"("aliasLvl": "bonus_level_1")", "has two places"},
        {rules, R"("levels": ["moon_1", "moon_2", "moon_3", "moon_4", "moon_5"])", R"("levels": [])",
         "has no levels"},
        {rules, R"("moon_level": "moon_4")", R"("moon_level": "moon_94")", "is in no episode"},
        {rules, R"("puzzle_static": [)",
         R"("locked": {"options": [{"type": "coins", "object": {"cost": 5}}]}, "puzzle_static": [)",
         "leads nowhere"},
        {rules, R"("cost": 45)", R"("cost": 0)", R"(has no "cost")"},
        {rules, R"("type": "time", "object")", R"("type": "wait", "object")",
         R"(cannot be opened by "wait")"},
        {rules,
         R"({"type": "friend", "object": {"position": 24, "alias": "puzzle_3_24", "order": 3, "cost": 15}},)",
         "", "opens for three friends"},
        {rules, R"("special_balls": [{"alias": "Frog_Bubble")", R"("special_balls": [{"alias": "Frog")",
         "not among the"},
        {rules, R"([{"type": "coins", "count": 15})", R"([{"type": "coins", "count": 0})", "cannot be paid"},
        {rules, R"("alias": "episode_1", "stars": 15)", R"("alias": "episode_1", "stars": 31)",
         "more stars than episode_1"},
        {rules, R"("zq_bank_group_2", "cost": "2.99")", R"("zq_bank_group_2", "cost": "1.99")",
         "has another price"},
        {rules, R"({"alias": "zq_offer_group_2", "seconds")", R"({"alias": "zq_offer_group_9", "seconds")",
         "takes turns, but is no offer"},
        {rules, R"("moon_episode_1", "stars")", R"("moon_episode_7", "stars")", "is no episode"},
        {"settings/metaGame.json", R"("availableFrom": 4,)", R"("availableFrom": 5,)",
         "another price or level"},
        {"settings/metaGame.json", R"("id": 3, "episode": "episode_1")", R"("id": 3, "episode": "episode_2")",
         "opens outside its episode"},
        {rules, R"("slots": [)", R"("slots": [{"num": 9},)", "has not eight slots"},
        {"settings/metaGame.json", R"("cost": 0)", R"("cost": 1)", "another price or level"},
        {"settings/chicks.json", R"("level": 7)", R"("level": 12)", "does not hold level_12"},
    };
    platform::Value designs;
    // The key is the file name without its ending, so level_60.level becomes "level_60". Only the
    // keys carry meaning; the value is true throughout.
    for (const auto& file : fs::directory_iterator("content/levels"))
        designs.set(file.path().stem().string(), true);

    for (const Slip& slip : slips) {
        // The folder is new for each slip, so no earlier slip can be the cause of a complaint.
        const test::Folder folder;
        // A std::string, not a const char*: the comparison below must look at the letters, since
        // the rows spell out their paths and two equal literals need not share an address.
        for (const std::string file : {rules, "settings/metaGame.json", "settings/chicks.json",
                                       "settings/practice_events.json", "settings/practice_tasks.json"}) {
            const std::string text = readFile(fs::path("content") / file);
            // The other four files are copied unchanged, because many rules hold between files: a
            // price in metaGame.json is compared with the one in cms.json, for example.
            writeFile(folder / "content" / file,
                      file == slip.file ? replaceAll(text, slip.right, slip.wrong) : text);
        }
        std::vector<std::string> mistakes;
        checkRules(folder / "content", designs, mistakes);
        INFO(std::string(slip.wrong));
        // REQUIRE ends the test here, as front() of an empty vector is undefined.
        REQUIRE(!mistakes.empty());
        // Only the first mistake is looked at. One wrong name can break several rules at once, so
        // the order in which checkRules tells its mistakes matters: the complaint of the row has
        // to come first.
        CHECK(mistakes.front().starts_with(std::string("content/") + slip.file + ":"));
        CHECK(mistakes.front() == doctest::Contains(slip.complaint));
    }
}
