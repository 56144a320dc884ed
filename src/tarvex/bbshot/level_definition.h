#pragma once

#include <initializer_list>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "platform/core/errors.h"
#include "platform/core/object.h"
#include "platform/core/value.h"

namespace tarvex {

using platform::Value;

struct LevelMode {
    static constexpr std::string_view CLASSIC = "classic";
    static constexpr std::string_view WHEEL = "wheel";
    static constexpr std::string_view SAVE = "save";
    static constexpr std::string_view HIT = "hit";
};

/// One bubble of a level.
struct TeskItemConfig {
    std::vector<std::string> modifiers;
    int color = 0;
    int type = 0;
    int x = 0;  // the order
    int y = 0;  // the line; below 0 the bubble is not placed
    Value attributes;
};

/// A cell of the grid: the row from the top and the place within it.
struct GridCell {
    int line = 0;
    int order = 0;
    bool operator==(const GridCell&) const = default;
};

/// A level as its designer drew it.
struct Level {
    std::optional<GridCell> graphPivot;
    int gaps = 0;
    Value groups;
    Value gearClusters;
    std::string mode;
    std::string queue;
    std::string sort;
    Value queueBubble;
    int randomColors = 0;
    std::vector<double> starlevel;
    std::string tutorialButtonKey;
    std::string tutorialDescriptionKey;
    std::string tutorialDescriptionXml;
    double wheelFrictionIndex = 0;
    std::vector<TeskItemConfig> graph;

    int shots() const;  // the queue as a number
};

/// What the log says of a level that breaks the format, and what its author reads.
struct LevelRefused final : platform::ThrowError {
    LevelRefused(const std::string& logged, std::string toAuthor)
        : ThrowError(logged), forAuthor(std::move(toAuthor)) {}
    const std::string forAuthor;
};

/// The base of all formats in which a level may come.
class ILevelConfig {};

/// The format of the game. It checks a level object and reads it. Levels come from files and from the
/// designers' tool: one that breaks the format, or that no engine could build, is refused whole by
/// `LevelRefused`.
class TeskLevelConfig final : public ILevelConfig {
public:
    explicit TeskLevelConfig(const Value& json);

    Level level;
    int id = 0;
    int levelDefinitionId = 0;
    int version = 0;

    /// Whether at least one of these occurs in the level.
    bool checkTypeExistence(std::initializer_list<int> types) const { return anyOf(types_, types); }
    bool checkColorExistence(std::initializer_list<int> colors) const { return anyOf(colors_, colors); }
    bool checkModifierExistence(std::initializer_list<std::string_view> modifiers) const;

private:
    static bool anyOf(const std::set<int>& set, std::initializer_list<int> wanted);

    std::set<int> types_;
    std::set<int> colors_;
    std::set<int> modifiers_;
};

/// A level under its name, with the geometry of the grid that it will be built with.
class HexLevelDefinition final : public platform::Object {
public:
    HexLevelDefinition(std::string alias, const Value& jsonConfig);

    const TeskLevelConfig& getConfig() const { return config_; }
    const Level& level() const { return config_.level; }
    /// For whoever mends the level before it is built.
    Level& level() { return config_.level; }
    const std::string& alias() const { return alias_; }
    int randomColors() const { return config_.level.randomColors; }

    double bubbleRadius() const { return radius_; }
    double bubblesGap() const { return gap_; }
    void setBubbleRadius(double radius) { radius_ = radius; }
    void setBubblesGap(double gap) { gap_ = gap; }
    double lineDistance() const;

    double roofYOffset = 0;  // of the first line below the roof when the grid is short

private:
    std::string alias_;
    double radius_ = 15;
    double gap_ = 0;
    TeskLevelConfig config_;
};

}  // namespace tarvex
