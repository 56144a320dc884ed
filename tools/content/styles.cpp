/*
 * Reads the shared styles into tables by name and turns each use of a piece into lines with its
 * values filled in. readStyles hands every line of the style files to addStyle, which picks the
 * table by the line's first word. A piece is stored as it was written, together with its
 * parameters; only expand fills it in, anew for each use. The functions that read words pass an
 * index along by reference, so that one goes on where another stopped.
 */
#include "content/styles.h"

#include <algorithm>
#include <set>

namespace content {

namespace {

/// "name" or "name=value". name="two words" comes as two words of which the second is quoted.
Define::Parameter readParameter(const Line& line, std::size_t& index) {
    const std::string& word = line.words[index].text;
    const std::size_t equals = word.find('=');
    // No value at all makes the parameter a required one; "name=" with nothing behind it has an
    // empty value instead.
    if (equals == std::string::npos) return {word, std::nullopt};
    // For a quoted value the index moves on to that second word, so that the caller's own ++index
    // steps over both.
    const bool quoted =
        equals + 1 == word.size() && index + 1 < line.words.size() && line.words[index + 1].quoted;
    return {word.substr(0, equals), quoted ? line.words[++index].text : word.substr(equals + 1)};
}

// Tells where the values of a piece end and the properties of its use begin. A quoted word is
// never a property, so quotes allow a value such as "stop" or the name of a motion.
bool beginsProperty(const Word& word, const NamedMotions& motions) {
    static const std::set<std::string> others{"on", "in", "behind", "pivot", "mask", "fps", "stop"};
    return !word.quoted &&
           (isProperty(word.text) || others.contains(word.text) || motions.contains(word.text));
}

std::map<std::string, std::string> readValues(const Define& define, const Line& use, std::size_t& index,
                                              const NamedMotions& motions) {
    std::map<std::string, std::string> values;
    for (std::size_t position = 0; index < use.words.size() && !beginsProperty(use.words[index], motions);
         ++index) {
        const Word& word = use.words[index];
        // A quoted word goes by its position even when it contains an equals sign.
        if (word.quoted || word.text.find('=') == std::string::npos) {
            if (position == define.parameters.size()) use.fail("too many values: \"" + word.text + "\"");
            values[define.parameters[position++].name] = word.text;
            continue;
        }
        const Define::Parameter given = readParameter(use, index);
        if (std::ranges::count(define.parameters, given.name, &Define::Parameter::name) == 0)
            use.fail("\"" + use.words[1].text + "\" has no parameter \"" + given.name + "\"");
        // The word has an equals sign, so readParameter has set a value here.
        values[given.name] = *given.value;
    }
    // The word that ended the values, or nothing at the end of the line. The check below needs it,
    // because the name of a motion ends the values even where it was meant as one.
    const std::string after = index < use.words.size() ? use.words[index].text : "";
    for (const auto& [name, value] : define.parameters) {
        if (values.contains(name)) continue;
        if (!value) use.fail("the value of \"" + name + "\" is missing");
        // "flight red 0 14 stays" would move the whole flight, and leave the shot's fate as it is.
        if (motions.contains(*value) && motions.contains(after))
            use.fail("\"" + after + "\" may move all of it, or be its \"" + name + "\": write " + name +
                     "=… before it");
        values[name] = *value;
    }
    return values;
}

TextStyle readTextStyle(const Line& line) {
    TextStyle style;
    // Begins behind "text" and the name. The loop has no step of its own, since read moves the
    // index past each property and its value.
    for (std::size_t index = 2; index < line.words.size();)
        if (!style.read(line, index))
            line.fail("\"" + line.words[index].text + "\" is no property of a text style");
    return style;
}

Define readDefine(const Line& line, bool group) {
    Define define{group, {}, line};
    // In "define group NAME" the parameters begin one word later than in "define NAME".
    for (std::size_t index = group ? 3 : 2; index < line.words.size(); ++index)
        define.parameters.push_back(readParameter(line, index));
    return define;
}

/// What is wrong in a piece may be the fault of whoever uses it: a complaint names both lines.
void nameUser(Line& line, const Line& use) {
    line.file = use.file + ":" + std::to_string(use.number) + ": " + line.file;
    for (Line& child : line.children) nameUser(child, use);
}

void addStyle(const Line& line, Styles& styles) {
    const std::string& what = line.words[0].text;
    const bool group = what == "define" && line.word(1, "a name") == "group";
    const std::string& name = line.word(group ? 2 : 1, "a name");
    // emplace leaves an entry that exists alone, so a second one is refused and does not replace
    // the first. Each kind has its own map: a text and a motion may share a name, a group and
    // another piece may not.
    const auto add = [&](auto& known, auto style) {
        if (!known.emplace(name, std::move(style)).second)
            line.fail("styles/ has a " + what + " \"" + name + "\" already");
    };
    // Only a piece has lines below it, as its content.
    if (what != "define") line.endsHere();
    if (what == "kits") {
        for (std::size_t index = 1; index < line.words.size(); ++index)
            styles.kits.push_back(line.words[index].text);
    } else if (what == "text") {
        add(styles.texts, readTextStyle(line));
    } else if (what == "motion") {
        add(styles.motions, readNamedMotion(line, 2));
    } else if (what == "define") {
        add(styles.defines, readDefine(line, group));
    } else {
        line.fail("a style line begins with text, motion, define or kits");
    }
}

}  // namespace

// The value is looked up only after the word is recognised. A foreign word therefore returns false
// with the index unmoved, and the caller can treat it as something else.
bool TextStyle::read(const Line& line, std::size_t& index) {
    const std::string& word = line.words[index].text;
    const auto value = [&]() -> const std::string& { return line.word(index + 1, "a value"); };
    if (word == "font") {
        face = value();
    } else if (word == "size") {
        size = evaluate(value(), line);
    } else if (word == "color") {
        readColor(color = value(), line);
    } else if (word == "align") {
        align = value();
    } else if (word == "lines") {
        lineSpacing = evaluate(value(), line);
    } else if (word == "box") {
        // "box 650/2,40" gives a width of 325 and a height of 40, as each side is a sum of its
        // own.
        const auto box = split(value(), ',');
        if (box.size() != 2) line.fail("a text's box is written as WIDTH,HEIGHT");
        width = evaluate(box[0], line);
        height = evaluate(box[1], line);
    } else {
        return false;
    }
    index += 2;
    return true;
}

Line Styles::expand(const Define& define, const Line& use, std::size_t& index) const {
    const auto values = readValues(define, use, index, motions);
    // With width=10 and width2=30, "$width2" becomes 30; going forwards it would become 102. The
    // map is sorted, which puts a longer name after the shorter one that it begins with.
    const auto fillIn = [&](std::string word) {
        // Backwards, so that "$width2" is replaced before "$width".
        for (auto it = values.rbegin(); it != values.rend() && word.find('$') != std::string::npos; ++it)
            word = replaceAll(std::move(word), "$" + it->first, it->second);
        return word;
    };
    // A copy, so that the same piece can be expanded again with other values. Its first line keeps
    // its words; rewrite and nameUser reach the deeper lines by themselves.
    Line piece = define.line;
    for (Line& child : piece.children) {
        child.rewrite(fillIn);
        nameUser(child, use);
    }
    return piece;
}

Styles readStyles(const fs::path& root) {
    Styles styles;
    // All files fill the same maps, so a name must be unique for its kind across the whole folder.
    for (const fs::path& file : filesBelow(root / "styles", ".style"))
        for (const Line& line : readLines(file, root)) addStyle(line, styles);
    return styles;
}

}  // namespace content
