#include "synth/score.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <stdexcept>

namespace synth {

namespace {

struct Chord {
    int root = 0, bass = 0;
    std::vector<int> steps = {0, 4, 7};  // above the root
};

// "C", "Am7", "F2", "G4", "C/E"
Chord readChord(const std::string& text) {
    static const std::map<std::string, std::vector<int>> Kinds = {
        {"", {0, 4, 7}},         {"m", {0, 3, 7}},   {"7", {0, 4, 7, 10}}, {"m7", {0, 3, 7, 10}},
        {"maj7", {0, 4, 7, 11}}, {"2", {0, 2, 7}},   {"4", {0, 5, 7}},     {"5", {0, 7}},
        {"6", {0, 4, 7, 9}},     {"9", {0, 2, 4, 7}}};
    const std::size_t slash = std::min(text.find('/'), text.size());
    const std::size_t letters = text.size() > 1 && (text[1] == '#' || text[1] == 'b') ? 2 : 1;
    const auto kind = Kinds.find(text.substr(letters, slash - letters));
    const int root = noteNumber(text.substr(0, letters) + "4");
    const int bass = slash < text.size() ? noteNumber(text.substr(slash + 1) + "4") : root;
    if (root < 0 || bass < 0 || kind == Kinds.end())
        throw std::runtime_error("unknown chord \"" + text + "\"");
    return {root, bass, kind->second};
}

// What a word of a bar plays: a note; "x" a sound without pitch; "I" and "V" root and fifth for the bass;
// "*" the whole chord; "1", "2", "3" ... its tones, counted upwards from the player's lowest note.
std::vector<int> notesOf(const std::string& word, const Chord& chord, int from) {
    const auto raised = [from](int note) { return from + ((note - from) % 12 + 12) % 12; };
    if (const int note = noteNumber(word); note >= 0) return {note};
    if (word == "x") return {72};
    if (word == "I") return {raised(chord.bass)};
    if (word == "V") return {raised(chord.root + 7)};
    std::vector<int> notes;
    for (const int step : chord.steps) notes.push_back(raised(chord.root + step));
    std::sort(notes.begin(), notes.end());
    if (word == "*") return notes;
    const int tone = std::atoi(word.c_str()) - 1, size = static_cast<int>(notes.size());
    if (tone < 0) throw std::runtime_error("\"" + word + "\" is no note");
    return {notes[static_cast<std::size_t>(tone % size)] + 12 * (tone / size)};
}

Chord chordAt(const Part& part, std::size_t bar, double place) {
    if (part.chords.empty()) return {};
    const auto& chords = part.chords[bar % part.chords.size()];
    return readChord(chords[static_cast<std::size_t>(place * static_cast<double>(chords.size()) + 1e-9)]);
}

}  // namespace

Score::Score(const Recipe& recipe, Random& random) : recipe_(recipe), random_(random) {
    for (const std::string& name : recipe.order) {
        const auto part = recipe.parts.find(name);
        if (part == recipe.parts.end() && recipe.isMusic)
            throw std::runtime_error("no part \"" + name + "\"");
        if (part == recipe.parts.end()) continue;
        for (const Part::Track& track : part->second.tracks) write(track, part->second);
        bars_ += static_cast<double>(part->second.length());
    }
}

// A bar is shared out evenly among its words. A track that is shorter than its part starts again.
void Score::write(const Part::Track& track, const Part& part) {
    std::size_t held = 0;  // the notes that a "-" makes longer
    for (std::size_t bar = 0; bar < part.length(); ++bar) {
        const auto& words = track.bars[bar % track.bars.size()];
        for (std::size_t i = 0; i < words.size(); ++i) {
            const double share = 1.0 / static_cast<double>(words.size()),
                         place = static_cast<double>(i) * share;
            const double begin = timeOf(bar, place), length = timeOf(bar, place + share) - begin;
            if (words[i] == "-") {
                for (std::size_t n = 1; n <= held; ++n) events_[events_.size() - n].note.length += length;
                continue;
            }
            held = 0;
            if (words[i] == ".") continue;
            std::string word = words[i];
            double strength = accent(place * recipe_.beats) + swell(bar, place);
            for (; word.back() == '!' || word.back() == '?'; word.pop_back())
                strength += word.back() == '!' ? 3 : -5;
            const std::vector<int> numbers = notesOf(word, chordAt(part, bar, place), track.layer.from);
            const double touch = recipe_.isMusic ? strength : 0;
            strength -= 10 * std::log10(numbers.size());  // a chord is as loud as a note
            const double late = recipe_.isMusic ? random_.between(0, 0.006) : 0;
            for (const int number : numbers) {
                const double stroke = 0.012 * static_cast<double>(held++);  // fingers roll a chord a little
                events_.push_back(
                    {&track,
                     word == "x" ? Event::noPitch : number,
                     {begin + late + stroke, length, frequencyOf(number), fromDecibel(strength)}});
                events_.back().note.touch = touch;
            }
        }
    }
}

double Score::timeOf(std::size_t bar, double place) const {
    const double beat = place * recipe_.beats + 1e-9, part = beat - std::floor(beat),
                 middle = 0.5 + recipe_.swing;
    const double swung = part < 0.5 ? part * middle / 0.5 : middle + (part - 0.5) * (1 - middle) / 0.5;
    return (bars_ + static_cast<double>(bar) + (std::floor(beat) + swung) / recipe_.beats) * recipe_.bar;
}

// In dB: four bars are a phrase, which comes and goes.
double Score::swell(std::size_t bar, double place) const {
    constexpr std::size_t phrase = 4;
    constexpr double height = 2.5;
    if (!recipe_.isMusic) return 0;
    const double way = (static_cast<double>(bar % phrase) + place) / phrase;
    return height * (std::sin(Tau / 2 * way) - 0.6);
}

// In dB: the first beat is the strongest, what falls between the beats the weakest.
double Score::accent(double beat) {
    if (!recipe_.isMusic) return 0;
    const double weaker = beat == 0 ? 0 : std::abs(beat - std::round(beat)) < 1e-6 ? -1 : -2.5;
    return weaker + random_.between(-0.7, 0.7);
}

}  // namespace synth
