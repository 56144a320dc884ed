/*
 * Reads the table of one language and prepares its texts for display. readTable goes through the
 * file row by row, checks keys and letters, and sends each trimmed text through typeset; readTexts
 * keeps only the keys and the words.
 */
#include "content/texts.h"

#include <regex>
#include <set>
#include <sstream>

#include "content/font.h"
#include "platform/core/utf8.h"

namespace content {

namespace {

// "\r" counts as a blank because getline leaves it at the end of a row when the file has Windows
// line ends.
std::string trim(const std::string& text) {
    const std::size_t first = text.find_first_not_of(" \t\r"), last = text.find_last_not_of(" \t\r");
    return first == std::string::npos ? "" : text.substr(first, last - first + 1);
}

/// Some blanks must not break the line: those before a mark, and in Turkish those before a particle, which
/// belongs to the word that it follows.
std::string typeset(std::string words, const std::string& language) {
    // The particle is only looked at, not consumed, and must end there: " de" does not match in "
    // defter". Its forms are spelled out, since std::regex compares single bytes here and a set of
    // letters would split those that take two.
    static const std::regex particle(" (?=(de|da|(mi|mı|mu|mü)(sin|sın|sun|sün)?)([ ,.!?]|$))");
    if (language == "tr") words = std::regex_replace(words, particle, "\u00a0");
    for (const std::string mark : {"!", "?", ":", ";", "»", "%"})
        words = replaceAll(words, " " + mark, "\u00a0" + mark);
    // A row cannot hold a real line break, so a written backslash and n stand for one.
    return replaceAll(replaceAll(words, "« ", "«\u00a0"), "\\n", "\n");
}

}  // namespace

const std::vector<std::string>& languages() {
    static const std::vector<std::string> all{"ru", "en", "de", "es", "fr", "it", "pt", "tr"};
    return all;
}

std::vector<Text> readTable(const fs::path& source, const std::string& language) {
    const fs::path file = source / "texts" / (language + ".txt");
    if (!fs::exists(file)) return {};
    const std::string name = file.lexically_relative(source.parent_path()).string();
    std::vector<Text> texts;
    std::istringstream in(readFile(file));
    std::string row, group = "texts";
    std::set<std::string> known;
    // Skipped rows are counted too, so that a complaint names the true line.
    for (int number = 1; std::getline(in, row); ++number) {
        row = trim(row);
        if (row.empty() || row[0] == '#') continue;
        const auto fail = [&](const std::string& what) {
            throw SourceError(name + ":" + std::to_string(number) + ": " + what);
        };
        if (row[0] == '[') {
            // In "[menu]" the closing bracket is at 5, so four letters from 1 on give "menu".
            group = row.substr(1, row.find(']') - 1);
            continue;
        }
        // The first equals sign ends the key; the text may contain more of them.
        const std::size_t equals = row.find('=');
        if (equals == std::string::npos) fail("expected: key = text");
        const std::string key = trim(row.substr(0, equals));
        // Keys must differ across groups too, since readTexts drops the group.
        if (!known.insert(key).second) fail("the key \"" + key + "\" occurs twice");
        for (const char32_t letter : platform::decodeUtf8(row.substr(equals + 1)))
            if (!hasLetter(letter)) fail("no font has the letter " + describeLetter(letter));
        texts.push_back({group, key, typeset(trim(row.substr(equals + 1)), language), number});
    }
    return texts;
}

std::map<std::string, std::string> readTexts(const fs::path& source, const std::string& language) {
    std::map<std::string, std::string> texts;
    for (const Text& text : readTable(source, language)) texts[text.key] = text.words;
    return texts;
}

}  // namespace content
