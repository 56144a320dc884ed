#pragma once

#include <string>

#include "game/dataBase/texts/amounts.h"
#include "game/dataBase/texts/localized.h"

namespace tarvex {
class Text2D;
}

namespace game {

/// Fills "{0}", "{1}" … of the words that a field shows.
void fillIn(tarvex::Text2D& field, Fillings values);

/// Writes a time that runs, or words with one in them. All figures take the same room, so that nothing else
/// moves.
void showTime(tarvex::Text2D& field, std::string words);

/// "3/8"
std::string fractionText(int part, int whole);

}  // namespace game
