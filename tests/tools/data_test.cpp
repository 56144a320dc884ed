/*
 * Writes small source files into a temporary folder, then checks the JSON that buildData makes of
 * them or the mistakes it collects. The cases cover the English fallback, the spaces at which a
 * line may not break, the place named in a complaint, and the comments that readJson puts up with.
 */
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
    // "Hallo" is from de.txt, while "Bye" was filled in from en.txt during the build.
    CHECK(german.text("hello") + german.text("bye") == "HalloBye");
}

TEST_CASE("no line begins with a mark, nor in Turkish with a particle") {
    const test::Folder folder;
    writeFile(folder / "content/texts/en.txt", "[letters]\nhello = Hello\n");
    writeFile(folder / "content/texts/fr.txt", "[letters]\nhello = Encore toi ?\n");
    writeFile(folder / "content/texts/tr.txt", "[letters]\nhello = Sen de misafir misin?\n");
    std::vector<std::string> outputs, mistakes;
    buildData(folder / "content", folder / "made", {}, outputs, mistakes);
    const auto hello = [&](const std::string& language) {
        const fs::path file = folder / "made/localization" / (language + ".json");
        return readJson(file, folder / "made")["letters"].text("hello");
    };
    // The plain space before the question mark becomes a no-break space.
    CHECK(hello("fr") == "Encore toi\u00a0?");
    // Each particle is tied to the word before it, while the space after "de" stays an ordinary
    // one. The escape takes exactly four hex digits, so the letters of "de" are not swallowed by
    // it.
    CHECK(hello("tr") == "Sen\u00a0de misafir\u00a0misin?");
}

TEST_CASE("a slip in the texts is told with its line") {
    struct Slip {
        const char *english, *german, *complaint;
    };
    for (const Slip& slip :
         {Slip{"hello = Hello\nhello = Bye\n", "", "en.txt:2: the key \"hello\" occurs twice"},
          {"hello Hello\n", "", "en.txt:1: expected: key = text"},
          {"hello = 水\n", "", "en.txt:1: no font has the letter"},
          {"hello = Hello\n", "bye = Servus\n", "de.txt:1: en.txt has no \"bye\""}}) {
        const test::Folder folder;
        writeFile(folder / "content/texts/en.txt", slip.english);
        writeFile(folder / "content/texts/de.txt", slip.german);
        std::vector<std::string> outputs, mistakes;
        buildData(folder / "content", folder / "made", {}, outputs, mistakes);
        CAPTURE(slip.complaint);
        REQUIRE(!mistakes.empty());
        // Just the beginning of the first complaint is compared, so its later wording and any
        // further complaints are free to change.
        CHECK(mistakes[0].starts_with(std::string("content/texts/") + slip.complaint));
    }
}

TEST_CASE("settings may hold addresses and comments") {
    const test::Folder folder;
    // The slashes inside the string must survive, and the quotes in the real comment must not open
    // a new string.
    writeFile(folder / "a.json", "{\"host\": \"https://garden\"}  // \"quoted\"\n");
    CHECK(readJson(folder / "a.json", folder / "").text("host") == "https://garden");
}
