/*
 * Cuts texts into words, joins words into a text and changes the case of letters. Each function
 * works on its arguments alone and gives back a new string, so no state is shared.
 */
#include "tarvex/utils/words.h"

#include <algorithm>
#include <cctype>
#include <utility>

namespace tarvex {

std::vector<std::string> split(std::string_view text, char between) {
    std::vector<std::string> words;
    while (!text.empty()) {
        const std::string_view word = text.substr(0, text.find(between));
        if (!word.empty()) words.emplace_back(word);
        // After the last separator find gives npos and the word is the whole rest; the bound then
        // keeps the cut inside the text.
        text.remove_prefix(std::min(word.size() + 1, text.size()));
    }
    return words;
}

std::string join(const std::vector<std::string>& words, std::string_view between) {
    std::string text;
    std::string_view before;
    // The first exchange yields the empty view, so the separator stands only between words.
    for (const std::string& word : words) text.append(std::exchange(before, between)).append(word);
    return text;
}

std::string lowerCase(std::string text) {
    // tolower is undefined for negative values, which a plain char may hold.
    for (char& letter : text) letter = static_cast<char>(std::tolower(static_cast<unsigned char>(letter)));
    return text;
}

std::string upperCase(std::string text) {
    for (char& letter : text) letter = static_cast<char>(std::toupper(static_cast<unsigned char>(letter)));
    return text;
}

}  // namespace tarvex
