/*
 * Turns a level written as text into the nested Value that the game reads. readLevel first fills
 * Balls from the shared table, then takes the level's lines in order: a property goes into the
 * level, a "grid" becomes the list of balls, and another line of more than two words defines a
 * ball. The grid looks up its signs as it is read, so a definition has to stand above the grid
 * that uses it. The checks run last because they need the finished level, and the first fault ends
 * the reading.
 */
#include "content/level.h"

#include <algorithm>
#include <map>
#include <set>

#include "game/mechanics/balls/level_rules.h"

namespace content {

using platform::Value;

namespace {

constexpr int lineLength = 11;
constexpr int hub = 104;  // the type of the key that a wheel turns round

/// A ball of a level: a letter for its colour, or a name of "levels/balls.txt", with signs for what it wears.
struct Balls {
    // By full sign. find prefers these to a ball put together from a letter and modifier signs.
    std::map<std::string, Value> whole;
    // By single character. The number stays the text that was written; it is not evaluated.
    std::map<char, std::string> modifiers;

    // A later definition of a sign replaces the earlier one, so a level can override the shared
    // table. After the sign come pairs of a name and a value. An "=" is skipped only where a name
    // is expected: "k = type 104" works, while in "k type = 104" the "=" would be taken as the
    // value.
    void add(const Line& line) {
        line.endsHere();
        const std::string& sign = line.words[0].text;
        // Colour -1 stands for no colour; it stays below every "colors" limit in checkComplete.
        Value ball = Value::object({{"type", 1}, {"color", -1}});
        Value attributes = Value::object();
        for (std::size_t i = 1; i < line.words.size(); ++i) {
            const std::string& word = line.words[i].text;
            if (word == "=") continue;
            // A modifier belongs to one character, and returning here keeps it out of the whole
            // balls.
            if (word == "modifier") {
                modifiers[sign[0]] = line.word(i + 1, "the modifier's number");
                line.endsAt(i + 2);
                return;
            }
            const std::string& value = line.word(++i, "a value");
            if (word == "type" || word == "color")
                ball.set(word, evaluate(value, line));
            else
                attributes.set(word, line.words[i].quoted ? Value(value) : Value(evaluate(value, line)));
        }
        if (attributes.size()) ball.set("attributes", attributes);
        whole[sign] = ball;
    }

