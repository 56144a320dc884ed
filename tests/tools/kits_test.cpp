/*
 * Builds kits, fonts and single pictures from a small workbench of sources and inspects the files
 * that come out. A case writes its sources, calls mistakes(), which runs the build and returns the
 * complaints as text, and then reads the results from the output folder. Calling mistakes() again
 * builds again, which is how the cases on changed and removed sources work. The expected sizes and
 * positions follow from the one drawing that the constructor writes.
 */
#include <doctest/doctest.h>
#include <fontconfig/fontconfig.h>

#include <algorithm>
#include <array>

#include "platform/app/codec.h"
#include "support/workbench.h"
#include "tarvex/framework/render/datas/hbr_content.h"

using namespace content;

namespace {

struct Workshop : Workbench {
    Workshop() {
        // The canvas runs from -20 to 20 both ways. With the shift of 3, "a" covers x -7 to -1 and
        // y -4 to 4. The first rectangle of "b" covers x 8 to 12 and y 1 to 3, and its second
        // begins at x 38, outside the canvas.
        write("pictures/dot.svg", R"svg(<svg viewBox="-20 -20 40 40"><g id="all" transform="translate(3 0)">
            <rect id="a" x="-10" y="-4" width="6" height="8" fill="#ff0000"/>
            <g id="b" transform="translate(5 1)"><rect width="4" height="2"/><rect x="30" width="1" height="1"/></g>
            </g></svg>)svg");
    }
    // Needs a build before it. The file is raw deflate data, inflated and then parsed; a failure
    // ends the case, since there would be nothing to look into.
    tarvex::HbrContent kit(const std::string& name) const {
        const auto file = readFile(places.output / "hbr/kits" / (name + ".hbr"));
        const auto inflated = platform::inflateRaw(platform::bytesOf(file));
        REQUIRE(inflated);
        const auto content = tarvex::HbrContent::read(*inflated);
        REQUIRE(content);
        return *content;
    }
};

}  // namespace

// One empty pixel more where the ink does not fill a side.
TEST_CASE("a kit holds the ink of each item, seen from its origin") {
    Workshop shop;
    // The origin is subtracted from the place of the ink: x = -10 - 1 = -11 and y = -4 - 2 = -6.
    shop.write("kits/common.items", "dots/shared = dot.svg@a  origin 1,2\n");
    shop.write("kits/room.kit", R"(
include common.items
dots/whole = dot.svg            # cut at its canvas
dots/group = dot.svg#b
dots/alone = dot.svg@b
dots/big   = dot.svg@a  scale 2  recolor #ff0000=#0000ff
dots/{x,y} = dot.svg@a #b*2
dots/bare  = dot.svg  without a
dots/hop   = dot.svg@a
    frames 3
    a  x 1:0 linear 3:10
dots/nine  = dot.svg@a  nine 11,17,25,18
dots/three = dot.svg@a  three 11,17,25,18
)");
    CHECK(shop.mistakes() == "");
    const auto kit = shop.kit("room");
    // The position and size are those of the item's first image, while lastX belongs to its last
    // and so shows movement or a change of picture.
    struct Expected {
        const char* name;
        std::size_t images;
        int x, y, width, height, lastX;
    };
    // In "whole" the ink spans x -7 to 12 and y -4 to 4. "a" fills the left side, but the other
    // three sides get an empty pixel, which gives 20 by 10 from -7,-5. "group" is not cut at the
    // canvas and reaches x 39, so it is 32 wide with its empty pixel; "alone" is the same ink seen
    // from the origin of "b". "x" ends with two pictures of "b", hence lastX 8, and "hop" has
    // moved by 10 on its third frame, from -10 to 0.
    for (const auto& [name, images, x, y, width, height, lastX] :
         {Expected{"dots$whole", 1, -7, -5, 20, 10, -7},
          {"dots$group", 1, 8, 0, 32, 4, 8},
          {"dots$alone", 1, 0, -1, 32, 4, 0},
          {"dots$big", 1, -20, -8, 12, 16, -20},
          {"dots$x", 3, -10, -4, 6, 8, 8},
          {"dots$shared", 1, -11, -6, 6, 8, -11},
          {"dots$bare", 1, 8, 1, 4, 2, 8},
          {"dots$hop", 3, -10, -4, 6, 8, 0},
          {"dots$nine", 9, 0, 0, 1, 1, 0},
          {"dots$three", 9, 0, 0, 1, 4, 0}}) {
        CAPTURE(name);
        const auto item = std::find_if(kit.items.begin(), kit.items.end(),
                                       [&](const auto& one) { return one.name == name; });
        // The iterator is used below, so a missing item has to end the case here.
        REQUIRE(item != kit.items.end());
        CHECK(item->imageCount == images);
        const auto& image = kit.images[item->firstImage];
        CHECK(image.x == x);
        CHECK(image.y == y);
        CHECK(image.width == width);
        CHECK(image.height == height);
        // The images of an item lie one after another, beginning at firstImage.
        CHECK(kit.images[item->firstImage + images - 1].x == lastX);
        if (std::string(name) == "dots$nine") {
            // The cuts are left, top, right and bottom, measured from the edges of a 40 by 40
            // canvas around the origin of "a". There the ink spans x 10 to 16 and y 16 to 24. The
            // right cut is at 40 - 25 = 15 and leaves 1, the bottom cut at 40 - 18 = 22 leaves 2.
            CHECK(item->rightWidth == 1);
            CHECK(item->bottomHeight == 2);
        }
        const auto picture = platform::decodeImage(kit.encoded(image));
        REQUIRE(picture);
        CHECK(picture.bitmap.width == width);
        if (std::string(name) == "dots$big")
            CHECK(picture.bitmap.at(5, 5) == platform::Bitmap::pixel(0, 0, 255));
    }
}

