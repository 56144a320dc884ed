#include "platform/scene/line_breaks.h"

#include <algorithm>
#include <limits>

namespace platform {

namespace {

// What a break costs the reader. A full line over a short one costs 0.3 more than two equal ones.
constexpr double withinSentence = 0.3, afterComma = 0.15;
constexpr double startLeft = 0.9, lastWordLeft = 0.5, shortWordLeft = 0.1;
constexpr double numberParted = 3, signParted = 3;
constexpr double anotherLine = 1.2, unwantedLine = 1e3, cutWord = 1e6;

/// In letters: articles, "and", "with".
constexpr std::size_t shortWord = 3;

bool isOneOf(char32_t letter, std::u32string_view letters) { return letters.find(letter) != letters.npos; }

bool isSmall(char32_t letter) {
    return (letter >= U'a' && letter <= U'z') || (letter >= U'ß' && letter <= U'ÿ') ||
           (letter >= U'а' && letter <= U'џ') || isOneOf(letter, U"ıışğœ");
}

std::u32string_view wordBefore(std::u32string_view text, std::size_t blank) {
    text = text.substr(0, blank);
    return text.substr(text.rfind(U' ') + 1);
}

std::u32string_view wordBehind(std::u32string_view text, std::size_t blank) {
    text.remove_prefix(std::min(blank + 1, text.size()));
    return text.substr(0, text.find(U' '));
}

/// Whether the word before the blank does. "44. bölüm" and "You … me?" go on.
bool endsSentence(std::u32string_view text, std::size_t blank) {
    const std::u32string_view word = wordBefore(text, blank), next = wordBehind(text, blank);
    const std::size_t last = word.find_last_not_of(U"\"'”’“»)");
    return last != word.npos && isOneOf(word[last], U".!?…") && (next.empty() || !isSmall(next.front()));
}

/// Also "44.", but not "44," or "44!".
bool isNumber(std::u32string_view word) {
    if (word.ends_with(U'.')) word.remove_suffix(1);
    return !word.empty() && isOneOf(word.back(), U"0123456789");
}

bool isSign(std::u32string_view word) { return word.find_first_not_of(U".,:;!?…–—-»”") == word.npos; }

/// Of a line that ends at this blank.
double costOfBreak(std::u32string_view text, std::size_t blank) {
    const std::u32string_view before = wordBefore(text, blank), behind = wordBehind(text, blank);
    if (before.empty() || behind.empty()) return 0;
    if (isSign(behind)) return signParted;
    if (endsSentence(text, blank)) return 0;

    double cost = isOneOf(before.back(), U",;:–—") ? afterComma : withinSentence;
    const std::size_t end = blank + 1 + behind.size();
    if (end < text.size() && endsSentence(text, end)) cost += lastWordLeft;
    if (before.size() <= shortWord) cost += shortWordLeft;
    // "18 stars", but "level 44 on the earth": the noun is no short word.
    const auto hasNounBehind = [&](std::size_t number) {
        return wordBehind(text, number).size() > shortWord;
    };
    if (isNumber(before) && hasNounBehind(blank)) cost += numberParted;
    if (isNumber(behind) && !hasNounBehind(end)) cost += numberParted;
    return cost;
}

/// Whether the line ends with the first words of a sentence that begins behind another one: "It is late. I".
bool leavesStartBehind(std::u32string_view text, std::size_t begin, std::size_t end) {
    constexpr int fewWords = 3;
    if (endsSentence(text, end)) return false;
    std::size_t start = end;
    for (int words = 0; words < fewWords; ++words) {
        start -= wordBefore(text, start).size();
        if (start <= begin) return false;
        if (endsSentence(text, --start)) return true;
    }
    return false;
}

/// The cheapest way to a line that begins at some letter.
struct Way {
    double cost = std::numeric_limits<double>::infinity();
    TextLine lastLine{};
};

/// Adds the lines of a text without line feeds, which begins at `offset` of the whole.
void breakParagraph(std::u32string_view text, std::size_t offset, double room, double costOfLine,
                    const std::function<double(char32_t)>& advance, TextLines& broken) {
    text = text.substr(0, text.find_last_not_of(U' ') + 1);
    std::vector<double> places{0};  // of each letter in one long line, and of its end
    for (const char32_t letter : text) places.push_back(places.back() + advance(letter));
    if (places.back() <= room) {
        broken.lines.push_back({offset, offset + text.size(), places.back()});
        return;
    }

    const std::size_t behind = text.size() + 1;
    std::vector<Way> ways(behind + 1);
    ways[0].cost = 0;
    for (std::size_t begin = 0; begin < text.size(); ++begin) {
        for (std::size_t end = begin + 1; end <= text.size(); ++end) {
            const double width = places[end] - places[begin];
            if (width > room && end > begin + 1) break;
            const bool last = end == text.size(), whole = last || text[end] == U' ';
            const double fullness = width / room;
            double cost = ways[begin].cost + costOfLine + fullness * fullness;
            if (!whole) cost += cutWord;
            if (whole && !last) {
                cost += costOfBreak(text, end) + (leavesStartBehind(text, begin, end) ? startLeft : 0);
            }
            Way& next = ways[last ? behind : whole ? end + 1 : end];
            if (cost < next.cost) next = {cost, {begin, end, width}};
        }
    }
    if (ways[behind].cost >= cutWord) broken.wordsWhole = false;
    const auto former = static_cast<std::ptrdiff_t>(broken.lines.size());
    for (std::size_t at = behind; at > 0; at = ways[at].lastLine.begin) {
        const TextLine& line = ways[at].lastLine;
        broken.lines.push_back({offset + line.begin, offset + line.end, line.width});
    }
    std::reverse(broken.lines.begin() + former, broken.lines.end());
}

}  // namespace

TextLines breakLines(std::u32string_view text, double room, LineCount count,
                     const std::function<double(char32_t)>& advance) {
    TextLines broken;
    const double costOfLine = count == LineCount::least ? unwantedLine : anotherLine;
    for (std::size_t begin = 0;;) {
        const std::size_t end = std::min(text.find_first_of(U"\r\n", begin), text.size());
        breakParagraph(text.substr(begin, end - begin), begin, room, costOfLine, advance, broken);
        if (end == text.size()) return broken;
        begin = end + (text.substr(end).starts_with(U"\r\n") ? 2 : 1);
    }
}

}  // namespace platform
