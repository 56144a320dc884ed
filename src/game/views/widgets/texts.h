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
/// "3/8"
std::string fractionText(int part, int whole);

/// The form that a noun takes after a number. Only Russian has `few`, and says `one` of 21, 31 …
enum class Plural { one, few, many };
/// In the player's language.
Plural pluralOf(int count);

/// A time left: "04:59" below an hour, "23:59:12" below two days, then "3 d 4 h".
std::string countdownText(double seconds);
/// A time won: "30 min", "1.5 h".
std::string minutesText(int minutes);
/// The same in its largest whole unit: "59 min", "2 h", "1 d".
std::string secondsText(int seconds);

}  // namespace game