TEST_CASE("only what has changed is built again") {
    Workshop shop;
    shop.write("kits/one.kit", "dot = dot.svg\n");
    shop.write("pictures/other.svg", R"(<svg viewBox="0 0 9 9"><rect width="5" height="5"/></svg>)");
    shop.write("kits/two.kit", "dot = other.svg\n");
    shop.write("layouts/a.layout", "kits kits/two\ndot pic dot\n");
    shop.write("layouts/a b.layout", "kits kits/two\ndot pic dot\n");
    CHECK(shop.mistakes() == "");
    // The time of writing tells whether a build touched a file, even if its bytes came out the
    // same.
    const auto time = [&](const char* file) { return fs::last_write_time(shop.places.output / file); };
    const auto one = time("hbr/kits/one.hbr"), two = time("hbr/kits/two.hbr");
    // Only the picture changes, not the kit that names it, so the build has to follow the
    // dependency from two.kit to other.svg.
    shop.write("pictures/other.svg", R"(<svg viewBox="0 0 9 9"><rect width="6" height="5"/></svg>)");
    CHECK(shop.mistakes() == "");
    CHECK(time("hbr/kits/one.hbr") == one);
    CHECK(time("hbr/kits/two.hbr") > two);
    // The rectangle fills its own bounds, so no empty pixel is added to its width of 6.
    CHECK(shop.kit("two").images[0].width == 6);

    // The output of a removed layout must go too, also when the name holds a blank.
    for (const std::string name : {"a", "a b"}) {
        fs::remove(shop.places.source / "layouts" / (name + ".layout"));
        CHECK(shop.mistakes() == "");
        CHECK_FALSE(fs::exists(shop.places.output / "compositions" / (name + ".json")));
    }
    shop.write("settings/passing.json", "{}");
    CHECK(shop.mistakes() == "");
    CHECK(fs::exists(shop.places.output / "settings/passing.json"));
    fs::remove(shop.places.source / "settings/passing.json");
    CHECK(shop.mistakes() == "");
    CHECK_FALSE(fs::exists(shop.places.output / "settings/passing.json"));
}

TEST_CASE("a single picture is laid together from its layers, and follows their changes") {
    using platform::Bitmap;
    Workshop shop;
    // Rewrites the layer, builds and returns the finished picture. A second call therefore shows
    // whether a changed layer reaches a picture that already exists.
    const auto write = [&](const std::string& colour) {
        // The raw string ends right after the quote that opens the fill attribute, so the colour
        // can be put in there.
        shop.write("pictures/spot.svg",
                   R"(<svg viewBox="-2 -2 4 4"><rect width="2" height="2" fill=")" + colour + "\"/></svg>");
        REQUIRE(shop.mistakes() == "");
        return platform::decodeImage(platform::bytesOf(readFile(shop.places.output / "both.png"))).bitmap;
    };
    // The origin is in the middle of the 40 by 40 canvas, hence the 20 added to both coordinates.
    const auto pixel = [](const auto& image, int x, int y) { return image.at(20 + x, 20 + y); };
    shop.write("bitmaps.txt", "both.png = dot.svg\n    spot.svg at -5,0 turn 180 scale 2\n");
    const auto green = write("#00ff00");
    // The square from 0 to 2 is doubled to 0 to 4, turned to -4 to 0 and moved by -5, so it covers
    // x -9 to -5 and y -4 to 0. The point at y 1 lies below it and shows the red of the dot.
    CHECK(pixel(green, -6, -1) == Bitmap::pixel(0, 255, 0));
    CHECK(pixel(green, -9, -4) == Bitmap::pixel(0, 255, 0));
    CHECK(pixel(green, -6, 1) == Bitmap::pixel(255, 0, 0));
    CHECK(pixel(write("blue"), -6, -1) == Bitmap::pixel(0, 0, 255));
}

