/*
 * Draws one SVG in two ways, through the library that the game reads and through the kit tools,
 * and compares the results pixel by pixel. Before that it checks how file names become items.
 */
#include "content/vector_library.h"

#include <doctest/doctest.h>

#include "content/kit.h"
#include "platform/app/codec.h"
#include "support/folder.h"
#include "tarvex/framework/common/raster/rasterization_proxy.h"
#include "tarvex/framework/common/raster/vector_item.h"

// A kit that is drawn beforehand and a library that the game draws itself must look the same.
TEST_CASE("the game's own drawing of a library agrees with the kits") {
    // The centre off the grid, the broken radius and the opacity give soft edges and half-clear
    // pixels, where two ways of drawing would differ first.
    const std::string svg = R"svg(<svg viewBox="-20 -20 40 40" data-grid="-4 -2 6 4">
        <circle cx="3.5" cy="1" r="12.3" fill="#38a" stroke="#fff" stroke-width="3" opacity=".7"/></svg>)svg";
    const auto bytes = platform::bytesOf(svg);
    const platform::Bytes file(bytes.begin(), bytes.end());
    // The slash becomes a dollar sign in the name, the two numbered files join into one item of
    // two frames, and the text file is passed over. The grid's width is the third number of
    // data-grid.
    const auto items = content::readVectorLibrary(
        {{"ui/ball.svg", file}, {"hop/2.svg", file}, {"hop/1.svg", file}, {"notes.txt", file}});
    REQUIRE(items.size() == 2);
    CHECK(items[0]->name() == "ui$ball");
    CHECK(items[0]->scale9Grid()->width == 6);
    CHECK(items[1]->totalFrames() == 2);

    const test::Folder folder;
    content::writeFile(folder / "pictures/ball.svg", svg);
    content::writeFile(folder / "kits/a.kit", "ui/ball = ball.svg\n");
    const auto kit = content::readKit(folder / "kits/a.kit", folder / "");
    const auto image = content::rasterize(kit.entries.at(0), folder / "", {}).at(0).images.at(0);
    const auto expected = platform::decodeImage(platform::bytesOf(image.bytes)).bitmap;

    const auto sprite = tarvex::rasterize(*items[0]);
    CHECK(*sprite->bounds ==
          platform::Rect{double(image.x), double(image.y), double(image.width), double(image.height)});
    // The loop reads both pictures with one index, so their sizes must agree.
    REQUIRE(sprite->image.bitmap->pixels.size() == expected.pixels.size());
    // The largest difference found in any of the four bytes of any pixel.
    int worst = 0;
    for (std::size_t i = 0; i < expected.pixels.size(); ++i)
        for (const int shift : {0, 8, 16, 24})
            worst =
                std::max(worst, std::abs(static_cast<int>(expected.pixels[i] >> shift & 255) -
                                         static_cast<int>(sprite->image.bitmap->pixels[i] >> shift & 255)));
    CHECK(worst <= 1);  // a picture file keeps its colours without the alpha
}
