#pragma once

#include <array>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "platform/core/value.h"
#include "tarvex/bbshot/shooter_process.h"

namespace tarvex {

using platform::Value;

/// A component that has its bubble in hand: it moves it, or keeps it where it is. What nobody holds falls.
class BubbleHolder {
public:
    /// Whether it does so now.
    virtual bool holds() const { return true; }

protected:
    ~BubbleHolder() = default;
};
/// Who has this bubble in hand: its cell, the cannon, a flight, a fall, or some ball type. Null for nobody.
const BubbleHolder* holderOf(const Entity* bubble);

/// What a bubble is: as the level gives it and as play changes it.
class BubbleVarsComponent final : public Object {
public:
    explicit BubbleVarsComponent(int bubbleColor = -1, int bubbleType = -1,
                                 std::vector<std::string> modifierIds = {})
        : color(bubbleColor), type(bubbleType), modifiers(std::move(modifierIds)) {}

    int color;  // an index into the level's palette, -1 for no colour
    int type;   // the ball type
    std::vector<std::string> modifiers;
    int behaviour = 0;
    Value attributes;  // an object of named values, or absent

    /// How many of these modifiers the bubble has.
    int isModifiersExists(std::initializer_list<std::string_view> ids) const;
    void removeModifier(std::string_view id);
    void addModifier(std::string_view id);
    std::string info() const;
};

/// The level's palette. Bubbles store a colour as an index into it; a colour that is taken out keeps its
/// slot, so that all indices keep their meaning.
class BubblesColorsProcess final : public Process {
public:
    /// Of these a level takes as many as it asks for.
    static constexpr std::array<std::string_view, 5> COLORS{"blue", "red", "pink", "green", "violet"};

    /// Refuses a level that asks for more colours than there are.
    static void checkCount(int count, int maximum = static_cast<int>(COLORS.size()));

    explicit BubblesColorsProcess(std::vector<std::string> colors);

    /// Draws a new palette: the first `count` base colours in random order.
    void mix(int count);
    void removeColorFromMixed(std::string_view name);
    void addColorToMixed(std::string_view name);
    /// "undefined" for -1; empty for a colour that was taken out and for an index outside the palette.
    std::string getColorName(int index) const;
    /// The colour in which a bubble is seen: the last ones of a colour still fall when it has been taken out.
    /// Empty for none.
    std::string wornName(int index) const;
    /// -1 for "undefined" and for a colour that is not in the palette.
    int getColorIndex(std::string_view name) const;
    /// "undefined" when no colour is left.
    std::string getRandomColor() const;
    std::vector<std::string> getMixedColors() const;
    int count() const { return static_cast<int>(getMixedColors().size()); }
    /// Slots of the palette, also those of colours that were taken out.
    int slots() const { return static_cast<int>(slots_.size()); }

private:
    struct Slot {
        std::string name;
        bool gone = false;
    };
    const std::vector<std::string> colors_;
    std::vector<Slot> slots_;
};

/// Marks an entity as a bubble.
class BubbleComponent final : public Object {};

/// Makes entities bubbles: a transform and a dynamic circle in the room's space. Whoever asks decides at once
/// what becomes of it: a place in the grid, the cannon's queue, a fall.
class BubblesProcess final : public ShooterProcess<BubbleComponent> {
public:
    double radius = 10;

protected:
    BubbleComponent* onEntityConnected(Entity* entity) override;
    void preRemoveEntityNotification(Entity* entity, BubbleComponent* bubble) override;
};

}  // namespace tarvex
