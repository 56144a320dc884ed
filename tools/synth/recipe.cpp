/*
 * Turns the text of a recipe file into the voices and recipes of a book. readBook wraps each line
 * in a reader that hands out one word after another, and the first word decides what the line is.
 * The open voice, the last recipe in the book and the name of the current part are carried from
 * line to line, so order matters: what "like" copies must stand earlier, and a statement goes to
 * what was opened last. A mistake throws and ends the reading; what was read before it stays in
 * the book.
 */
#include "synth/recipe.h"

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <sstream>
#include <stdexcept>
#include <utility>

#include "synth/player.h"

namespace synth {

// "C5", "F#4", "Bb3" -> its number (C4, the middle C, is 60), or -1 when the word is no note.
int noteNumber(const std::string& word) {
    static const std::map<char, int> Steps = {{'C', 0}, {'D', 2}, {'E', 4}, {'F', 5},
                                              {'G', 7}, {'A', 9}, {'B', 11}};
    // For an empty word this wraps round, which does not matter because the length is tested
    // before the index is used.
    const std::size_t last = word.size() - 1;
    if (word.size() < 2 || word.size() > 3 || !Steps.count(word[0]) || word[last] < '0' || word[last] > '9')
        return -1;
    // 99 marks a middle letter that is neither # nor b. "Bb3" gives 12 * (3 + 1) + 11 - 1 = 58.
    // The lowest result is 11, for "Cb0", so -1 cannot be mistaken for a note.
    const int sharp = last == 1 ? 0 : word[1] == '#' ? 1 : word[1] == 'b' ? -1 : 99;
    return sharp == 99 ? -1 : 12 * (word[last] - '0' + 1) + Steps.at(word[0]) + sharp;
}

// One line of a recipe, read word by word. Whatever is wrong is reported with file and line.
class Line {
public:
    Line(std::string place, const std::string& text) : place_(std::move(place)) {
        std::istringstream stream(text);
        // A word that begins with # ends the line. Inside a word it means nothing special, so
        // "F#4" stays whole.
        for (std::string word; stream >> word && word[0] != '#';) words_.push_back(word);
    }

    bool done() const { return next_ >= words_.size(); }
    // Only looks and takes nothing, so that readLayer can stop here and leave the bars to bars().
    bool atBars() const { return !done() && words_[next_] == "|"; }

    std::string word() {
        if (done()) fail("something is missing at the end");
        return words_[next_++];
    }

    double number() {
        const std::string text = word();
        char* end = nullptr;
        const double value = std::strtod(text.c_str(), &end);
        // The number must reach to the end of the word. A word that does not begin with one fails
        // too, since strtod then leaves end at its first letter, and words are never empty.
        if (*end) fail("\"" + text + "\" is not a number");
        return value;
    }

    int note() {
        const std::string text = word();
        if (noteNumber(text) < 0) fail("\"" + text + "\" is not a note such as C5");
        return noteNumber(text);
    }

    // The words of each bar, up to the end of the line.
    std::vector<std::vector<std::string>> bars() {
        std::vector<std::vector<std::string>> bars;
        // Without a bar line in front, bars.back() below would be called while there is no bar
        // yet.
        if (!atBars()) fail("bars are missing: | ... | ... |");
        while (!done()) {
            // A | opens a bar unless it is the last word, so closing the line with one is
            // optional. "| C4 E4 | |" gives two bars, the second of them empty.
            if (const std::string next = word(); next != "|")
                bars.back().push_back(next);
            else if (!done())
                bars.emplace_back();
        }
        return bars;
    }

