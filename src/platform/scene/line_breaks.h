#pragma once

#include <cstddef>
#include <functional>
#include <string_view>
#include <vector>

namespace platform {

struct TextLine {
    std::size_t begin, end;  // its letters in the text
    double width;
};

struct TextLines {
    std::vector<TextLine> lines;
    /// No word had to be cut.
    bool wordsWhole = true;
};

enum class LineCount {
    least,
    free  // another line rather than a bad break
};

/// Breaks a text where a reader would pause: lines end with a sentence where they can, no sentence leaves its
/// first words behind, a number stays with its noun, and lines are about equally long. `advance` tells the
/// width of a letter.
TextLines breakLines(std::u32string_view text, double room, LineCount count,
                     const std::function<double(char32_t)>& advance);

}  // namespace platform
