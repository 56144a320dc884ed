/*
 * Builds files with HbrWriter and checks what HbrContent::read makes of them: names, numbering and
 * sizes of sound files, and no result at all for files that are cut short or hold impossible
 * numbers.
 */
#include "tarvex/framework/render/datas/hbr_content.h"

#include <doctest/doctest.h>

#include "tarvex/framework/render/hbr_writer.h"

using tarvex::HbrContent;

TEST_CASE("a pre-rasterised file names its items and numbers their pictures") {
    HbrWriter file;
    // Three pictures take four numbers each: width, height, x and y. The third therefore has width
    // 9 and y 12.
    file.text("sq").numbers({3, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12}).text("walk");
    file.text("9s").numbers({5, 6, 7, 8});
    for (int part = 1; part <= 9; ++part) file.numbers({part, part * 10});
    file.numbers({-1, -2, 5, 6, 30, 40}).text("panel");
    // "later" yields no item. The pictures before the button number 3 + 9 = 12, so its own has
    // index 12, and 13 blocks must follow "end".
    file.text("later").text("sp").numbers({10, 4, -5, -2}).text("btn").text("end");
    // Block 2 repeats the byte of block 0, yet is no twin of it, since picture 0 is 1 by 2 and
    // picture 2 is 9 by 10.
    for (uint8_t image = 0; image < 13; ++image) file.block({image == 2 ? uint8_t{0} : image});

    const auto content = HbrContent::read(file.bytes());
    REQUIRE(content);
    REQUIRE(content->items.size() == 3);
    const auto &walk = content->items[0], &panel = content->items[1], &button = content->items[2];
    CHECK((walk.name == "walk" && walk.firstImage == 0 && walk.imageCount == 3));
    CHECK((panel.firstImage == 3 && panel.imageCount == 9 && panel.bottomHeight == 8 &&
           panel.gridHeight == 40));
    CHECK((button.name == "btn" && button.firstImage == 12));
    CHECK((content->images[2].width == 9 && content->images[2].y == 12));
    CHECK((content->images[12].x == -5 && content->images[12].height == 4));
    CHECK(content->encoded(content->images[12])[0] == 12);
    CHECK((content->images[1].twin == 1 && content->images[2].twin == 2));  // of other sizes

    SUBCASE("cut off anywhere it is refused") {
        for (std::size_t length = 0; length < file.bytes().size(); ++length) {
            CHECK_FALSE(
                HbrContent::read({file.bytes().begin(), file.bytes().begin() + static_cast<long>(length)}));
        }
    }
}

TEST_CASE("impossible numbers in a pre-rasterised file are refused") {
    // Bad widths and picture counts come first; the last two files have a sound item, but a block
    // length that is negative or beyond the end.
    const HbrWriter files[] = {
        HbrWriter().text("sp").numbers({-1, 4, 0, 0}).text("a").text("end").block({}),
        HbrWriter().text("sp").numbers({1 << 20, 4, 0, 0}).text("a").text("end").block({}),
        HbrWriter().text("sq").numbers({0x7fffffff}).text("a").text("end"),
        HbrWriter().text("sq").numbers({-5}).text("a").text("end"),
        HbrWriter().text("sp").numbers({1, 1, 0, 0}).text("a").text("end").numbers({-4}),
        HbrWriter().text("sp").numbers({1, 1, 0, 0}).text("a").text("end").numbers({0x7fffffff}),
    };
    for (const HbrWriter& file : files) CHECK_FALSE(HbrContent::read(file.bytes()));
}
