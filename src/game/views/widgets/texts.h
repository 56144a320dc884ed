#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

namespace tarvex {
class Text2D;
}

namespace game {

/// What goes into a place of a text: words, or a number written the shortest way (3, 1.5).
struct Filling {
    Filling(std::string words) : text(std::move(words)) {}
    Filling(std::string_view words) : text(words) {}
    Filling(const char* words) : text(words) {}
    Filling(double number);
    Filling(int number) : text(std::to_string(number)) {}
    std::string text;
};
using Fillings = std::initializer_list<Filling>;

/// The text of a key in the player's language, with "{0}", "{1}" … filled: `localized("level_title", {22})`.
std::string localized(std::string_view key, Fillings values = {});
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
