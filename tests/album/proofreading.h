#pragma once

#include <compare>
#include <string>
#include <vector>

class Player;

// What a machine can tell of a page. Only what lies in front counts: of a window, not the map behind it.

namespace album {

/// How hard the texts press against their boxes: the greater, the worse the language fits.
struct Tightness {
    /// Of the text that has to shrink most, 0 to 1.
    double shrinking = 0;
    /// Decides where nothing shrinks: the area that all letters cover.
    double ink = 0;

    auto operator<=>(const Tightness&) const = default;
};
Tightness tightness();

/// What a player reads there, from back to front: "SHOP · 30 · 0.99 ¤".
std::string wordsInFront();

/// A line for each text that is a key, has a place unfilled or a letter that its font lacks, leaves its box
/// or the screen, breaks on a ribbon, runs into another, or is too small to read.
std::vector<std::string> faultsOfTexts(Player& player);

/// A line for each text of any language that would say "1 pieces". Tries it with 1, 2, 5 and 21.
std::vector<std::string> faultsOfNumbers(Player& player);

/// Points at every button and presses it, without letting go on it. A line for each that does not show three
/// different states, or is silent.
std::vector<std::string> faultsOfButtons(Player& player);

}  // namespace album
