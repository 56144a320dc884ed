#pragma once

#include <string_view>

namespace game {

/// The repair that the tutorial makes with the player.
constexpr std::string_view TUTORIAL_META_ALIAS = "meta_7";

/// What the overlay must know of a step besides its words and its picture.
struct Lesson {
    /// Which of the overlay's compositions shows it.
    enum class Card { first, level, lobby };

    std::string_view alias;
    Card card = Card::level;
    /// The thing on the screen that it points at: "a.b" is a "b" anywhere inside an "a". May be empty.
    std::string_view target{};
    /// Does for the player what a tap on that thing does. With it, a tap beside the thing does not go on.
    void (*lead)() = nullptr;
    bool twoPages = false;
    /// Its button only closes it, and he looks round by himself.
    bool leadsByThingOnly = false;
    /// The number that its words name.
    int (*number)() = nullptr;
    /// A tap on the thing itself does this instead, where that is more than the lead. False when it is still
    /// shut.
    bool (*open)() = nullptr;
};

/// A step without a row of its own is one page at the start of a level.
const Lesson& lessonOf(std::string_view alias);

/// Stores what is done once this step has closed. The steps of a chain count only when the last is over.
void saveAfter(std::string_view alias);

}  // namespace game
