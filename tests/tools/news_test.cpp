#include "content/news.h"

#include <doctest/doctest.h>

#include "content/build.h"
#include "platform/app/files.h"
#include "support/folder.h"

using namespace content;

TEST_CASE("news that name what does not exist are told with their line") {
    struct Slip {
        const char *right, *wrong, *complaint;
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
    };
    platform::Files::setContentFolder({});
    const fs::path built = platform::Files::contentFolder(), file = "offline/first_auth.json";
    const Library library = openLibrary({.source = "content", .output = built, .code = {}}, "en");
    for (const Slip& slip : slips) {
        const test::Folder folder;
        fs::create_directories(folder / "content");
        fs::create_directory_symlink(fs::absolute("content/levels"), folder / "content/levels");
        writeFile(folder / "content" / file, replaceAll(readFile("content" / file), slip.right, slip.wrong));
        std::vector<std::string> mistakes;
        checkNews(folder / "content", "src", built, library, mistakes);
        INFO(std::string(slip.wrong));
        CHECK(!mistakes.empty());
        for (const std::string& mistake : mistakes) {  // one for each letter that makes it
            CHECK(mistake.starts_with("content/offline/first_auth.json:"));
            CHECK(mistake == doctest::Contains(slip.complaint));
        }
    }
}
