/*
 * Splits links into library, hybrid and item with LinkageFormat, row by row from a table, refuses
 * links that name no library, and turns one link into its hybrid form.
 */
#include "tarvex/framework/render/content_links.h"

#include <doctest/doctest.h>

using tarvex::LinkageFormat;

TEST_CASE("a content link tells its library and its item") {
    struct Case {
        const char *link, *library, *hybrid, *item;
    };
    // The folder row keeps just "ray" as its item, while "ray.png" and a bare trailing slash leave
    // the item empty. A hybrid link also yields the plain library link that it stands for.
    const Case cases[] = {
        {"kits/inGame.kit", "kits/inGame.kit", "", ""},
        {"kits/inGame.kit/kit$inGame$ray", "kits/inGame.kit", "", "kit$inGame$ray"},
        {"kits/inGame.kit/folder/ray", "kits/inGame.kit", "", "ray"},
        {"kits/inGame.kit/ray.png", "kits/inGame.kit", "", ""},
        {"kits/inGame.kit/", "kits/inGame.kit", "", ""},
        {"hbr/kits/inGame.hbr", "kits/inGame.kit", "hbr/kits/inGame.hbr", ""},
        {"hbr/kits/inGame.hbr/ray", "kits/inGame.kit", "hbr/kits/inGame.hbr", "ray"},
    };
    for (const Case& c : cases) {
        const auto parsed = LinkageFormat::format(c.link);
        REQUIRE(parsed);
        CHECK(parsed->libraryLink == c.library);
        CHECK(parsed->HBRLink == c.hybrid);
        CHECK(parsed->itemLink == c.item);
    }
    for (const char* link : {"compositions/map.json", "bitmaps/kitten.png", "kits/kit"})
        CHECK_FALSE(LinkageFormat::format(link));
    CHECK(LinkageFormat::toHybrid("kits/inGame.kit/ray") == "hbr/kits/inGame.hbr/ray");
}
