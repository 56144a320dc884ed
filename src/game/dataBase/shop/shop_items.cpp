/*
 * Lookups over the shop's item lists, plus the rule that takes a store id out of a bank alias.
 * Lists are handed out as filtered copies of the vectors, so callers can't change the order or
 * membership of the stored ones.
 */
#include "game/dataBase/shop/shop_items.h"

#include <algorithm>

#include "game/lookup.h"

namespace game {

using platform::Ref;

namespace {

template <class Item, class Filter>
std::vector<Ref<Item>> those(std::vector<Ref<Item>> items, const Filter& filter) {
    // An empty filter keeps everything; calling it unchecked would throw.
    if (filter) std::erase_if(items, [&](const Ref<Item>& item) { return !filter(*item); });
    return items;
}

}  // namespace

Ref<BoosterShopItem> BoostersShopSubData::getItem(std::string_view place, std::string_view alias) const {
    const Items found = generateItemsList(place, [&](const ShopItem& item) { return item.alias == alias; });
    // With an empty place the first match in catalogue order wins.
    return found.empty() ? nullptr : found.front();
}

BoostersShopSubData::Items BoostersShopSubData::generateItemsList(std::string_view place,
                                                                  const Filter& filter) const {
    Items items = those(items_, filter);
    if (!place.empty()) std::erase_if(items, [&](const auto& item) { return item->place != place; });
    return items;
}

void BoostersShopSubData::put(Ref<BoosterShopItem> item) {
    const auto former = std::ranges::find_if(
        items_, [&](const auto& each) { return each->place == item->place && each->alias == item->alias; });
    // Replacing in position keeps the catalogue order when an item is read again.
    if (former == items_.end()) {
        items_.push_back(std::move(item));
    } else {
        *former = std::move(item);
    }
}

Ref<FailEndShopItem> FailEndShopSubData::getShopItem(std::string_view mode, int attempt) const {
    const std::string group(mode);
    // Relies on attempts numbered from 1 without gaps: with three items, attempt 2 gets the second
    // and attempt 7 the third.
    return items_.get(group, std::min(attempt, static_cast<int>(items_.getItemsCount(group))));
}

std::string BankItemData::storeId() const {
    // "offer;gold5;left" gives "gold5". Without a second semicolon `substr` stops at the end, and
    // without any, `npos + 1` is 0 and the whole alias is returned.
    const std::size_t begin = alias.find(';') + 1;
    return alias.substr(begin, alias.find(';', begin) - begin);
}

Products BankItemData::getProductList(const std::function<bool(const IProduct&)>& filter) const {
    return those(receive, filter);
}

Ref<BankItemData> BankSubData::getItemByAlias(std::string_view alias) const {
    return findBy(items_, &BankItemData::alias, alias);
}

BankSubData::Items BankSubData::generateItemsList(
    const std::function<bool(const BankItemData&)>& filter) const {
    return those(items_, filter);
}

}  // namespace game
