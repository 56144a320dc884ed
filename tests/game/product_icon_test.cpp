/*
 * Asks for the same icon for a disposed and a living container, and expects it only in the living
 * one.
 */
#include "game/views/widgets/product_icon.h"

#include <doctest/doctest.h>

#include "support/player.h"

using namespace game;

TEST_CASE("an icon that comes after its window has gone is not made") {
    Player player({.plays = false});
    const auto gone = platform::make<tarvex::Sprite2D>(), staying = platform::make<tarvex::Sprite2D>();
    const Products coins =
        ProductIcon::parseRewardProducts(platform::parseJson(R"([{"type": "coins", "count": "7"}])"));
    REQUIRE(coins.size() == 1);
    CHECK(coins[0]->count() == 7);
    gone->dispose();
    for (const auto& container : {gone, staying}) ProductIcon::getIcon(coins[0], container);
    // The disposed container was asked first, so its emptiness counts only once the other icon has
    // arrived.
    player.waitUntil([&] { return staying->numChildren() == 1; });
    CHECK(gone->numChildren() == 0);
}
