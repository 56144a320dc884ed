#pragma once

#include <string_view>

#include "tarvex/bbshot/bubble.h"

namespace game {

/// What a ball is, as levels and boosters name it (`BubbleVarsComponent::type`).
struct BubbleType {
    enum : int {
        UNDEFINED = -1,
        HOSTAGE_SINGLE = 0,
        SIMPLE = 1,
        HOSTAGE_7_CENTER = 2,
        HOSTAGE = 3,
        GHOST = 4,
        WOODEN = 6,
        SIMPLE_RANDOM = 8,  // becomes a plain ball of a colour in play
        FEATHERS = 9,
        BLACK_HOLE = 10,
        SHAMAN = 14,
        LINE_BLAST = 15,
        FISH_HEDGEHOG = 17,
        MILL = 18,
        POISON = 19,
        MOUSE = 21,
        BEE = 23,
        FLASK = 26,
        EMPTY_BOA = 30,
        TURTLE = 101,  // the fireball
        FROG = 102,
        SNOWBALL = 103,
        KEY = 104  // in the middle of a wheel
    };
};

/// What a ball may carry besides (`BubbleVarsComponent::modifiers`).
struct BubbleModifier {
    static constexpr std::string_view DRAGON = "1";
    static constexpr std::string_view CRYSTAL = "2";
    static constexpr std::string_view WEB = "3";
    static constexpr std::string_view BOA_HEAD = "4";
    static constexpr std::string_view BOA_BODY = "5";
};

/// What a level may say about one ball (`BubbleVarsComponent::attributes`).
struct BubbleAttribute {
    static constexpr std::string_view MOUSE_DIRECTION = "direction";  // "1.0": clockwise
    static constexpr std::string_view BOMB_TIMER = "bombTimer";       // shots before a flask blows up
};

struct BubbleColor {
    static constexpr std::string_view PINK = "pink";
    static constexpr std::string_view RED = "red";
    static constexpr std::string_view GREEN = "green";
    static constexpr std::string_view BLUE = "blue";
    static constexpr std::string_view VIOLET = "violet";
    static constexpr std::string_view ORANGE = "orange";
    static constexpr std::string_view UNDEFINED = "undefined";

    /// A level of N colours plays with the first N.
    static constexpr auto getWithPriority() { return tarvex::BubblesColorsProcess::COLORS; }
};

}  // namespace game
