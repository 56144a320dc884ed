#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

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
/// The same for words that are there already.
std::string filled(std::string text, Fillings values);

}  // namespace game
