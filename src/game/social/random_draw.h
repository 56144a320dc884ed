#pragma once

#include <vector>

#include "platform/core/clock.h"

namespace game {

/// So many of them, each with the same chance; all, in their order, when there are no more than that.
template <class T>
std::vector<T> drawAtRandom(std::vector<T> pool, std::size_t count) {
    if (pool.size() <= count) return pool;
    std::vector<T> drawn;
    while (drawn.size() < count) {
        const auto one = pool.begin() + platform::Random::below(static_cast<int>(pool.size()));
        drawn.push_back(std::move(*one));
        pool.erase(one);
    }
    return drawn;
}

}  // namespace game