    // An exact name wins. Otherwise the first character gives the ball, either a defined one or a
    // plain letter from a to e for the colours 0 to 4, and each further character must be a known
    // modifier. With "*" defined as a modifier and no "c" or "c*" defined, "c*" becomes type 1,
    // colour 2, with one entry in "modifiers".
    Value find(const std::string& sign, const Line& line) const {
        if (const auto known = whole.find(sign); known != whole.end()) return known->second;
        const int color = sign[0] - 'a';
        const auto bare = whole.find(sign.substr(0, 1));
        if (bare == whole.end() && (color < 0 || color > 4)) line.fail("unknown ball \"" + sign + "\"");
        Value ball = bare != whole.end() ? bare->second : Value::object({{"type", 1}, {"color", color}});
        Value list = Value::list();
        for (const char c : sign.substr(1)) {
            const auto modifier = modifiers.find(c);
            if (modifier == modifiers.end())
                line.fail("unknown sign \"" + std::string(1, c) + "\" in \"" + sign + "\"");
            list.push(modifier->second);
        }
        if (list.size()) ball.set("modifiers", list);
        return ball;
    }
};

// Puts each line before its children, so rows of a grid that are indented below others still count
// in reading order.
void flatten(const std::vector<Line>& lines, std::vector<const Line*>& into) {
    for (const Line& line : lines) {
        into.push_back(&line);
        flatten(line.children, into);
    }
}

Value readStars(const Line& line) {
    Value stars = Value::list();
    for (std::size_t i = 1; i <= 3; ++i)
        stars.push(evaluate(line.word(i, "three scores: bronze, silver, gold"), line));
    // Equal scores fail too: 100, 200, 200 is refused.
    if (!(stars.at(0).asNumber() < stars.at(1).asNumber() && stars.at(1).asNumber() < stars.at(2).asNumber()))
        line.fail("each star wants more points than the one before");
    return stars;
}

/// False when the line is no property of a level.
bool readProperty(const Line& line, Value& level) {
    static const std::set<std::string> modes{"classic", "wheel", "save", "hit"};
    // From the word in the file to the member that it sets in the level.
    static const std::map<std::string, const char*> numbers{
        {"gaps", "gaps"}, {"shots", "queue"}, {"colors", "randomColors"}, {"friction", "wheelFrictionIndex"}};
    const std::string& word = line.words[0].text;
    if (word == "mode" || word == "sort") {
        const std::string& name = line.word(1, "its name");
        if (word == "mode" && !modes.contains(name)) line.fail("the mode is classic, wheel, save or hit");
        level.set(word, name);
    } else if (numbers.contains(word)) {
        const double number = evaluate(line.word(1, "a number"), line);
        if (word == "colors" && (number < 1 || number > 5)) line.fail("a level has 1 to 5 colours");
        level.set(numbers.at(word), number);
    } else if (word == "stars") {
        level.set("starlevel", readStars(line));
    } else {
        return false;
    }
    // The word itself and its values: four words for "stars", two for the others. Anything after
    // them is a mistake.
    line.endsAt(word == "stars" ? 4 : 2);
    return true;
}

void readGrid(const Line& grid, const Balls& balls, Value& level, Value& graph) {
    std::vector<const Line*> rows;
    flatten(grid.children, rows);
    for (std::size_t y = 0; y < rows.size(); ++y) {
        const Line& row = *rows[y];
        // Even lines have 11 cells and odd ones 10, counted from 0.
        const std::size_t cells = static_cast<std::size_t>(lineLength) - y % 2;
        if (row.words.size() > cells)
            row.fail("line " + std::to_string(y) + " has room for " + std::to_string(cells) + " balls");
        for (std::size_t x = 0; x < row.words.size(); ++x) {
            // An empty cell adds no ball but still takes up its x, so the balls after it keep
            // their places.
            if (row.words[x].text == ".") continue;
            Value ball = balls.find(row.words[x].text, row);
            ball.set("x", x);
            ball.set("y", y);
            if (ball.integer("type") == hub) level.set("graphPivot", Value::object({{"x", x}, {"y", y}}));
            graph.push(std::move(ball));
        }
    }
}

/// `first`: the line that is blamed for what the level as a whole lacks.
void checkComplete(const Value& level, const Line& first) {
    const auto& graph = level["graph"].items();
    if (graph.empty()) first.fail("the level has no balls");
    if (level["starlevel"].isAbsent()) first.fail("the level has no \"stars\"");
    if (level.integer("queue") < 1) first.fail("the level has no \"shots\"");
    const int colors = level.integer("randomColors"), gaps = level.integer("gaps");
    // Colours count from 0: with "colors" at its default of 3, a ball "c" (2) passes and a "d" (3)
    // does not.
    if (std::ranges::any_of(graph, [&](const Value& ball) { return ball.integer("color") >= colors; }))
        first.fail("the grid has more colours than \"colors\" says");
    const bool hasTop = std::ranges::any_of(graph, [](const Value& ball) { return ball.integer("y") == 0; });
    if (level.text("mode") == "classic" && (gaps < 1 || gaps > lineLength || !hasTop))
        first.fail("a classic level frees 1 to 11 \"gaps\" of its top line, which is not empty");
    if (level.text("mode") == "wheel" && level["graphPivot"].isAbsent())
        first.fail("a wheel turns round a key, but there is none");
}

/// By the rules with which the game itself reads a level.
void checkPlayable(const Value& whole, const Line& first) {
    const std::string mode = whole["level"].text("mode");
    tarvex::TeskLevelConfig read(whole);
    if ((mode == "save" || mode == "hit") && !read.checkTypeExistence({0, 2, 3}))
        first.fail("a level of the mode " + mode + " needs a group to free");
    // The first remark ends the reading. Its line and ball count from 0, hence the + 1.
    for (const game::LevelRemark& remark : game::mendBalls(read.level, lineLength)) {
        first.fail("line " + std::to_string(remark.cell.line + 1) + " of the grid, ball " +
                   std::to_string(remark.cell.order + 1) + ": " + remark.text);
    }
}

}  // namespace

Value readLevel(const fs::path& file, const fs::path& source) {
    Balls balls;
    // The shared table is optional and goes first, so that the level's own definitions come later
    // and win.
    if (const fs::path table = source / "levels/balls.txt"; fs::exists(table))
        for (const Line& line : readLines(table, source)) balls.add(line);
    Value level = Value::object({{"mode", "classic"}, {"gaps", 0}, {"queue", 0}, {"randomColors", 3}});
    Value graph = Value::list();
    const auto lines = readLines(file, source);
    if (lines.empty()) throw SourceError(file.string() + ": is empty");
    for (const Line& line : lines) {
        // Properties and "grid" are tried before balls, so a level cannot define a ball by one of
        // these names. A line of one or two words that is neither cannot define a ball and is
        // reported as an unknown property.
        if (readProperty(line, level)) continue;
        if (line.words[0].text == "grid")
            readGrid(line, balls, level, graph);
        else if (line.words.size() > 2)
            balls.add(line);
        else
            line.fail("\"" + line.words[0].text + "\" is no property of a level");
    }
    // Has to precede checkComplete, which looks for the balls inside the level.
    level.set("graph", graph);
    checkComplete(level, lines[0]);
    const Value whole =
        Value::object({{"level", level}, {"id", 0}, {"levelDefinitionId", 0}, {"version", 1}});
    checkPlayable(whole, lines[0]);
    return whole;
}

}  // namespace content
