#include "content/data.h"

#include <doctest/doctest.h>

#include "support/folder.h"

using namespace content;

TEST_CASE("a language that lacks a text shows the English words") {
    const test::Folder folder;
    writeFile(folder / "content/texts/en.txt", "[letters]\nhello = Hello\nbye = Bye\n");
    writeFile(folder / "content/texts/de.txt", "[letters]\nhello = Hallo\n");
    std::vector<std::string> outputs, mistakes;
    buildData(folder / "content", folder / "made", {}, outputs, mistakes);
    const platform::Value german = readJson(folder / "made/localization/de.json", folder / "made")["letters"];
    CHECK(german.text("hello") + german.text("bye") == "HalloBye");
}
