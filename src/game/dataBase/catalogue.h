#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "game/lookup.h"
#include "platform/core/object.h"

namespace game {

/// Items in the order in which they came, each under an `alias()` of its own.
template <class Item>
class Catalogue {
public:
    using Filter = std::function<bool(const Item&)>;

    /// The first item of an alias stays.
    void add(platform::Ref<Item> item) {
        if (!getByAlias(item->alias())) items_.push_back(std::move(item));
    }

    Item* getByAlias(std::string_view alias) const { return findBy(items_, &Item::alias, alias); }

    std::vector<platform::Ref<Item>> generateList(const Filter& filter = {}) const {
        std::vector<platform::Ref<Item>> list;
        for (const auto& item : items_) {
            if (!filter || filter(*item)) list.push_back(item);
        }
        return list;
    }

private:
    std::vector<platform::Ref<Item>> items_;
};

}  // namespace game
