#pragma once

#include <string>

#include "game/dataBase/texts/localized.h"

namespace tarvex {
class Text2D;
}

namespace game {

/// Fills "{0}", "{1}" … of the words that a field shows.
void fillIn(tarvex::Text2D& field, Fillings values);

/// "12 480", with a blank that does not break.
std::string groupedNumber(long long number);
/// A time left: "04:59" below an hour, "23:59:12" below two days, then "3 d 4 h".
std::string countdownText(double seconds);
/// A time won: "30 min", "1.5 h".
std::string minutesText(int minutes);
/// The same in its largest whole unit: "59 min", "2 h", "1 d".
std::string secondsText(int seconds);

}  // namespace game