TEST_CASE("a mistake outside the layouts is told with its file and line, too") {
    // Each entry holds the file to write, its text and a part of the expected complaint. Where the
    // slip is on the second line, the first is correct, so a wrong count of lines would show.
    for (const auto& [file, text, message] : std::vector<std::array<const char*, 3>>{
             {"kits/bad.kit", "a = dot.svg#b\nc = dot.svg#nobody\n", "content/kits/bad.kit:2: "},
             {"kits/bad.kit", "c = dot.svg#nobody\n", "content/kits/bad.kit:1: "},
             {"kits/bad.kit", "c = dot.svg scale 0\n", "content/kits/bad.kit:1: "},
             {"kits/bad.kit", "c = dot.svg\nc = dot.svg\n", "content/kits/bad.kit:2: "},
             {"kits/bad.kit", "fig = dot.svg rig b\nfig/b = dot.svg\n", "two pictures \"fig/b\""},
             {"styles/two.style", "motion hop x 5\nmotion hop x 6\n", "content/styles/two.style:2: "},
             {"particles/p.particles", "texture dot.svg\nblendFuncSource 7\n",
              "content/particles/p.particles:2: "},
             {"fonts.txt", "Big_40 text digits\nBig_40 text digits\n", "content/fonts.txt: has two"},
             {"particles/p.particles", "texture dot.svg\nspeed fast\n", "content/particles/p.particles:2: "},
             {"settings/a.json", "{\n\"a\": }", "content/settings/a.json:2: "}}) {
        CAPTURE(text);
        Workshop shop;
        shop.write(file, text);
        const std::string mistakes = shop.mistakes();
        CHECK(mistakes == doctest::Contains(message));
        // One line means one mistake: a slip must not draw further complaints after it.
        CHECK(std::count(mistakes.begin(), mistakes.end(), '\n') == 1);
        CHECK(shop.mistakes() == mistakes);  // it does not go away by itself
    }
}

TEST_CASE("every letter has its picture and its numbers") {
    Workshop shop;
    shop.write("fonts.txt", "Big_40 display capitals outline #112233\nSmall_20 text all\n");
    CHECK(shop.mistakes() == "");
    const auto kit = shop.kit("font");
    std::size_t letters = 0;
    for (const char* name : {"Big_40", "Small_20"}) {
        const auto metrics =
            readJson(shop.places.output / "fonts" / (std::string(name) + ".json"), shop.places.output);
        // The letters of both fonts are added up, to be compared with the number of items in the
        // one kit they share.
        letters += metrics.size();
        for (const auto& [code, numbers] : metrics.fields()) {
            // The keys of the metrics are decimal character codes, and the same code ends the name
            // of the item in the kit.
            const std::string item = "fonts$" + std::string(name) + "$id_" + code;
            CHECK(std::any_of(kit.items.begin(), kit.items.end(),
                              [&](const auto& one) { return one.name == item; }));
            CHECK(numbers.number("xdv") > 0);
        }
        CHECK(metrics.has("1078"));  // ж
    }
    // Each letter was found among the items above; equal counts also rule out pictures that no
    // metrics mention.
    CHECK(letters == kit.items.size());
}

TEST_CASE("a typeface that is not installed stops the build, with no word on what follows from that") {
    Workshop shop;
    shop.write("fonts.txt", "Small_20 text all\n");
    // Takes a reference of our own, because setting another configuration drops the one fontconfig
    // holds on the current.
    FcConfig* const installed = FcConfigReference(nullptr);
    // A newly created configuration knows no fonts, so no typeface can be found.
    FcConfigSetCurrent(FcConfigCreate());
    // CHECK goes on after a failure, so the real configuration is put back in either case and
    // later cases find their fonts.
    CHECK_THROWS_WITH(shop.mistakes(), doctest::Contains("is not installed"));
    FcConfigSetCurrent(installed);
    // The build that was stopped must leave nothing behind that spoils the next one.
    CHECK(shop.mistakes() == "");
}

TEST_CASE("a letter is drawn alike whatever has been drawn before it") {
    Workshop shop;
    std::string fonts;
    constexpr int pairs = 20;
    // The two typefaces take turns, and the names differ just in their number, from 100 to 119.
    // Whatever one drawing left behind for the next would show as a difference between files that
    // ought to be alike.
    for (int i = 0; i < pairs; ++i) {
        const std::string size = std::to_string(100 + i) + "_30";
        fonts += "Text" + size + " text digits\nDisplay" + size + " display digits\n";
    }
    shop.write("fonts.txt", fonts);
    REQUIRE(shop.mistakes() == "");
    for (const std::string face : {"Text", "Display"}) {
        std::set<std::string> drawn;
        for (int i = 0; i < pairs; ++i)
            drawn.insert(
                readFile(shop.places.output / "fonts" / (face + std::to_string(100 + i) + "_30.json")));
        // A set keeps equal contents once, so a single entry means twenty identical files.
        CHECK(drawn.size() == 1);
    }
}
