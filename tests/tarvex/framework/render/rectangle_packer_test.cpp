/*
 * Checks the atlas packer by its results: exact sizes and places for small sets, and the absence
 * of overlap for four hundred mixed ones. Both tests insert first, call optimalPack once, and read
 * the size and the places after that.
 */
#include "tarvex/framework/render/atlas/rectangle_packer.h"

#include <doctest/doctest.h>

#include <map>
#include <utility>

using tarvex::RectanglePacker;

TEST_CASE("the packer finds the smallest atlas and a free place for every picture") {
    struct Case {
        std::vector<std::pair<int, int>> sizes;
        int width, height;
        std::vector<std::pair<int, int>> places;
    };
    const Case cases[] = {
        {{}, 64, 64, {}},
        {{{100, 50}, {30, 30}}, 128, 128, {{0, 0}, {0, 50}}},
        {{{60, 60}, {60, 60}, {60, 60}, {60, 60}, {60, 60}},
         256,
         128,
         {{0, 0}, {0, 60}, {60, 0}, {60, 60}, {120, 0}}},
        {{{2048, 2048}}, 2048, 2048, {{0, 0}}},
        {{{2049, 10}, {30, 30}}, 2048, 2048, {{0, 0}}},
    };
    for (const Case& c : cases) {
        RectanglePacker packer(2048, 2048);
        // The key repeats the width, so that the check below can tell whether a place still
        // belongs to its own picture after packing.
        for (auto [w, h] : c.sizes) packer.insertRectangle(w, h, std::to_string(w));
        packer.optimalPack();
        CHECK(packer.width() == c.width);
        CHECK(packer.height() == c.height);
        // A picture 2049 wide does not fit into 2048 and is not counted, which leaves one place
        // for two pictures. The counts must agree before the loop, which uses its index on
        // c.places too.
        REQUIRE(packer.rectangleCount() == static_cast<int>(c.places.size()));
        for (int i = 0; i < packer.rectangleCount(); ++i) {
            const auto& place = packer.getRectangle(i);
            CHECK(std::pair(place.x, place.y) == c.places[static_cast<std::size_t>(i)]);
            CHECK(packer.getRectangleKey(i) == std::to_string(place.width));
        }
    }
}

TEST_CASE("placed pictures never overlap and stay inside") {
    RectanglePacker packer(2048, 2048);
    unsigned seed = 7;
    const auto next = [&seed](int range) {
        // The unsigned product may wrap, and the shift leaves at most 65535, so the cast cannot
        // turn negative.
        return static_cast<int>((seed = seed * 1103515245u + 12345u) >> 16) % range;
    };
    for (int i = 0; i < 400; ++i) packer.insertRectangle(5 + next(150), 5 + next(90), std::to_string(i));
    packer.optimalPack();
    CHECK(packer.allPlaced());
    for (int i = 0; i < packer.rectangleCount(); ++i) {
        const auto& a = packer.getRectangle(i);
        CHECK((a.right() <= packer.width() && a.bottom() <= packer.height()));
        for (int j = 0; j < i; ++j) {
            const auto& b = packer.getRectangle(j);
            CHECK((a.right() <= b.x || b.right() <= a.x || a.bottom() <= b.y || b.bottom() <= a.y));
        }
    }
}