    [[noreturn]] void fail(const std::string& why) const { throw std::runtime_error(place_ + ": " + why); }

private:
    std::string place_;
    std::vector<std::string> words_;
    std::size_t next_ = 0;
};

Curve::Curve(Line& line) {
    std::istringstream stream(line.word());
    for (std::string text; std::getline(stream, text, '>');) {
        Point point{0, text.find('x') != std::string::npos, 0};
        if (const std::size_t at = text.find('@'); at != std::string::npos) {
            point.seconds = std::atof(text.c_str() + at + 1);
            text.resize(at);
        }
        const int note = noteNumber(text);
        point.value = note < 0 ? std::atof(text.c_str()) : frequencyOf(note);
        // at() divides by a value and raises a ratio to a power, which needs values above 0. atof
        // gives 0 for what it cannot read, so that is caught here as well.
        if (point.value <= 0) line.fail("\"" + text + "\" must be a note or a number above 0");
        // at() divides by the time of each later point. The time of the first point is not used
        // there.
        if (!points_.empty() && point.seconds <= 0) line.fail("write >" + text + "@SECONDS");
        points_.push_back(point);
    }
}

double Curve::at(double seconds, double note) const {
    std::size_t next = 1;
    while (next < points_.size() && seconds >= points_[next].seconds) seconds -= points_[next++].seconds;
    const double from = value(next - 1, note);
    if (next == points_.size()) return from;
    return from * std::pow(value(next, note) / from, seconds / points_[next].seconds);
}

namespace {

// The words that may follow a source, with what they set.
const std::map<std::string, std::vector<double Layer::*>> NumberWords = {
    {"at", {&Layer::at}},
    {"attack", {&Layer::attack}},
    {"hold", {&Layer::hold}},
    {"decay", {&Layer::decay}},
    {"gain", {&Layer::gain}},
    {"pan", {&Layer::pan}},
    {"room", {&Layer::room}},
    {"q", {&Layer::q}},
    {"bend", {&Layer::ratio, &Layer::index, &Layer::indexDecay}},
    {"width", {&Layer::width}},
    {"bright", {&Layer::bright}},
    {"drive", {&Layer::drive}},
    {"vibrato", {&Layer::vibratoRate, &Layer::vibratoDepth}},
    {"tremolo", {&Layer::tremoloRate, &Layer::tremoloDepth}},
    {"scatter", {&Layer::scatter, &Layer::scatterTime, &Layer::scatterSpread}},
};

// Reads "word values word values ..." up to the end of the line or to its bars.
Layer readLayer(Layer layer, Line& line) {
    // The layer comes in as a copy with values already set, and a word changes only what it names.
    // So a line with bars can vary the layer of its player and leave the player as it was.
    while (!line.done() && !line.atBars()) {
        const std::string word = line.word();
        if (const auto numbers = NumberWords.find(word); numbers != NumberWords.end())
            for (const auto member : numbers->second) layer.*member = line.number();
        else if (word == "pitch")
            layer.pitch = Curve(line);
        else if (word == "low")
            layer.low = Curve(line);
        else if (word == "high")
            layer.high = Curve(line);
        else if (word == "band")
            layer.band = Curve(line);
        else if (word == "sustain")
            layer.sustain = true;
        else if (word == "from")
            layer.from = line.note();
        else
            line.fail("unknown word \"" + word + "\"");
    }
    return layer;
}

// "sound NAME", "music NAME" or "sound NAME like EARLIER"
Recipe startRecipe(const Book& book, bool isMusic, Line& line) {
    Recipe recipe;
    const std::string name = line.word();
    recipe.isMusic = isMusic;
    if (isMusic)
        recipe.level = "music", recipe.space = 1.6;
    else
        recipe.order = {""};  // a sound has one part without a name
    if (!line.done() && line.word() == "like") {
        const std::string other = line.word();
        const auto found = std::find_if(book.recipes.begin(), book.recipes.end(),
                                        [&](const Recipe& r) { return r.name == other; });
        if (found == book.recipes.end()) line.fail("no sound \"" + other + "\" so far");
        // The text is copied too, so a change in the lines of the earlier recipe also shows in the
        // text of this one.
        recipe = *found;
    }
    recipe.name = name;
    return recipe;
}

// One line of a recipe: a setting, a layer, or what a player plays.
void readStatement(Recipe& recipe, std::string& part, const std::string& first, Line& line) {
    // "tempo" is turned into the seconds of a bar at once, with the beats known so far: 120 with 4
    // beats gives 60 / 120 * 4 = 2. A "beats" line further down leaves that bar as it is, so it
    // belongs before "tempo".
    if (first == "level")
        recipe.level = line.word();
    else if (first == "takes")
        recipe.takes = line.word();
    else if (first == "fanfare")
        recipe.fanfare = static_cast<int>(line.number());
    else if (first == "bar")
        recipe.bar = line.number();
    else if (first == "tempo")
        recipe.bar = 60 / line.number() * recipe.beats;
    else if (first == "beats")
        recipe.beats = line.number();
    else if (first == "swing")
        recipe.swing = line.number();
    else if (first == "space")
        recipe.space = line.number();
    else if (first == "loop")
        recipe.loop = line.number();
    else if (first == "chords")
        recipe.parts[part].chords = line.bars();
    else if (first == "note") {
        // Replaces the notes that were there by default or through "like", whereas "order" adds to
        // what is there.
        for (recipe.notes.clear(); !line.done();) recipe.notes.push_back(frequencyOf(line.note()));
    } else if (first == "order") {
        while (!line.done()) recipe.order.push_back(line.word());
    } else if (first == "player") {
        const std::string name = line.word(), voice = line.word();
        // A second line for the same player replaces the first, but tracks written before it keep
        // their own copy of the layer.
        recipe.players.insert_or_assign(name, readLayer({voice}, line));
    } else if (first == "part") {
        part = line.word();
        const std::string other = !line.done() && line.word() == "like" ? line.word() : part;
        if (other != part && !recipe.parts.count(other)) line.fail("no part \"" + other + "\" so far");
        // Without "like" both names are the same, and this only makes sure that the part exists.
        recipe.parts[part] = recipe.parts[other];
    } else {
        const auto player = recipe.players.find(first);
        const Layer layer = readLayer(player == recipe.players.end() ? Layer{first} : player->second, line);
        // Without bars there is nothing to repeat, so the layer belongs to the whole recipe and
        // not to a part.
        if (line.done()) return recipe.layers.push_back(layer);
        auto& tracks = recipe.parts[part].tracks;
        const auto same = [&](const Part::Track& track) { return recipe.isMusic && track.player == first; };
        // In music, a player has one track in a part and its latest line counts. In a sound, the
        // lines of one player add up.
        std::erase_if(tracks, same);  // it was in the part "like"
        tracks.push_back({first, layer, line.bars()});
    }
}

}  // namespace

void readBook(const std::string& file, Book& book) {
    std::ifstream stream(file);
    if (!stream) throw std::runtime_error(file + ": cannot be read");
    Voice* voice = nullptr;
    std::string text, part, library;
    for (int number = 1; std::getline(stream, text); ++number) {
        Line line(file + ":" + std::to_string(number), text);
        if (line.done()) continue;
        const std::string first = line.word();
        if (first == "library") {
            library = line.word();
        } else if (first == "voice") {
            const std::string name = line.word();
            if (isSource(name)) line.fail("\"" + name + "\" is the name of a source");
            // A pointer into a map stays valid while other voices are added.
            voice = &(book.voices[name] = {});
            if (!line.done()) voice->home = frequencyOf(line.note());
        } else if (first == "sound" || first == "music") {
            book.recipes.push_back(startRecipe(book, first == "music", line));
            if (!library.empty()) book.recipes.back().library = library;
            book.recipes.back().text += text + '\n';
            // Otherwise the new recipe would write into a part named after the last one of the
            // recipe before.
            part.clear();
            voice = nullptr;
        } else if (voice) {
            voice->layers.push_back(readLayer({first}, line));
            book.voicesText += text + '\n';
        } else {
            if (book.recipes.empty()) line.fail("begin with \"voice\", \"sound\" or \"music\"");
            readStatement(book.recipes.back(), part, first, line);
            // Lines without words were skipped above, so editing a comment that has its own line
            // leaves the text as it was.
            book.recipes.back().text += text + '\n';
        }
    }
}

}  // namespace synth
