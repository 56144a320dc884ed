#include "content/data.h"

#include <algorithm>
#include <sstream>

#include "content/font.h"
#include "content/rules.h"
#include "game/mechanics/balls/level_rules.h"
#include "platform/app/codec.h"
#include "platform/scene/particles.h"

namespace content {

using platform::Value;

namespace {

constexpr int lineLength = 11;
constexpr int hub = 104;  // the type of the key that a wheel turns round

std::string trim(const std::string& text) {
    const size_t first = text.find_first_not_of(" \t\r"), last = text.find_last_not_of(" \t\r");
    return first == std::string::npos ? "" : text.substr(first, last - first + 1);
}

/// The blank that French sets before some marks must not break the line.
std::string typeset(std::string words) {
    for (const std::string mark : {"!", "?", ":", ";", "»"})
        words = replaceAll(words, " " + mark, "\u00a0" + mark);
    return replaceAll(replaceAll(words, "« ", "«\u00a0"), "\\n", "\n");
}

struct Text {
    std::string group, key, words;
    int line;
};

std::vector<Text> readTable(const fs::path& file, const fs::path& source) {
    const std::string name = file.lexically_relative(source.parent_path()).string();
    std::vector<Text> texts;
    std::istringstream in(readFile(file));
    std::string row, group = "texts";
    std::set<std::string> known;
    for (int number = 1; std::getline(in, row); ++number) {
        row = trim(row);
        if (row.empty() || row[0] == '#') continue;
        const auto fail = [&](const std::string& what) {
            throw SourceError(name + ":" + std::to_string(number) + ": " + what);
        };
        if (row[0] == '[') {
            group = row.substr(1, row.find(']') - 1);
            continue;
        }
        const size_t equals = row.find('=');
        if (equals == std::string::npos) fail("expected: key = text");
        const std::string key = trim(row.substr(0, equals));
        if (!known.insert(key).second) fail("the key \"" + key + "\" occurs twice");
        for (const char32_t letter : decodeUtf8(row.substr(equals + 1)))
            if (!hasLetter(letter))
                fail("no font has the letter U+" + std::to_string(static_cast<int>(letter)));
        texts.push_back({group, key, typeset(trim(row.substr(equals + 1))), number});
    }
    return texts;
}

/// A ball of a level: a letter for its colour, or a name of "levels/balls.txt", with signs for what it wears.
struct Balls {
    std::map<std::string, Value> whole;
    std::map<char, std::string> modifiers;

