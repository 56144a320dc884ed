/*
 * Spoils the news and the two task files of the real content one spot at a time, and expects
 * checkNews to tell each slip with the file it stands in. The slips are judged against the game's
 * built content and one library opened before the loop, while the spoilt files lie in a fresh
 * folder for each slip.
 */
#include "content/news.h"

#include <doctest/doctest.h>

#include "content/build.h"
#include "platform/app/files.h"
#include "support/folder.h"

using namespace content;

TEST_CASE("news and tasks that name what does not exist are told with their line") {
    constexpr const char *news = "offline/first_auth.json", *tasks = "settings/daily_quests.json",
                         *givenTasks = "settings/practice_tasks.json";
    struct Slip {
        // A row that leaves out the file means the news.
        const char *right, *wrong, *complaint, *file = news;
    };
    const Slip slips[] = {
        {"MapMediator", "MopMediator", "is no screen or window"},
        {"FonMediator", "FanMediator", "is no screen or window"},
        {"news_bonus_level_title", "news_bonus_title", "is no text"},
        {"news_bonus_level_description", "news_bonus_text", "is no text"},
        {"treasure$chest_2_open", "treasure$chest_9", "is no picture"},
        {"kits/treasure.kit/kit$treasure$chest_2_open", "bitmaps/chest.jpg", "is no picture"},
        {R"("level": "level_11")", R"("level": "level_98")", "is no level"},
        {R"("level": "level_12")", R"("level": "level_99")", "is no level"},
        {R"("position")", R"("place")", R"(has no "icon" with its "position")"},
        {R"("options": [{)", R"("option": [{)", "never comes by itself"},
        {"icon_news_bonus_level", "icon_news", "is no layout"},
        {"kit$task$friends", "kit$task$friend", "is no picture", tasks},
        {R"("icon": "kits/quests.kit/kit$task$friends",)", "", R"("" is no picture)", tasks},
        {"quest_invite_friends", "quest_invite", "is no text", tasks},
        {R"("invite_friends")", R"("invite_friend")", "is nothing that the game counts", tasks},
        {R"("ricochet")", R"("ricochets")", "is not in settings/daily_quests.json", givenTasks},
    };
    platform::Files::setContentFolder({});
    const fs::path built = platform::Files::contentFolder();
    const Library library = openLibrary({.source = "content", .output = built, .code = {}}, "en");
    for (const Slip& slip : slips) {
        const test::Folder folder;
        fs::create_directories(folder / "content");
        // The levels are not altered, so a link will do. Its target must be absolute, as a
        // relative one would be looked up from the folder that holds the link.
        fs::create_directory_symlink(fs::absolute("content/levels"), folder / "content/levels");
        for (const char* file : {news, tasks, givenTasks}) {
            const std::string text = readFile(fs::path("content") / file);
            // This compares pointers, not letters. It works because the rows take their file from
            // the same constants as the loop; a path spelled out in a row need not be equal.
            writeFile(folder / "content" / file,
                      file == slip.file ? replaceAll(text, slip.right, slip.wrong) : text);
        }
        std::vector<std::string> mistakes;
        checkNews(folder / "content", "src", built, library, mistakes);
        INFO(std::string(slip.wrong));
        // Without this a slip that goes unnoticed would pass, since the loop below would have
        // nothing to check.
        CHECK(!mistakes.empty());
        for (const std::string& mistake : mistakes) {  // one for each letter that makes it
            CHECK(mistake.starts_with(std::string("content/") + slip.file + ":"));
            CHECK(mistake == doctest::Contains(slip.complaint));
        }
    }
}
