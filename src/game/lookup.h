#pragma once

#include <algorithm>
#include <functional>

// Finding one thing among many. What is not found is null. Where a container holds its things by `Ref`, the
// answer is the thing itself.

namespace game {

namespace detail {

template <class Entry>
auto* thingIn(Entry& entry) {
    if constexpr (requires { entry.get(); }) {
        return entry.get();
    } else {
        return &entry;
    }
}

}  // namespace detail

/// The first whose field or getter has this value: `findBy(chests_, &ChestData::aliasEpisode, alias)`.
template <class List, class Field, class Wanted>
auto* findBy(List& list, Field field, const Wanted& wanted) {
    const auto found = std::ranges::find_if(
        list, [&](auto& entry) { return std::invoke(field, *detail::thingIn(entry)) == wanted; });
    return found == std::ranges::end(list) ? nullptr : detail::thingIn(*found);
}

/// What a map holds under this key.
template <class Map, class Key>
auto* findIn(Map& map, const Key& key) {
    const auto found = map.find(key);
    return found == map.end() ? nullptr : detail::thingIn(found->second);
}

template <class List, class Wanted>
bool contains(const List& list, const Wanted& wanted) {
    return std::ranges::find(list, wanted) != std::ranges::end(list);
}

}  // namespace game
