/*
 * Keeps the fonts by name and lays out and paints text with their glyph pictures. A field stores
 * only its settings; the layout is made when something first reads it, and it holds until
 * `relayout` or a change of any font puts it out of date. `layout` tries scales and line counts,
 * and for each `compose` breaks the lines, places the glyphs and says whether they fit. Painting
 * then just walks the finished glyph list, so colour and border need no new layout.
 */
#include "platform/scene/text.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "platform/core/utf8.h"
#include "platform/scene/line_breaks.h"
#include "platform/scene/painter.h"

namespace platform {

namespace {

// The map is never destroyed, so objects that end late in the program can still use it.
// `std::less<>` allows a search by `string_view` without making a string.
std::map<std::string, Ref<BitmapFont>, std::less<>>& fonts() {
    static auto* all = new std::map<std::string, Ref<BitmapFont>, std::less<>>;
    return *all;
}

/// Counts every change of a font, so that texts know when their layout is out of date.
std::uint64_t fontVersion = 1;

// The version starts at 1 and grows, so a layout marked 0 is always out of date. The counter in
// `Changes` makes the renderer draw again.
void fontsChanged() {
    ++fontVersion;
    Changes::picturesChanged();
}

/// For fonts that have capitals only.
char32_t capital(char32_t c) {
    // Here small letters lie 0x20 above their capitals: é, 0xE9, becomes É, 0xC9. The exception
    // 0xF7 is the division sign, not a letter.
    if ((c >= 'a' && c <= 'z') || (c >= 0xE0 && c <= 0xFE && c != 0xF7) || (c >= 0x430 && c <= 0x44F))
        return c - 0x20;
    // The Cyrillic ё, 0x451, becomes Ё, 0x401.
    if (c >= 0x450 && c <= 0x45F) return c - 0x50;
    // Clears the lowest bit: ğ, 0x11F, becomes Ğ, 0x11E. The dotless ı, 0x131, is left out because
    // this would make it İ; its capital is the plain I.
    if (c >= 0x100 && c <= 0x17F && c != 0x131) return c & ~char32_t{1};
    return c == 0x131 ? U'I' : c;
}

bool capitalDotted = false;

/// It may have small letters that look like them.
bool hasOnlyCapitals(const BitmapFont& font) {
    const BitmapFont::Char *small = font.getChar('a'), *large = font.getChar('A');
    return !small || (large && small->xAdvance == large->xAdvance);
}

constexpr char32_t hardSpace = 0xA0;

bool isFigure(char32_t c) { return c >= '0' && c <= '9'; }

// Gives 0 for a font without figures, and `compose` then uses the ordinary widths.
double widestFigure(const BitmapFont& font) {
    double width = 0;
    for (char32_t c = '0'; isFigure(c); ++c) {
        if (const BitmapFont::Char* found = font.getChar(c)) width = std::max(width, found->xAdvance);
    }
    return width;
}

}  // namespace

// A size of 0 or less becomes 1, since `compose` divides by it.
BitmapFont::BitmapFont(std::string name, double size, double lineHeight, double baseline)
    : name_(std::move(name)), size_(size > 0 ? size : 1), lineHeight_(lineHeight), baseline_(baseline) {}

void BitmapFont::setOffsetX(double x) {
    offset_.x = x;
    fontsChanged();
}

void BitmapFont::setOffsetY(double y) {
    offset_.y = y;
    fontsChanged();
}

// Layouts keep pointers to these entries. They stay valid because an `unordered_map` does not move
// its elements when it grows, and a replaced character is overwritten in place.
void BitmapFont::addChar(char32_t code, Char character) {
    chars_[code] = std::move(character);
    fontsChanged();
}

const BitmapFont::Char* BitmapFont::getChar(char32_t code) const {
    const auto found = chars_.find(code);
    return found == chars_.end() ? nullptr : &found->second;
}

void BitmapFont::registerFont(std::string_view name, const Ref<BitmapFont>& font) {
    fonts().insert_or_assign(std::string(name), font);
    fontsChanged();
}

void BitmapFont::unregisterFont(std::string_view name) {
    if (const auto found = fonts().find(name); found != fonts().end()) fonts().erase(found);
    fontsChanged();
}

Ref<BitmapFont> BitmapFont::findFont(std::string_view name) {
    const auto found = fonts().find(name);
    return found == fonts().end() ? nullptr : found->second;
}

void BitmapFont::setCapitalDotted(bool dotted) {
    if (capitalDotted == dotted) return;
    capitalDotted = dotted;
    fontsChanged();
}

HorizontalAlign horizontalAlignOf(std::string_view word) {
    return word == "left"    ? HorizontalAlign::left
           : word == "right" ? HorizontalAlign::right
                             : HorizontalAlign::center;
}

TextField::TextField(std::string text, double width, double height, TextFormat format)
    : text_(std::move(text)), format_(std::move(format)), box_{width, height} {}

void TextField::setText(std::string text) {
    if (text_ == text) return;
    text_ = std::move(text);
    relayout();
}

void TextField::setFormat(TextFormat format) {
    if (format_ == format) return;
    format_ = std::move(format);
    relayout();
}

void TextField::setColor(Rgb color) {
    if (format_.color == color) return;
    format_.color = color;
    markChanged();
}

void TextField::setAutoSize(AutoSize mode) {
    autoSize_ = mode;
    relayout();
}

void TextField::setAutoScale(bool scale) {
    autoScale_ = scale;
    relayout();
}

void TextField::setBorder(bool border) {
    border_ = border;
    markChanged();
}

void TextField::setWidth(double width) {
    box_.x = width;
    relayout();
}

void TextField::setHeight(double height) {
    box_.y = height;
    relayout();
}

// Only marks the layout as out of date, so several settings changed in a row cost one new layout,
// at the next reading.
void TextField::relayout() {
    layout_.version = 0;
    markChanged();
}

Point TextField::boxSize() const { return layout().box; }
Rect TextField::textBounds() const { return layout().bounds; }
int TextField::numLines() const { return layout().lines; }
double TextField::textScale() const { return layout().scale; }

const TextField::Layout& TextField::layout() const {
    if (layout_.version == fontVersion) return layout_;
    layout_ = {};
    layout_.version = fontVersion;
    layout_.box = box_;
    layout_.font = BitmapFont::findFont(format_.font);
    // The empty layout is kept too, with the current version. Registering the font later raises
    // the version, and the text is then laid out.
    if (!layout_.font || text_.empty()) return layout_;

    const std::u32string codes = decodeUtf8(text_);
    double scale = 1;
    const bool hasBox = autoSize_ == AutoSize::none;
    // `compose` writes into `layout_`, so the last attempt is the one that stays, whether it fits
    // or not.
    const auto fits = [&] {
        return (hasBox && compose(codes, scale, LineCount::free)) || compose(codes, scale, LineCount::least);
    };
    while (!fits() && autoScale_ && hasBox && scale > 0.2) scale *= 0.96;
    layout_.scale = scale;
    return layout_;
}

bool TextField::compose(const std::u32string& codes, double shrink, LineCount count) const {
    const BitmapFont& font = *layout_.font;
    // Format size 22 with a font of size 44 and a shrink of 0.96 gives 0.48.
    const double scale = shrink * format_.size / font.size();
    const bool wraps = autoSize_ == AutoSize::none || autoSize_ == AutoSize::vertical;
    // The small allowance keeps rounding errors from breaking a line that just fits: a box of 200
    // takes 200.2. Where the box follows the words, width sets no limit.
    const double room = wraps ? box_.x * 1.001 : INFINITY;

    const bool dotsCapital = capitalDotted && hasOnlyCapitals(font);
    const auto glyph = [&](char32_t code) {
        if (code == 'i' && dotsCapital) code = U'İ';
        const BitmapFont::Char* found = font.getChar(code == hardSpace ? U' ' : code);
        // A character the font lacks is shown as its capital if there is one; otherwise the result
        // is null and nothing is drawn.
        return found ? found : font.getChar(capital(code));
    };
    const double figureWidth = format_.evenFigures ? widestFigure(font) : 0;
    const auto advance = [&](char32_t code) {
        if (figureWidth > 0 && isFigure(code)) return figureWidth * scale;
        if (const BitmapFont::Char* found = glyph(code)) return found->xAdvance * scale;
        // A font without a space glyph gets one of 0.28 of its size, 14 for size 50 at scale 1.
        // Other missing characters take no room.
        return code == U' ' || code == hardSpace ? font.size() * 0.28 * scale : 0.0;
    };

    const auto& [lines, wordsWhole] = breakLines(codes, room, count, advance);

    Layout& layout = layout_;
    layout.glyphs.clear();
    layout.lines = static_cast<int>(lines.size());
    // `leading` is in units of the field, not of the font, so it follows only the shrinking. Line
    // height 40 and leading 5 give three lines a height of 40 + 2 * 45 = 130.
    const double lineHeight = font.lineHeight() * scale, between = lineHeight + format_.leading * shrink;
    const double height = lineHeight + between * static_cast<double>(lines.size() - 1);
    double widest = 0;
    for (const TextLine& line : lines) widest = std::max(widest, line.width);
    if (!wraps) layout.box.x = widest;
    if (autoSize_ == AutoSize::vertical || autoSize_ == AutoSize::bothDirections) layout.box.y = height;

    // Negative when the text is taller than the box: with height 120 in a box of 100, centred text
    // starts at -10 and sticks out equally at both ends.
    const double free = layout.box.y - height;
    double y = format_.verticalAlign == VerticalAlign::top      ? 0
               : format_.verticalAlign == VerticalAlign::center ? free / 2
                                                                : free;
    Rect ink;
    for (const TextLine& line : lines) {
        const double side = layout.box.x - line.width;
        double x = format_.horizontalAlign == HorizontalAlign::left     ? 0
                   : format_.horizontalAlign == HorizontalAlign::center ? side / 2
                                                                        : side;
        for (std::size_t i = line.begin; i < line.end; ++i) {
            const BitmapFont::Char* character = glyph(codes[i]);
            if (character && character->texture && codes[i] != U' ' && codes[i] != hardSpace) {
                // Centres a figure in its even slot: one 12 wide in a slot of 20 moves by 4. For
                // other characters this is 0.
                const double aside = (advance(codes[i]) - character->xAdvance * scale) / 2;
                const Rect place{x + aside + (character->xOffset + font.offsetX()) * scale,
                                 y + (character->yOffset + font.offsetY()) * scale,
                                 character->texture->width() * scale, character->texture->height() * scale};
                layout.glyphs.push_back({character, place});
                ink = ink.united(place);
            }
            x += advance(codes[i]);
        }
        y += between;
    }
    layout.bounds = ink;
    // The height test takes what the glyphs cover, not the line height, with 2 percent to spare: a
    // box of 100 accepts 102. The answer matters only for a fixed box, as `layout` does not shrink
    // others.
    return wordsWhole && widest <= room && ink.height <= box_.y * 1.02;
}

Rect TextField::contentBounds(const Matrix& toSpace, Extent extent) const {
    const Layout& now = layout();
    const Rect box{0, 0, now.box.x, now.box.y};
    // Letters may reach beyond the box, so the drawn extent includes them; any other extent is the
    // box alone.
    return toSpace.bounds(extent == Extent::drawn ? box.united(now.bounds) : box);
}

void TextField::paint(Painter& painter) {
    const Layout& now = layout();
    for (const Glyph& glyph : now.glyphs)
        painter.picture(*glyph.character->texture, glyph.place, format_.color);
    if (!border_) return;
    const double w = now.box.x, h = now.box.y;
    painter.rectangle({0, 0, w, 1}, format_.color);
    painter.rectangle({0, h - 1, w, 1}, format_.color);
    // The upright sides leave out the top and bottom rows, so that no corner is covered twice.
    painter.rectangle({0, 1, 1, h - 2}, format_.color);
    painter.rectangle({w - 1, 1, 1, h - 2}, format_.color);
}

}  // namespace platform
