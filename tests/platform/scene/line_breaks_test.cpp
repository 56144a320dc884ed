/*
 * Breaks short texts in several languages into lines and compares the result with the breaks
 * wanted. A fixed letter width makes the room a plain count of letters.
 */
#include "platform/scene/line_breaks.h"

#include <doctest/doctest.h>

#include "platform/core/utf8.h"

using namespace platform;

namespace {

/// Every letter is 1 wide. "|" ends a line.
std::string broken(std::string_view text, double room, LineCount count) {
    // Decoding first makes a Cyrillic letter count as one, not as its two bytes.
    const std::u32string letters = decodeUtf8(text);
    std::string all;
    for (const TextLine& line : breakLines(letters, room, count, [](char32_t) { return 1.0; }).lines)
        all += (all.empty() ? "" : "|") +
               encodeUtf8(std::u32string_view(letters).substr(line.begin, line.end - line.begin));
    return all;
}

}  // namespace

TEST_CASE("a text breaks where a reader would pause") {
    const struct {
        const char* lines;
        double room;
    } cases[] = {
        {"Они пели.|В пять утра.", 13},
        {"King size.|And far from|the chicks!", 18},
        {"Come home with us.|Look, we have|built you a nest!", 18},
        {"Ich habe die besten|Zweige aufgehoben.|Denkst du,|was ich denke?", 19},
    };
    for (const auto& [lines, room] : cases) {
        std::string text = lines;
        // The wanted breaks become spaces, which gives the input. "Denkst du, was" would fit into
        // 19, yet the line must end at the comma.
        std::ranges::replace(text, '|', ' ');
        CHECK(broken(text, room, LineCount::free) == lines);
    }
}
