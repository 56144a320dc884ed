#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "synth/signal.h"

// What a sound is made of, as content/sounds/*.txt describes it.

namespace synth {

class Line;

// A value that may move: "800", "G4", "1.5x" (times the played note), "0.5x>1x@0.03>0.9x@0.1".
// "@" gives the seconds that the way from the point before takes.
class Curve {
public:
    explicit Curve(double timesNote) : points_{{timesNote, true, 0}} {}

    explicit Curve(Line& line);

    double at(double seconds, double note) const;

private:
    struct Point {
        double value;
        bool timesNote;
        double seconds;
    };

    double value(std::size_t i, double note) const {
        return points_[i].value * (points_[i].timesNote ? note : 1);
    }

    std::vector<Point> points_;
};

// One source with its shape. The source is a wave, noise, a body, or the name of a voice.
struct Layer {
    std::string source;
    Curve pitch{1};
    std::optional<Curve> low{}, high{}, band{};     // filters
    double q = 0.7;                                 // how narrow they are
    double at = 0;                                  // starts so many seconds late
    double attack = 0.001, hold = 0, decay = 0.3;   // rise; full level; fall by 60 dB
    bool sustain = false;                           // full level as long as the note is written
    double gain = 0, pan = 0, room = 0;             // dB; -1 left, 1 right; share sent into the room
    double ratio = 1, index = 0, indexDecay = 0.2;  // "sine": a second one that bends it
    double width = 0.5;                             // "pulse"
    double bright = 1;                              // bodies: strength of their overtones
    double drive = 0;                               // 1 warm, 5 rough
    double vibratoRate = 0, vibratoDepth = 0;       // Hz, semitones
    double tremoloRate = 0, tremoloDepth = 0;       // Hz, 0 to 1
    double scatter = 0, scatterTime = 0,
           scatterSpread = 0;  // many small copies, within seconds, within semitones
    int from = 48;             // players: the lowest note for chord tones
};

struct Voice {
    std::vector<Layer> layers;
    double home = frequencyOf(72);  // the note at which all voices are made equally loud
    double gain = 1;
};
using Voices = std::map<std::string, Voice>;

using Bars = std::vector<std::vector<std::string>>;

struct Part {
    struct Track {
        std::string player;
        Layer layer;
        Bars bars;
    };
    Bars chords;
    std::vector<Track> tracks;

    std::size_t length() const {
        std::size_t longest = chords.size();
        for (const Track& track : tracks) longest = std::max(longest, track.bars.size());
        return longest;
    }
};

struct Recipe {
    std::string name, level = "small", library = "audio/sounds";
    std::string takes = "any";  // how the game chooses among several: by chance, "climb" or "row"
    int fanfare = 0;            // its rank, when only one of its kind sounds at a time
    std::string text;           // all its lines: it is rendered again when they change
    std::vector<double> notes = {frequencyOf(72)};  // one file for each
    std::vector<Layer> layers;                      // sound once, at the start
    std::map<std::string, Layer> players;
    std::map<std::string, Part> parts;
    std::vector<std::string> order;
    double bar = 1, beats = 4,
           swing = 0;              // seconds; beats in a bar; how late the second half of a beat comes
    double space = 0.5, loop = 0;  // seconds that the room rings; length of a loop
    bool isMusic = false;
};

struct Book {
    Voices voices;
    std::string voicesText;
    std::vector<Recipe> recipes;
};

// Adds the voices and recipes of one file.
void readBook(const std::string& file, Book& book);

}  // namespace synth