    void add(const Line& line) {
        const std::string& sign = line.words[0].text;
        Value ball = Value::object({{"type", 1}, {"color", -1}});
        Value attributes = Value::object();
        for (size_t i = 1; i < line.words.size(); ++i) {
            const std::string& word = line.words[i].text;
            if (word == "=") continue;
            if (word == "modifier") {
                modifiers[sign[0]] = line.word(i + 1, "the modifier's number");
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

void flatten(const std::vector<Line>& lines, std::vector<const Line*>& into) {
    for (const Line& line : lines) {
        into.push_back(&line);
        flatten(line.children, into);
    }
}

/// Puts a file into the bundle's tree of folders.
void addToBundle(Value& bundle, const std::string& path, const Value& value) {
    Value* at = &bundle;
    for (const auto& folder : split(path, '/')) at = &at->edit(folder);
    *at = value;
}

std::string packed(const Value& value) {
    const auto bytes = platform::toAmf(value);
    const auto small = platform::deflateRaw(bytes, 6);
    return {reinterpret_cast<const char*>(small.data()), small.size()};
}

}  // namespace

const std::vector<std::string>& languages() {
    static const std::vector<std::string> all{"ru", "en", "de", "es", "fr", "it", "pt", "tr"};
    return all;
}

std::map<std::string, std::string> readTexts(const fs::path& source, const std::string& language) {
    std::map<std::string, std::string> texts;
    const fs::path file = source / "texts" / (language + ".txt");
    if (fs::exists(file))
        for (const Text& text : readTable(file, source)) texts[text.key] = text.words;
    return texts;
}

namespace {

/// "…parse error at line 2, column 7: …" gives ":2".
std::string placeOf(const std::string& error) {
    const size_t at = error.find("at line ");
    return at == std::string::npos ? "" : ":" + std::to_string(std::atoi(error.c_str() + at + 8));
}

}  // namespace

Value readJson(const fs::path& file, const fs::path& source) {
    std::string text = readFile(file);
    bool quoted = false;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '\\')
            ++i;
        else if (text[i] == '"')
            quoted = !quoted;
        else if (!quoted && text.compare(i, 2, "//") == 0)
            while (i < text.size() && text[i] != '\n') text[i++] = ' ';
    }
    std::string error;
    Value value = platform::parseJson(text, &error);
    if (value.isAbsent())
        throw SourceError(file.lexically_relative(source.parent_path()).string() + placeOf(error) + ": " +
                          error);
    return value;
}

namespace {}  // namespace

Value readLevel(const fs::path& file, const fs::path& source) {
    Balls balls;
    if (const fs::path table = source / "levels/balls.txt"; fs::exists(table))
        for (const Line& line : readLines(table, source)) balls.add(line);
    Value level = Value::object({{"mode", "classic"}, {"gaps", 0}, {"queue", 0}, {"randomColors", 3}});
    Value graph = Value::list();
    const auto lines = readLines(file, source);
    if (lines.empty()) throw SourceError(file.string() + ": is empty");
    int colors = 0;
    for (const Line& line : lines) {
        const std::string& word = line.words[0].text;
        const auto number = [&] { return evaluate(line.word(1, "a number"), line); };
        if (word == "mode" || word == "sort") {
            const std::string& value = line.word(1, "its name");
            static const std::set<std::string> modes{"classic", "wheel", "save", "hit"};
            if (word == "mode" && !modes.contains(value))
                line.fail("the mode is classic, wheel, save or hit");
            level.set(word, value);
        } else if (word == "gaps") {
            level.set("gaps", number());
        } else if (word == "shots") {
            level.set("queue", number());
        } else if (word == "colors") {
            level.set("randomColors", number());
            if (number() < 1 || number() > 5) line.fail("a level has 1 to 5 colours");
        } else if (word == "friction") {
            level.set("wheelFrictionIndex", number());
        } else if (word == "stars") {
            Value stars = Value::list();
            for (size_t i = 1; i <= 3; ++i)
                stars.push(evaluate(line.word(i, "three scores: bronze, silver, gold"), line));
            if (!(stars.at(0).asNumber() < stars.at(1).asNumber() &&
                  stars.at(1).asNumber() < stars.at(2).asNumber()))
                line.fail("each star wants more points than the one before");
            level.set("starlevel", stars);
        } else if (word == "grid") {
            std::vector<const Line*> rows;
            flatten(line.children, rows);
            for (size_t y = 0; y < rows.size(); ++y) {
                const size_t cells = static_cast<size_t>(lineLength) - y % 2;
                if (rows[y]->words.size() > cells)
                    rows[y]->fail("line " + std::to_string(y) + " has room for " + std::to_string(cells) +
                                  " balls");
                for (size_t x = 0; x < rows[y]->words.size(); ++x) {
                    const std::string& sign = rows[y]->words[x].text;
                    if (sign == ".") continue;
                    Value ball = balls.find(sign, *rows[y]);
                    colors = std::max(colors, ball.integer("color") + 1);
                    ball.set("x", x), ball.set("y", y);
                    if (ball.integer("type") == hub)
                        level.set("graphPivot", Value::object({{"x", x}, {"y", y}}));
                    graph.push(std::move(ball));
                }
            }
        } else if (line.words.size() > 2) {
            balls.add(line);
        } else {
            line.fail("\"" + word + "\" is no property of a level");
        }
    }
    const Line& first = lines[0];
    if (graph.size() == 0) first.fail("the level has no balls");
    if (level["starlevel"].isAbsent()) first.fail("the level has no \"stars\"");
    if (level.integer("queue") < 1) first.fail("the level has no \"shots\"");
    if (colors > level.integer("randomColors")) first.fail("the grid has more colours than \"colors\" says");
    const std::string mode = level.text("mode");
    if (mode == "classic") {
        const int gaps = level.integer("gaps");
        const auto top = std::count_if(graph.items().begin(), graph.items().end(),
                                       [](const Value& ball) { return ball.integer("y") == 0; });
        if (gaps < 1 || gaps > lineLength || top == 0)
            first.fail("a classic level frees 1 to 11 \"gaps\" of its top line, which is not empty");
    }
    if (mode == "wheel") {
        if (level["graphPivot"].isAbsent()) first.fail("a wheel turns round a key, but there is none");
    }
    level.set("graph", graph);
    const Value whole =
        Value::object({{"level", level}, {"id", 0}, {"levelDefinitionId", 0}, {"version", 1}});
    tarvex::TeskLevelConfig read(whole);
    if ((mode == "save" || mode == "hit") && !read.checkTypeExistence({0, 2, 3}))
        first.fail("a level of the mode " + mode + " needs a group to free");
    for (const game::LevelRemark& remark : game::mendBalls(read.level, lineLength)) {
        first.fail("line " + std::to_string(remark.cell.line + 1) + " of the grid, ball " +
                   std::to_string(remark.cell.order + 1) + ": " + remark.text);
    }
    return whole;
}

std::string particleXml(const std::vector<Line>& lines) {
    static const char* const plain[] = {"emitterType",
                                        "particleLifeSpan",
                                        "particleLifespanVariance",
                                        "startParticleSize",
                                        "startParticleSizeVariance",
                                        "finishParticleSize",
                                        "FinishParticleSizeVariance",
                                        "speed",
                                        "speedVariance",
                                        "radialAcceleration",
                                        "radialAccelVariance",
                                        "tangentialAcceleration",
                                        "tangentialAccelVariance",
                                        "maxRadius",
                                        "maxRadiusVariance",
                                        "minRadius",
                                        "minRadiusVariance",
                                        "duration",
                                        "maxParticles",
                                        "angle",
                                        "angleVariance",
                                        "rotationStart",
                                        "rotationStartVariance",
                                        "rotationEnd",
                                        "rotationEndVariance",
                                        "rotatePerSecond",
                                        "rotatePerSecondVariance",
                                        "blendFuncSource",
                                        "blendFuncDestination"};
    std::map<std::string, std::string> values{{"particleLifeSpan", "1"},
                                              {"maxParticles", "50"},
                                              {"duration", "-1"},
                                              {"blendFuncSource", "770"},
                                              {"blendFuncDestination", "771"}};
    std::map<std::string, std::pair<double, double>> points{{"sourcePositionVariance", {}}, {"gravity", {}}};
    std::map<std::string, std::array<double, 4>> colors{{"startColor", {1, 1, 1, 1}},
                                                        {"startColorVariance", {}},
                                                        {"finishColor", {1, 1, 1, 0}},
                                                        {"finishColorVariance", {}}};
    for (const char* name : plain) values.emplace(name, "0");
    for (const Line& line : lines) {
        const std::string& name = line.words[0].text;
        const std::string& value = line.word(1, "a value");
        if (name == "texture") continue;
        if (const auto known = values.find(name); known != values.end()) {
            const double number = evaluate(value, line);
            if (name.starts_with("blendFunc") &&
                platform::nameOf(static_cast<platform::BlendFactor>(number)).empty())
                line.fail("there is no blend factor " + value);
            known->second = platform::numberText(number);
        } else if (const auto point = points.find(name); point != points.end()) {
            const auto parts = split(value, ',');
            if (parts.size() != 2) line.fail("\"" + name + "\" is written as X,Y");
            point->second = {evaluate(parts[0], line), evaluate(parts[1], line)};
        } else if (const auto color = colors.find(name); color != colors.end()) {
            if (value.size() != 7 || value[0] != '#')
                line.fail("a colour is written as #rrggbb, with its opacity after it");
            const long rgb = std::strtol(value.c_str() + 1, nullptr, 16);
            color->second = {static_cast<double>(rgb >> 16) / 255, static_cast<double>(rgb >> 8 & 255) / 255,
                             static_cast<double>(rgb & 255) / 255,
                             line.words.size() > 2 ? evaluate(line.words[2].text, line) : 1};
        } else {
            line.fail("there is no particle setting \"" + name + "\"");
        }
    }
    std::ostringstream out;
    out << "<particleEmitterConfig>\n";
    for (const auto& [name, value] : values) out << "  <" << name << " value=\"" << value << "\"/>\n";
    for (const auto& [name, point] : points)
        out << "  <" << name << " x=\"" << point.first << "\" y=\"" << point.second << "\"/>\n";
    for (const auto& [name, c] : colors)
        out << "  <" << name << " red=\"" << c[0] << "\" green=\"" << c[1] << "\" blue=\"" << c[2]
            << "\" alpha=\"" << c[3] << "\"/>\n";
    out << "</particleEmitterConfig>\n";
    return out.str();
}

void buildData(const fs::path& source, const fs::path& output, const std::vector<std::string>& windows,
               std::set<std::string>& outputs, std::vector<std::string>& mistakes) {
    Value bundle = Value::object();
    const auto put = [&](const std::string& path, std::string_view bytes) {
        writeFile(output / path, bytes);
        outputs.insert(path);
    };
    const auto putJson = [&](const std::string& path, const Value& value) {
        put(path, platform::toJson(value));
        addToBundle(bundle, path, value);
    };
    const auto guarded = [&](const auto& work) {
        try {
            work();
        } catch (const std::exception& error) {
            mistakes.emplace_back(error.what());
        }
    };

    // Texts. A language that lacks one shows the English words.
    Value referrer = Value::object();
    std::vector<Text> english;
    if (fs::exists(source / "texts/en.txt"))
        guarded([&] { english = readTable(source / "texts/en.txt", source); });
    for (const std::string& language : languages()) {
        const fs::path file = source / "texts" / (language + ".txt");
        std::map<std::string, std::string> words;
        if (fs::exists(file))
            guarded([&] {
                for (const Text& text : readTable(file, source)) {
                    words[text.key] = text.words;
                    if (std::none_of(english.begin(), english.end(),
                                     [&](const Text& other) { return other.key == text.key; }))
                        throw SourceError("content/texts/" + language + ".txt:" + std::to_string(text.line) +
                                          ": en.txt has no \"" + text.key + "\"");
                }
            });
        Value pack = Value::object();
        for (const Text& text : english) {
            const auto own = words.find(text.key);
            pack.edit(text.group).set(text.key, own == words.end() ? text.words : own->second);
        }
        putJson("localization/" + language + ".json", pack);
        referrer.set(language, Value::list({"localization/" + language + ".json"}));
    }
    putJson("localization/referrer.json", referrer);

    std::vector<fs::path> files;
    for (const char* folder : {"settings", "offline", "dev"})
        if (fs::exists(source / folder))
            for (const auto& entry : fs::recursive_directory_iterator(source / folder))
                if (entry.path().extension() == ".json") files.push_back(entry.path());
    std::sort(files.begin(), files.end());
    if (fs::exists(source / "config.json")) files.push_back(source / "config.json");
    Value windowLinks = Value::object();
    for (const auto& file : files)
        guarded([&] {
            const std::string path = file.lexically_relative(source).generic_string();
            const Value value = readJson(file, source);
            if (path == "settings/windows/referrer.json")
                windowLinks = value;
            else
                putJson(path, value);
        });
    for (const std::string& window : windows) {
        const std::string path = "settings/windows/" + window + ".json";
        guarded([&] {
            addToBundle(bundle, path, readJson(output / path, output));
            windowLinks.set(window, path);
        });
    }
    putJson("settings/windows/referrer.json", windowLinks);
    put("configs.amf", packed(bundle));

    Value levels = Value::object();
    files.clear();
    if (fs::exists(source / "levels"))
        for (const auto& entry : fs::directory_iterator(source / "levels"))
            if (entry.path().extension() == ".level" || entry.path().extension() == ".json")
                files.push_back(entry.path());
    std::sort(files.begin(), files.end());
    for (const auto& file : files)
        guarded([&] {
            const std::string alias = file.stem().string();
            const Value level =
                file.extension() == ".json" ? readJson(file, source) : readLevel(file, source);
            levels.set(alias, level);
            put("levels/" + alias + ".json", platform::toJson(level));
        });
    put("levels.amf", packed(levels));
    guarded([&] { checkRules(source, levels, mistakes); });
}

std::string placeOfName(const fs::path& source, const std::string& file, const std::string& name) {
    const std::string text = readFile(source / file);
    const std::string_view before = std::string_view(text).substr(0, text.find('"' + name + '"'));
    return "content/" + file + ":" + std::to_string(std::ranges::count(before, '\n') + 1);
}

}  // namespace content
