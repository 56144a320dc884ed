/*
 * Packs three items, reads them back, and then spoils the archive by cutting and by flipping bytes
 * to see how the reader copes.
 */
#include <doctest/doctest.h>

#include "platform/app/zip.h"

using namespace platform;

TEST_CASE("a library is written and read whole, and a damaged one is refused") {
    const Bytes noise{1, 2, 3};
    const Bytes dull(5000, 7);
    Bytes file = writeZip({{"sounds/pop.ogg", noise}, {"empty", {}}, {"dull", dull}});
    const auto items = readZip(file);
    REQUIRE(items);
    REQUIRE(items->size() == 3);
    CHECK(items->at(0).name == "sounds/pop.ogg");
    CHECK(items->at(0).bytes == noise);
    CHECK(items->at(2).bytes == dull);
    // The dull item alone unpacks to 5000 bytes, more than the 4000 allowed here.
    CHECK_FALSE(readZip(file, 4000));

    for (std::size_t length = 0; length < file.size(); ++length)
        CHECK_FALSE(readZip(ByteView(file).first(length)));
    for (std::size_t place = 0; place < file.size(); ++place) {
        // A fresh copy each time, so exactly one byte is wrong, with all its bits turned.
        Bytes damaged = file;
        damaged[place] = static_cast<std::uint8_t>(damaged[place] ^ 0xFF);
        readZip(damaged);  // any answer, but no reading outside the bytes
    }
}
