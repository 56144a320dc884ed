#pragma once

#include <string>
#include <vector>

#include "game/dataBase/products/products.h"
#include "platform/core/geometry.h"

namespace tarvex {
class Composition2D;
}

namespace game {

/// How much of it, as tiles say it: "x3", "30 min", "2 h".
std::string amountText(const IProduct& product);

/// Puts a product's icon into an empty clip, in the place of the one that it put there before.
void showIcon(tarvex::Composition2D& place, const platform::Ref<IProduct>& product);

/// Fills a `tile` of the layouts.
void showReward(tarvex::Composition2D& tile, const platform::Ref<IProduct>& reward);

/// Fills a row of `prizes`: the panel for so many rewards, or the largest one with the first of them, and an
/// error in the log. An empty list hides the row.
void showRewards(tarvex::Composition2D& row, const Products& rewards);

/// The player takes them: their icons leave the row. Gives their places on the stage.
std::vector<platform::Point> takeRewards(tarvex::Composition2D& row);

/// Fills a `progress` groove, and writes "3/8" into it.
void showProgress(tarvex::Composition2D& groove, int done, int total);

}  // namespace game
