#pragma once

#include "game/dataBase/products/products.h"

namespace game {

/// What the analytics service is told of a reward: the totals in its translated answer, not what was added.
Products totalsOf(const platform::Value& answer);

}  // namespace game
