#pragma once

#include <algorithm>
#include <string_view>
#include <vector>

#include "game/dataBase/products/products.h"
#include "platform/core/geometry.h"
#include "platform/core/guard.h"

namespace game {

/// What the player has been paid and is yet to see arrive. Until it has landed, or nobody holds this any
/// more, the lobby shows what he has without it. A window makes it before the payment:
///
///     const auto prizes = make<Prizes>(chest->rewardProductList);
///     ask<RequestChestRewardGet>(…);
///     prizes->flyFrom(takeRewards(part("container")));
class Prizes final : public platform::Object {
public:
    /// They have set out: the body is the object.
    static constexpr std::string_view TAKEN = "PrizesTaken";
    /// Something has arrived, or been drawn: the lobby counts anew.
    static constexpr std::string_view COUNTED = "PrizesCounted";

    explicit Prizes(Products goods);

    /// They leave these places on the stage for the lobby: one each, and the rest from the last. Without a
    /// lobby they are simply his.
    void flyFrom(std::vector<platform::Point> places);
    /// For what is won where no lobby is: they travel along, and set out from here when he stands in one.
    void flyOnArrival(platform::Point place);
    static void letTravellersFly();

    const Products& goods() const { return goods_; }
    platform::Point placeOf(std::size_t good) const { return places_.at(std::min(good, places_.size() - 1)); }
    void land(std::size_t good, int count);

    /// How many of these goods are still to come.
    template <class... Goods>
    static int awaited() {
        return awaitedIf([](const IProduct& good) { return (good.is<Goods>() || ...); });
    }
    /// While it is held, the lobby does not count: for a prize that is drawn and paid at once.
    static platform::Switch& beingDrawn();

private:
    static int awaitedIf(bool (*counts)(const IProduct&));

    Products goods_;
    std::vector<int> onTheWay_;  // of each good
    std::vector<platform::Point> places_;
};

}  // namespace game
