/*
 * Checks line breaking, alignment, scaling and measuring of text with fonts whose letters have
 * simple, known sizes, so each expected rectangle can be worked out by hand. Fonts are registered
 * under a name that a text's format refers to. The register is shared by the whole program, so
 * each test uses its own name and removes it at the end.
 */
#include <doctest/doctest.h>

#include "platform/scene/renderer.h"
#include "platform/scene/text.h"

using namespace platform;

namespace {

/// Every letter is 8 wide on a pitch of 10, at size 20 with lines of 30.
Ref<BitmapFont> blocks(const std::string& name) {
    const auto font = make<BitmapFont>(name, 20, 30);
    const auto sheet = Texture::empty(64, 64);
    // All letters share one empty region, since only measures matter. A letter's ink starts 1 to
    // the right and 5 below its place, so n letters in a line have ink 10n - 2 wide.
    for (char32_t c = 'A'; c <= 'Z'; ++c) font->addChar(c, {Texture::region(sheet, {0, 0, 8, 20}), 1, 5, 10});
    return font;
}

TextFormat format(const std::string& font) {
    TextFormat format;
    format.font = font;
    format.size = 20;
    return format;
}

}  // namespace

TEST_CASE("Text is broken, set and measured") {
    const auto font = blocks("Blocks_20");
    // A space has an advance but no texture: it takes up room and allows a break, yet adds no ink.
    font->addChar(U' ', {nullptr, 0, 0, 10});
    BitmapFont::registerFont(font);
    struct Row {
        const char* text;
        double width;
        int lines;
        Rect ink;
    };
    // Centred both ways in a box of 100 points' height.
    for (const Row& row :
         {Row{"AB CD", 100, 1, {26, 40, 48, 20}}, Row{"AB CD", 40, 2, {11, 25, 18, 50}},
          Row{"AB  CD EF", 50, 2, {0, 0, 0, 0}}, Row{"ABCDEF", 30, 2, {1, 25, 28, 50}},
          Row{"AB\nCD\r\nEF\n", 100, 4, {0, 0, 0, 0}}, Row{"AB\u00A0CD EF", 60, 2, {0, 0, 0, 0}},
          Row{"ab", 100, 1, {41, 40, 18, 20}}, Row{"", 100, 0, {0, 0, 0, 0}}}) {
        CAPTURE(row.text);
        const auto field = make<TextField>(row.text, row.width, 100, format("Blocks_20"));
        CHECK(field->numLines() == row.lines);
        // A width of 0 marks the rows for which no ink is given.
        if (row.ink.width > 0) CHECK(field->textBounds() == row.ink);
        CHECK(field->bounds() == Rect{0, 0, row.width, 100});
    }

    const auto field = make<TextField>("ABCD EFGH", 40, 40, format("Blocks_20"));
    // Unscaled, the two words need two lines, 60 high in a box of 40, so the text has to shrink.
    field->setAutoScale(true);
    CHECK(field->textScale() < 1);
    CHECK(field->textBounds().height <= 41);
    CHECK(field->numLines() == 2);
    field->setAutoSize(AutoSize::bothDirections);
    // The box now follows the text at full size: nine places of 10 in one line of 30.
    CHECK(field->boxSize() == Point{90, 30});
    field->setAutoSize(AutoSize::none);
    field->setAutoScale(false);
    TextFormat corner = format("Blocks_20");
    corner.size = 40;
    corner.horizontalAlign = HorizontalAlign::right;
    corner.verticalAlign = VerticalAlign::bottom;
    field->setWidth(200);
    field->setText("A");
    field->setFormat(corner);
    // At size 40 all measures double. The letter takes 20 at the right, 180 + 2 = 182; its line of
    // 60 overhangs the box of 40 at the top, -20 + 10 = -10.
    CHECK(field->textBounds() == Rect{182, -10, 16, 40});

    font->addChar(U'İ', {font->getChar('I')->texture, 0, 0, 15});
    const auto turkish = make<TextField>("iı", 0, 0, format("Blocks_20"));
    turkish->setAutoSize(AutoSize::bothDirections);
    // Both letters fall back to the plain I, 10 each. With the dotted capital switched on, the
    // first takes the wider one: 15 + 10 = 25.
    CHECK(turkish->boxSize().x == 20);
    BitmapFont::setCapitalDotted(true);
    CHECK(turkish->boxSize().x == 25);
    // A setting for all fonts, so it must not stay on for other tests.
    BitmapFont::setCapitalDotted(false);
    BitmapFont::unregisterFont("Blocks_20");
}

TEST_CASE("Even figures keep a number in its place while it changes") {
    const auto font = blocks("Dial_20");
    const auto sheet = Texture::empty(64, 64);
    for (char32_t c = '0'; c <= '9'; ++c)
        font->addChar(c, {Texture::region(sheet, {0, 0, 4, 20}), 0, 0, c == '1' ? 4.0 : 10.0});
    BitmapFont::registerFont(font);
    TextFormat dial = format("Dial_20");
    for (const bool even : {false, true}) {
        CAPTURE(even);
        dial.evenFigures = even;
        const auto field = make<TextField>("A10", 100, 30, dial);
        const auto other = make<TextField>("A00", 100, 30, dial);
        // Unevenly, "A10" is 24 wide and "A00" 30, so centring starts them at different places.
        // With even figures the 1 also takes 10, and both start alike.
        CHECK((field->textBounds().x == other->textBounds().x) == even);
        field->setText("11");
        // Evenly, the figures of 4 lie at 3 to 7 and 13 to 17, which makes 14; otherwise they
        // touch, 4 + 4 = 8.
        CHECK(field->textBounds().width == (even ? 14 : 8));  // each in the middle of its place
    }
    BitmapFont::unregisterFont("Dial_20");
}

TEST_CASE("Texts on the stage follow their font") {
    const auto renderer = make<Renderer>(nullptr, Rect{0, 0, 100, 100});
    renderer->start();
    const auto field = make<TextField>("AB", 100, 100, format("Late_20"));
    renderer->root()->addChild(field);
    renderer->draw();
    // The font is not known yet, so there is nothing to draw; registering it below must be enough
    // to bring the text up.
    CHECK(renderer->drawCount() == 0);

    const auto font = blocks("Late_20");
    BitmapFont::registerFont(font);
    CHECK(renderer->draw());
    CHECK(renderer->drawCount() == 1);
    // Nothing has changed since, so no drawing takes place.
    CHECK(!renderer->draw());
    font->addChar('B', {Texture::empty(30, 20), 0, 0, 40});
    CHECK(renderer->draw());
    // B now has a texture of its own and needs a second call. Its ink runs from 10 to 40 and that
    // of A starts at 1, which makes 39.
    CHECK(renderer->drawCount() == 2);
    CHECK(field->textBounds().width == 39);
    BitmapFont::unregisterFont("Late_20");
}
