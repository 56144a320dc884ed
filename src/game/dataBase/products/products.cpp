/*
 * Turns JSON reward records into product objects. A table pairs the written reward names with
 * functions that make the products; readReward searches it by type, and readRewards runs that over
 * a list, keeps its order and drops entries that yield nothing. A type that the table lacks gives
 * null, not an error.
 */
#include "game/dataBase/products/products.h"

#include <algorithm>
#include <limits>

#include "game/httpProtocol/local_state.h"

namespace game {

using platform::Ref;

namespace {

struct Reward {
    std::string_view name;
    std::string_view ownName;  // empty where it would mean something else
    Ref<IProduct> (*make)(int count, const std::string& alias);
};

template <class T>
Ref<IProduct> makeProduct(int count, const std::string& alias) {
    return platform::make<T>(count, alias);
}

/// Written in minutes, like all that is paid in time.
Ref<IProduct> makeDiscount(int minutes, const std::string&) {
    // The product counts seconds in an int, so with 32 bits the minutes are capped at 2147483647 /
    // 60 = 35791394, or the multiplication could overflow. 5 gives 300, -3 gives 0.
    constexpr int most = std::numeric_limits<int>::max() / 60;
    return platform::make<DiscountProduct>(std::clamp(minutes, 0, most) * 60);
}

// The first row that matches wins. Coins and chicks share the type "soft", so the chicks' rows
// leave ownName empty and "soft" reads as coins.
constexpr Reward rewards[] = {
    {LocalState::RWRD_COINS, CoinsProduct::TYPE, makeProduct<CoinsProduct>},
    {"moon_chick", {}, makeProduct<ChicksProduct>},
    {"chick", {}, makeProduct<ChicksProduct>},
    {LocalState::RWRD_FEATHER, {}, makeProduct<FeathersProduct>},
    {LocalState::RWRD_FEATHERS, FeathersProduct::TYPE, makeProduct<FeathersProduct>},
    {LocalState::RWRD_ITEM, ItemProduct::TYPE, makeProduct<ItemProduct>},
    {LocalState::RWRD_UNLIMIT_LIFE, InfinityLifeProduct::TYPE, makeProduct<InfinityLifeProduct>},
    {LocalState::RWRD_UNLIMIT_BALLOON, InfinityBalloonsProduct::TYPE, makeProduct<InfinityBalloonsProduct>},
    {LocalState::RWRD_LIFE, FullLifeProduct::TYPE, makeProduct<FullLifeProduct>},
    {LocalState::RWRD_BALLOON, FullBalloonsProduct::TYPE, makeProduct<FullBalloonsProduct>},
    {LocalState::RWRD_FORTUNA_SPINS, FortuneProduct::TYPE, makeProduct<FortuneProduct>},
    {LocalState::RWRD_DISCOUNT, {}, makeDiscount},
};

/// Servers write counts as numbers or as texts.
int countOf(const platform::Value& count) {
    return count.isText() ? platform::parseJson(count.asText()).asInt() : count.asInt();
}

}  // namespace

Ref<IProduct> readReward(const platform::Value& reward, bool ownNames) {
    const std::string type = reward.text("type");
    // Without this check an empty type would, with ownNames, match the first empty ownName in the
    // table and become chicks.
    if (type.empty()) return {};
    const auto* found = std::ranges::find_if(
        rewards, [&](const Reward& each) { return type == each.name || (ownNames && type == each.ownName); });
    if (found == std::end(rewards)) return {};
    return found->make(countOf(reward["count"]), reward.text("alias"));
}

Products readRewards(const platform::Value& list, std::initializer_list<std::string_view> accepted) {
    Products products;
    for (const platform::Value& reward : list.items()) {
        // The filter compares the type as written, before a product is made; an empty list accepts
        // everything.
        if (accepted.size() > 0 && std::ranges::find(accepted, reward.text("type")) == accepted.end())
            continue;
        if (auto product = readReward(reward)) products.push_back(std::move(product));
    }
    return products;
}

}  // namespace game
