#pragma once
#include <map>

#include "content/source.h"

// The game's words: one table a language, "texts/en.txt".
namespace content {

const std::vector<std::string>& languages();

struct Text {
    std::string group, key, words;
    int line;
};

/// In the order of the file; none when the language has no file.
std::vector<Text> readTable(const fs::path& source, const std::string& language);
/// The same by their keys. Layouts show the English ones until the game fills in the player's.
std::map<std::string, std::string> readTexts(const fs::path& source, const std::string& language);

}  // namespace content
