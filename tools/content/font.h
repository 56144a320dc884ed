#pragma once
#include "content/kit.h"

// Letters drawn as pictures, with the numbers that set them side by side.
namespace content {

struct Glyph {
    int code = 0, x = 0, y = 0, advance = 0;
};

struct Font {
    std::string name;
    std::vector<Glyph> glyphs;

    std::string json() const;
};

struct FontKit {
    std::vector<Raster> rasters;
    std::vector<Font> fonts;
};

/// Whether the fonts with "all" letters can write this; a text with another letter would show a gap.
bool hasLetter(char32_t code);

/// Throws when a typeface is not installed. Nothing that has words could be built without it.
void requireFaces();

/// One line of "fonts.txt": NAME_SIZE text|display all|capitals|digits, outline, colour.
void drawFont(const Line& line, FontKit& into);

}  // namespace content
