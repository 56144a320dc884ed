#include <doctest/doctest.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <regex>
#include <set>

TEST_CASE("every sound that the game names has a recipe") {
    const auto read = [](const std::filesystem::path& path) {
        std::ifstream stream(path);
        return std::string(std::istreambuf_iterator<char>(stream), {});
    };
    const auto namesIn = [](const std::string& text, const std::regex& pattern) {
        std::set<std::string> names;
        for (std::sregex_iterator match(text.begin(), text.end(), pattern), end; match != end; ++match) {
            names.insert((*match)[1]);
        }
        return names;
    };
    std::set<std::string> made;
    for (const auto& file : std::filesystem::directory_iterator("content/sounds")) {
        made.merge(namesIn(read(file.path()), std::regex("(?:^|\n)(?:sound|music) +(\\w+)")));
    }
    const auto asked = namesIn(read("src/game/sounds/sounds.h"), std::regex("\\.kit/(\\w+)\""));
    CHECK(asked.size() == 85);
    for (const std::string& name : asked) CHECK_MESSAGE(made.contains(name), name);
}
