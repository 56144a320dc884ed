/*
 * Sends pictures, packed bytes and XML through the codecs and back, and then feeds them damaged,
 * cut or oversized input. Failure is expected as an empty result that tests false, not as an
 * exception or a partial result. The limits passed to decodeImage and inflateRaw are tried at or
 * just beyond their edge.
 */
#include "platform/app/codec.h"

#include <doctest/doctest.h>

#include <random>

#include "platform/app/xml.h"

using namespace platform;

namespace {

// Red and green stay at 126 or below, since x * 2 & 127 starts again from 0 at x = 64, while alpha
// runs from 128 upwards. So no colour part exceeds its alpha.
Bitmap gradient(int width, int height) {
    Bitmap bitmap(width, height);
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x)
            bitmap.row(y)[x] = Bitmap::pixel(x * 2 & 127, y * 2 & 127, 60, 128 + (x & 127));
    }
    return bitmap;
}

}  // namespace

TEST_CASE("a picture comes back from PNG as it was") {
    const Bitmap drawn = gradient(70, 30);
    const DecodedImage read = decodeImage(encodePng(drawn));
    REQUIRE(read);
    REQUIRE(read.bitmap.width == 70);
    int worst = 0;
    for (std::size_t i = 0; i < drawn.pixels.size(); ++i) {
        for (int shift = 0; shift < 32; shift += 8) {
            // Takes one byte of the pixel: the shift binds before the mask.
            const auto part = [&](const Bitmap& of) { return static_cast<int>(of.pixels[i] >> shift & 255); };
            worst = std::max(worst, std::abs(part(drawn) - part(read.bitmap)));
        }
    }
    // Each part may be off by one, which leaves room for rounding, but not for swapped or lost
    // channels.
    CHECK(worst <= 1);
}

TEST_CASE("damaged bytes give an error, never more") {
    const Bytes png = encodePng(gradient(40, 40));
    CHECK_FALSE(decodeImage(png, 39));
    CHECK_FALSE(decodeImage({}));
    CHECK_FALSE(decodeImage(bytesOf("GIF89a")));
    CHECK_FALSE(decodeImage(bytesOf("\xff\xd8\xff\xe0 no more")));
    // The fixed seed makes each run damage the same bytes, so a failure can be repeated.
    std::mt19937 chance(5);
    for (int round = 0; round < 300; ++round) {
        Bytes bytes = png;
        for (int i = 0; i < 3; ++i) bytes[chance() % bytes.size()] = static_cast<std::uint8_t>(chance());
        // Cuts at least one byte and possibly all. It has to follow the changes above, which take
        // a remainder by the size and need it above zero.
        bytes.resize(chance() % bytes.size());
        // The results are ignored: it only matters that both calls return.
        decodeImage(bytes);
        inflateRaw(bytes, 10'000);
    }
}

TEST_CASE("packed bytes unpack within their limit") {
    const std::string text(100'000, 'a');
    for (const int level : {0, 1, 9}) {
        const Bytes packed = deflateRaw(bytesOf(text), level);
        const auto read = inflateRaw(packed);
        REQUIRE(read);
        CHECK(textOf(*read) == text);
        CHECK(inflateRaw(packed, text.size()));
        // The limit is inclusive: 100,000 bytes pass with a limit of 100,000 and fail with 99,999.
        CHECK_FALSE(inflateRaw(packed, text.size() - 1));
        // A stream that lacks its last byte is an error, not a shorter text.
        CHECK_FALSE(inflateRaw(ByteView(packed).first(packed.size() - 1)));
    }
    // Empty input gives a result that is there but empty, unlike a failure.
    CHECK(inflateRaw(deflateRaw({}))->empty());
}

TEST_CASE("digests") {
    CHECK(sha1(bytesOf("abc")) == "a9993e364706816aba3e25717850c26c9cd0d89d");
    CHECK(md5(bytesOf("abc")) == "900150983cd24fb0d6963f7d28e17f72");
}

TEST_CASE("the particle files' language") {
    const auto root = parseXml(
        "<?xml version=\"1.0\"?><!-- leaves --><effect>\n<speed value='12.5'/><name>a &lt;b&gt; "
        "&#1078;</name></effect>\n");
    REQUIRE(root);
    CHECK(root->name == "effect");
    CHECK(root->child("speed")->number("value") == 12.5);
    CHECK(root->child("name")->text == "a <b> ж");
    for (const char* bad :
         {"", "text", "<a>", "<a></b>", "<a b></a>", "<a b='1></a>", "<a/><b/>", "<a>&lt;"}) {
        CAPTURE(bad);
        CHECK_FALSE(parseXml(bad));
    }
}

TEST_CASE("a GIF comes with its rows in order and its clear colour") {
    // Interlaced, one pixel wide: red, green, blue, clear.
    const Bytes file{71,  73, 70, 56, 57,  97, 1, 0, 4,  0,   129, 0, 0,   255, 0, 0, 0,
                     255, 0,  0,  0,  255, 9,  9, 9, 33, 249, 4,   1, 0,   0,   3, 0, 44,
                     0,   0,  0,  0,  1,   0,  4, 0, 64, 2,   4,   4, 197, 112, 5, 0, 59};
    const DecodedImage read = decodeImage(file);
    REQUIRE(read);
    // An interlaced picture of four rows stores them in the order 0, 2, 1, 3, so the decoder has
    // to sort them. The clear pixel must be 0 in all its parts.
    CHECK(read.bitmap.pixels == std::vector<std::uint32_t>{Bitmap::pixel(255, 0, 0), Bitmap::pixel(0, 255, 0),
                                                           Bitmap::pixel(0, 0, 255), 0});
    CHECK_FALSE(decodeImage(file, 3));
    // Each beginning that lacks three bytes or more must fail; those that lack only one or two are
    // not tried.
    for (std::size_t length = 0; length < file.size() - 2; ++length)
        CHECK_FALSE(decodeImage(ByteView(file).first(length)));
}
