#pragma once

#include <array>
#include <string_view>

#include "game/mechanics/game.h"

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

struct BubbleColor {
    static constexpr std::string_view PINK = "pink";
    static constexpr std::string_view RED = "red";
    static constexpr std::string_view GREEN = "green";
    static constexpr std::string_view BLUE = "blue";
    static constexpr std::string_view VIOLET = "violet";
    static constexpr std::string_view ORANGE = "orange";
    static constexpr std::string_view UNDEFINED = "undefined";

    /// A level of N colours plays with the first N.
    static constexpr std::array<std::string_view, 5> getWithPriority() {
        return {BLUE, RED, PINK, GREEN, VIOLET};
    }
};

/// A type or modifier of balls. There is one of each for the whole life of the game; it runs during a level.
class BaseBubbleProcess : public tarvex::Process {
public:
    /// The whole settings of the mechanics, once.
    virtual void setConfigs(const platform::Value&) {}
    /// Whether the process takes the ball, which is then connected to it. One that does not take it lets go
    /// of whatever it had added to that ball before.
    virtual bool checkBubble(tarvex::Entity*) { return false; }

protected:
    Game* game() const { return gameOf(*this); }
};

/// A ball type whose balls carry the component C.
template <class C>
using BallProcess = tarvex::ComponentProcess<C, BaseBubbleProcess>;

}  // namespace game
