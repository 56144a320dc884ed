#pragma once

#include <cstddef>
#include <string>

namespace game {

// How numbers and times are written in the player's language. All screens write them alike.

/// "12 480", with a blank that does not break.
std::string groupedNumber(long long number);
/// With two decimals at most: "1.5", in most languages "1,5".
std::string decimalNumber(double number);
/// With two decimals always: "1.50".
std::string centsNumber(double number);

/// Which of its forms a noun takes after a number. Russian has three, for 1, 2 and 5; the others have two.
std::size_t pluralForm(long long count);

/// A time won, or for sale: "30 min", "1.5 h".
std::string minutesText(int minutes);
/// How long a discount lasts, in whole minutes, hours or days: "1 h" for an hour and a half.
std::string wholeTimeText(int seconds);

}  // namespace game
