#pragma once

#include <map>
#include <string>
#include <vector>

#include "synth/recipe.h"

// Says in numbers what a rendered sound is like, and whether it keeps the rules of docs/sound.md.

namespace synth {

struct Rule {
    double seconds;
    std::string level, place;
    bool isLoop() const { return level == "bed" || level == "music"; }
};

// The table of all files in docs/sound.md: | file | what it sounds like | s | pitch | class | place | takes |
std::map<std::string, Rule> readRules(const std::string& file);

struct Measured {
    std::string row;     // the figures, as a line of a table
    std::string broken;  // the names of the rules that the sound breaks
};
extern const char* const tableHead;
Measured measure(const std::string& name, const Channels& sound, const std::map<std::string, Rule>& rules);

// The highest peak in dB when many of these start within a second and, as in the game, three sound at once.
double pileUp(int plays, double volume, const std::vector<Signal>& sounds);

// Where notes a semitone apart rub against each other; the raven's D# is meant to.
std::string clashes(const Recipe& piece);

}  // namespace synth
