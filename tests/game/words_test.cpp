// What stands in the windows, word by word (tests/album/words.txt).

#include <doctest/doctest.h>

#include <cstring>
#include <fstream>
#include <map>
#include <regex>
#include <set>

#include "album/page.h"
#include "album/proofreading.h"

namespace {

// Each line is "name: words" and is split at its first ": ", so later ones stay part of the words.
// Lines that begin with "#" or have no ": " are passed over, and of two lines with one name the
// last counts.
std::map<std::string, std::string> readWords() {
    std::map<std::string, std::string> words;
    std::ifstream file("tests/album/words.txt");
    for (std::string line; std::getline(file, line);) {
        const std::size_t colon = line.find(": ");
        if (!line.starts_with('#') && colon != line.npos)
            words[line.substr(0, colon)] = line.substr(colon + 2);
    }
    return words;
}

/// "#" stands for any number, "*" for anything.
bool fits(const std::string& read, const std::string& expected) {
    std::string pattern;
    for (const char letter : expected) {
        if (letter == '#') {
            // Also takes thousands set apart by a space, such as "12 500".
            pattern += "[0-9]+( [0-9]{3})*";
        } else if (letter == '*') {
            pattern += ".*";
        } else {
            // Signs with a meaning in a regular expression get a backslash, so "1.5" becomes
            // "1\.5" and does not fit "1x5".
            pattern += std::string(std::strchr(".+?()[]{}^$|\\", letter) ? "\\" : "") + letter;
        }
    }
    // The whole text has to fit, not just a part of it.
    return std::regex_match(read, std::regex(pattern));
}

void read(const album::Page& page, const std::string& words) {
    const auto player = album::turnTo(page, "en");
    // On a busy machine a picture may come some steps later, and its words with it.
    const bool says = player->stepUntil([&] { return fits(album::wordsInFront(), words); }, 3);
    CHECK_MESSAGE(says, "it says:\n", album::wordsInFront(), "\nand not:\n", words);
}

}  // namespace

TEST_CASE("each window, lesson and scene says what it is there to say") {
    const std::set<std::string> wordless{"SplashScreenMediator",
                                         "MapMediator",
                                         "PlanetMediator",
                                         "MoonMediator",
                                         "LobbyGUI",
                                         "GameRoomMediator",
                                         "InGameGUI",
                                         "FonMediator",
                                         "InfoWindowMediator",
                                         "PuzzleRelocationMediator"};
    const auto words = readWords();
    for (const album::Page& page : album::pages()) {
        const auto line = words.find(page.name);
        if (line == words.end()) {
            // The words are looked up by the page's name, but the exceptions by what it shows. A
            // page with a line is read even if its screen is among the exceptions.
            CHECK_MESSAGE(wordless.contains(page.shows), page.name, " needs a line in tests/album/words.txt");
            continue;
        }
        CAPTURE(page.name);
        // A page that throws fails by itself, and the loop goes on to the others.
        CHECK_NOTHROW(read(page, line->second));
    }
}
