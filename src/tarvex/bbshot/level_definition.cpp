/*
 * A level arrives as a JSON value, is checked, and is then copied into typed fields; one that
 * breaks a rule ends in LevelRefused. The TeskLevelConfig constructor checks the required keys
 * before it reads, because the readers turn numbers they cannot use into 0 instead of failing.
 * Limits on cells and shots are tested during the reading, once the numbers are known. The same
 * pass fills the sets behind the existence queries, so later changes to the level do not reach
 * those sets.
 */
#include "tarvex/bbshot/level_definition.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

#include "platform/core/errors.h"

namespace tarvex {

namespace {

// No field is larger than this, and no cannon holds more. What goes beyond would only cost time, up to hours.
constexpr int farthestCell = 1298;
constexpr int mostShots = 1000;
constexpr std::size_t starsOfLevel = 3;

[[noreturn]] void refuse(const std::string& reason, const std::string& forAuthor) {
    throw LevelRefused("Ошибка в структуре файла конфигурации дизайна уровня игры \"Tesk\". " + reason,
                       forAuthor);
}
[[noreturn]] void refuse(const std::string& reason) { refuse(reason, reason); }

[[noreturn]] void refuseMissing(std::string_view key) {
    const std::string name = '"' + std::string(key) + '"';
    refuse("Отсудствует переменная " + name + ".", name + " is missing");
}

std::string typeName(const Value& value) {
    switch (value.kind()) {
        case Value::Kind::text:
            return "String";
        case Value::Kind::list:
            return "Array";
        case Value::Kind::object:
            return "Object";
        case Value::Kind::flag:
            return "Boolean";
        case Value::Kind::number: {
            const double number = value.asNumber();
            // The names decide as well as describe, since checkText compares them. 5.0 counts as
            // int, while 5.5 and 3000000000 are Number, the latter because it does not fit an int.
            const bool whole =
                std::trunc(number) == number && std::abs(number) <= std::numeric_limits<int>::max();
            return whole ? "int" : "Number";
        }
        default:
            return "null";
    }
}

[[noreturn]] void refuseType(std::string_view key, const Value& value, std::string_view right,
                             const std::string& demand) {
    const std::string name = '"' + std::string(key) + '"';
    refuse(
        "Тип переменной " + name + " - " + typeName(value) + ", должен быть  - " + std::string(right) + ".",
        name + " must " + demand);
}

// A map or a list that holds something.
void checkObject(const Value& parent, std::string_view key) {
    const Value& value = parent[key];
    if (!value.isSet()) refuseMissing(key);
    // A list counts as filled by its first entry, an object by at least one field that is set.
    // Plain values such as texts or numbers get no credit here and are refused.
    bool filled = value.isList() && value.size() > 0 && !value.at(0).isNull();
    for (const auto& [name, field] : value.fields()) filled = filled || field.isSet();
    if (!filled) refuseType(key, value, "Object", "hold something");
}

void checkText(const Value& parent, std::string_view key, bool wholeNumbers) {
    const Value& value = parent[key];
    if (!value.isSet()) refuseMissing(key);
    const std::string type = typeName(value);
    // With wholeNumbers both 12 and "12" pass, but 12.5 does not. The content of a text is not
    // looked at here; wholeOf reads it later.
    if (type != "String" && !(wholeNumbers && type == "int"))
        refuseType(key, value, "String", wholeNumbers ? "be a whole number" : "be a text");
}

// Lists are read to their end.
void checkGraph(const Value& graph) {
    const std::string demand = "be a list of balls";
    // checkObject has let objects through as well as lists, so the list is demanded here.
    if (!graph.isList()) refuseType("graph", graph, "Array", demand);
    for (const Value& item : graph.items()) {
        if (!item.isObject()) refuseType("graph", item, "Object", demand);
        const Value& modifiers = item["modifiers"];
        if (modifiers.isSet() && !modifiers.isList())
            refuseType("modifiers", modifiers, "Array", "be a list");
    }
}

void checkStars(const Value& stars) {
    const std::string demand = "be a list of three numbers";
    // More than three entries are accepted, and the extra ones must be numbers too.
    if (!stars.isList() || stars.size() < starsOfLevel) refuseType("starlevel", stars, "Array", demand);
    for (const Value& star : stars.items()) {
        if (!star.isNumber()) refuseType("starlevel", star, "Number", demand);
    }
}

// Flags give 1 or 0 and texts are parsed without regard to the locale. Anything that is not finite
// becomes 0, so callers need no test of their own.
double numberOf(const Value& value) {
    if (value.isFlag()) return value.asFlag() ? 1 : 0;
    if (!value.isText()) return std::isfinite(value.asNumber()) ? value.asNumber() : 0;
    std::string_view text = value.asText();
    while (!text.empty() && text.front() == ' ') text.remove_prefix(1);
    while (!text.empty() && text.back() == ' ') text.remove_suffix(1);
    double number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The whole text must be used up: " 12 " gives 12 after trimming, but "12px" gives 0, as does
    // "+5", because from_chars takes no plus sign.
    const bool read = error == std::errc() && end == text.data() + text.size();
    return read && std::isfinite(number) ? number : 0;
}

int wholeOf(const Value& value) {
    const double number = numberOf(value);
    // The range is tested before the cast, since casting a double that does not fit an int is
    // undefined. Fractions are cut towards zero, so 7.9 gives 7 and -7.9 gives -7, while
    // 3000000000 gives 0.
    return std::abs(number) <= std::numeric_limits<int>::max() ? static_cast<int>(number) : 0;
}

std::string textOf(const Value& value) {
    return value.isNumber() ? platform::numberText(value.asNumber()) : value.asText();
}

TeskItemConfig ballOf(const Value& item) {
    TeskItemConfig ball{.modifiers = {},
                        .color = wholeOf(item["color"]),
                        .type = wholeOf(item["type"]),
                        .x = wholeOf(item["x"]),
                        .y = wholeOf(item["y"]),
                        .attributes = item["attributes"]};
    for (const Value& modifier : item["modifiers"].items()) ball.modifiers.push_back(textOf(modifier));
    // Orders are limited on both sides, but lines only from above, because a negative line marks a
    // bubble that is not placed. An order of 1298 passes and 1299 is refused. wholeOf never
    // returns the smallest int, so abs cannot overflow.
    if (ball.y > farthestCell || std::abs(ball.x) > farthestCell) {
        refuse("A ball lies outside any field, at line=" + std::to_string(ball.y) +
               " order=" + std::to_string(ball.x));
    }
    return ball;
}

}  // namespace

// The queue stays a text and is parsed at each call; a negative number or a text that is no number
// gives 0 shots.
int Level::shots() const { return std::max(0, wholeOf(queue)); }

TeskLevelConfig::TeskLevelConfig(const Value& json) {
    checkObject(json, "level");
    const Value& data = json["level"];
    checkObject(data, "graph");
    checkText(data, "gaps", true);
    checkText(data, "mode", false);
    checkText(data, "queue", true);
    checkObject(data, "starlevel");
    checkGraph(data["graph"]);
    checkStars(data["starlevel"]);

    level.graph.reserve(data["graph"].size());
    for (const Value& item : data["graph"].items()) {
        TeskItemConfig config = ballOf(item);
        // The ball keeps its modifiers as texts, while the set holds them as numbers. Types and
        // colours below are also gathered from bubbles that are not placed.
        for (const std::string& modifier : config.modifiers) modifiers_.insert(wholeOf(modifier));
        types_.insert(config.type);
        colors_.insert(config.color);
        level.graph.push_back(std::move(config));
    }
    if (const Value& pivot = data["graphPivot"]; pivot.isObject()) {
        level.graphPivot = GridCell{wholeOf(pivot["y"]), wholeOf(pivot["x"])};
    }
    level.gaps = wholeOf(data["gaps"]);
    level.randomColors = wholeOf(data["randomColors"]);
    level.wheelFrictionIndex = numberOf(data["wheelFrictionIndex"]);
    level.gearClusters = data["gearClusters"];
    level.mode = textOf(data["mode"]);
    level.queue = textOf(data["queue"]);
    // A queue of 1000 still passes; 1001 is refused.
    if (level.shots() > mostShots) refuse("Too many shots: " + level.queue);
    level.sort = textOf(data["sort"]);
    level.groups = data["groups"];
    level.queueBubble = data["queueBubble"];
    // checkStars has shown each entry to be a number, so it is read directly.
    for (const Value& star : data["starlevel"].items()) level.starlevel.push_back(star.asNumber());
    level.tutorialButtonKey = textOf(data["tutorialButtonKey"]);
    level.tutorialDescriptionKey = textOf(data["tutorialDescriptionKey"]);
    level.tutorialDescriptionXml = textOf(data["tutorialDescriptionXml"]);

    id = wholeOf(json["id"]);
    levelDefinitionId = wholeOf(json["levelDefinitionId"]);
    version = wholeOf(json["version"]);
}

bool TeskLevelConfig::anyOf(const std::set<int>& set, std::initializer_list<int> wanted) {
    for (const int one : wanted) {
        if (set.contains(one)) return true;
    }
    return false;
}

bool TeskLevelConfig::checkModifierExistence(std::initializer_list<std::string_view> modifiers) const {
    for (const std::string_view one : modifiers) {
        // Both sides go through wholeOf, so "07" finds a modifier written "7", and texts that are
        // not numbers all count as 0.
        if (modifiers_.contains(wholeOf(one))) return true;
    }
    return false;
}

HexLevelDefinition::HexLevelDefinition(std::string alias, const Value& jsonConfig)
    : alias_(std::move(alias)), config_(jsonConfig) {}

// Neighbouring centres lie two halves apart, and rows are as far apart as the height of the
// equilateral triangle with that side. Radius 15 and gap 0 give the root of 900 - 225, about
// 25.98.
double HexLevelDefinition::lineDistance() const {
    const double half = radius_ + gap_;
    return std::sqrt(4 * half * half - half * half);
}

}  // namespace tarvex
