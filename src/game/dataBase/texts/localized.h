#pragma once

#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>

namespace game {

/// What goes into a place of a text: words, or a number, which also decides the forms of the nouns.
struct Filling {
    Filling(std::string words) : text(std::move(words)) {}
    Filling(std::string_view words) : text(words) {}
    Filling(const char* words) : text(words) {}
    Filling(double number);
    Filling(int number);
    std::string text;
    std::optional<int> count{};
};
using Fillings = std::initializer_list<Filling>;

/// The text of a key in the player's language, with its places filled: `localized("level_title", {22})`.
/// "{0}" takes the first value. "{0:a frog|# frogs}" takes the form that follows from it, and "#" the number.
std::string localized(std::string_view key, Fillings values = {});
/// The same for words that are there already.
std::string filled(std::string_view text, Fillings values);

}  // namespace game
