/*
 * Reads the words of a source line into tracks of keyed and swaying values, and works out from
 * them how a thing stands on a given frame. readMotion takes words from an index on and adds
 * tracks to a Motion: a property's words go through the Track constructor, while the finished
 * tracks of a named motion are copied and moved in time. For a frame, Track::at eases between two
 * keys and adds the sways, and Motion::at merges the tracks into one Pose.
 */
#include "content/motion.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace content {

namespace {

const std::map<std::string, Property, std::less<>> properties{
    {"at", Property::at},       {"x", Property::x},           {"y", Property::y},
    {"scale", Property::scale}, {"scalex", Property::scalex}, {"scaley", Property::scaley},
    {"turn", Property::turn},   {"alpha", Property::alpha},   {"tint", Property::tint}};

constexpr double pi = std::numbers::pi;

// Maps the share of the way between two keys to the share of the change that is applied. Results
// may leave 0 to 1: at .5, "back" gives .25 * (1.35 - 1.7) = -.0875 and "over" gives 1.0875.
const std::map<std::string, double (*)(double), std::less<>> curves{
    {"smooth", [](double t) { return t * t * (3 - 2 * t); }},
    {"linear", [](double t) { return t; }},
    {"in", [](double t) { return t * t; }},
    {"out", [](double t) { return t * (2 - t); }},
    {"hold", [](double) { return 0.0; }},
    {"back", [](double t) { return t * t * (2.7 * t - 1.7); }},
    {"over", [](double t) { return 1 + (t - 1) * (t - 1) * (2.7 * (t - 1) + 1.7); }},
    {"spring", [](double t) { return 1 - std::exp(-5 * t) * std::cos(5 * pi * t) * (1 - t); }},
    {"bounce", [](double t) {
         // The segments run from the latest to the earliest, so the first start that t has reached
         // is the right one. For .5 that is 4/11, which gives .765625.
         for (const auto& [start, middle, base] : {std::array{10 / 11.0, 21 / 22.0, 63 / 64.0},
                                                   {8 / 11.0, 9 / 11.0, 15 / 16.0},
                                                   {4 / 11.0, 6 / 11.0, .75}})
             if (t >= start) return 7.5625 * (t - middle) * (t - middle) + base;
         return 7.5625 * t * t;
     }}};

// What the sways of a track without keys are added to: 1 for scales and alpha, which Motion::at
// multiplies, and 0 for the rest.
std::array<double, 4> neutral(Property property) {
    if (property == Property::scale) return {1, 1};
    if (property == Property::scalex || property == Property::scaley || property == Property::alpha)
        return {1};
    return {};
}

std::array<double, 4> parseValue(Property property, std::string_view text, const Line& line) {
    if (property == Property::tint) {
        const std::size_t slash = text.find('/');
        const auto [red, green, blue] = readColor(std::string(text.substr(0, slash)), line);
        const double amount = slash == std::string_view::npos ? 100 : evaluate(text.substr(slash + 1), line);
        return {red, green, blue, amount};
    }
    const auto parts = split(text, ',');
    const std::size_t wanted = property == Property::at || property == Property::scale ? 2 : 1;
    if (parts.size() > wanted || (parts.size() == 1 && property == Property::at))
        line.fail("\"" + std::string(text) + "\" has " + std::to_string(parts.size()) +
                  " numbers instead of " + std::to_string(wanted));
    std::array<double, 4> value{};
    for (std::size_t i = 0; i < parts.size(); ++i) value[i] = evaluate(parts[i], line);
    // A single number scales both ways, so "2" becomes 2, 2; for "at" it has already been refused.
    if (property == Property::scale && parts.size() == 1) value[1] = value[0];
    return value;
}

// Decides where the values of a property end. A new form of value has to be let in here as well,
// or it never reaches the Track constructor.
bool isValue(const Word& word) {
    const std::string& text = word.text;
    return !word.quoted && !text.empty() &&
           (std::string_view("0123456789-+.(#").find(text[0]) != std::string_view::npos ||
            text.starts_with("sway:") || curves.contains(text));
}

}  // namespace

// The curve must be in the table, as the result of find is used unchecked. Keys keep to this:
// theirs is a word found there, "smooth" or "hold".
double ease(const std::string& curve, double t) { return curves.find(curve)->second(t); }

bool isProperty(const std::string& word) { return properties.contains(word); }

// A curve is written behind the key it starts from: "1:0 out 8:.6" makes key 1 with value 0 and
// curve "out", then key 8 with value .6.
Track::Track(Property property, const std::vector<Word>& words, const Line& line) : property_(property) {
    std::string curve = "smooth";
    for (const Word& word : words) {
        const std::string& text = word.text;
        if (curves.contains(text)) {
            if (keys_.empty()) line.fail("the curve \"" + text + "\" stands before the first key");
            keys_.back().curve = text;
        } else if (text.starts_with("sway:")) {
            // "sway:5/20+3" gives amount 5, period 20 and delay 3. This branch must stand before
            // the one for keys, since its words have a colon too.
            const std::size_t slash = text.find('/'),
                              plus = text.find('+', slash == std::string::npos ? 0 : slash);
            if (slash == std::string::npos) line.fail("swaying is written as sway:AMOUNT/PERIOD");
            sways_.push_back(
                {evaluate(std::string_view(text).substr(5, slash - 5), line),
                 evaluate(std::string_view(text).substr(slash + 1,
                                                        plus == std::string::npos ? plus : plus - slash - 1),
                          line),
                 plus == std::string::npos ? 0 : evaluate(std::string_view(text).substr(plus + 1), line)});
        } else if (const std::size_t colon = text.find(':'); colon != std::string::npos) {
            const double frame = evaluate(std::string_view(text).substr(0, colon), line);
            // Strictly rising frames let Track::at stop at the first later key, and keep the
            // distance it divides by above 0.
            if (!keys_.empty() && frame <= keys_.back().frame)
                line.fail("key " + text + " is not later than the one before it");
            keys_.push_back(
                {frame, parseValue(property, std::string_view(text).substr(colon + 1), line), "smooth"});
        } else {
            if (!keys_.empty()) line.fail("\"" + text + "\" does not say its frame");
            // A bare value is a key at frame 0 that holds, so "3 8:5" stays 3 and jumps to 5 on
            // frame 8.
            keys_.push_back({0, parseValue(property, text, line), "hold"});
        }
    }
    if (keys_.empty() && sways_.empty()) line.fail("a property without a value");
}

std::array<double, 4> Track::at(double frame) const {
    std::array<double, 4> value = neutral(property_);
    if (!keys_.empty()) {
        auto next =
            std::find_if(keys_.begin(), keys_.end(), [&](const Key& key) { return key.frame > frame; });
        // Before the first key its value already applies, and after the last one that key's value
        // stays; nothing is extrapolated.
        if (next == keys_.begin()) {
            value = next->value;
        } else {
            const Key& from = *std::prev(next);
            value = from.value;
            if (next != keys_.end()) {
                // For "1:0 out 8:.6" on frame 4, t is 3/7, "out" turns it into about .673, and the
                // value becomes about .404.
                const double t = ease(from.curve, (frame - from.frame) / (next->frame - from.frame));
                for (std::size_t i = 0; i < value.size(); ++i) value[i] += (next->value[i] - value[i]) * t;
            }
        }
    }
    for (const Sway& sway : sways_) {
        // The wave is 0 on frame 1 + delay. Amount 5 and period 20 without delay reach 5 on frame
        // 6.
        const double wave = sway.amount * std::sin(2 * pi * (frame - 1 - sway.delay) / sway.period);
        value[0] += wave;
        if (property_ == Property::scale) value[1] += wave;
    }
    return value;
}

Track Track::shifted(double start, double length, double ownLength) const {
    Track track = *this;
    // Frame 0 of the track lands on `start`. With start 10, length 20 and ownLength 8, key 4 moves
    // to 10 + 4 * 20 / 8 = 20 and key 8 to 30. Sways are delayed but keep their period.
    for (Key& key : track.keys_)
        key.frame = start + (length > 0 ? key.frame * length / ownLength : key.frame);
    for (Sway& sway : track.sways_) sway.delay += start - 1;
    return track;
}

// Positions and turns of several tracks add up, scales and alpha multiply, and of several tints
// the last one wins.
Pose Motion::at(double frame) const {
    double x = 0, y = 0, scaleX = 1, scaleY = 1, turn = 0;
    Pose pose;
    for (const Track& track : tracks) {
        const auto value = track.at(frame);
        switch (track.property()) {
            case Property::at:
                x += value[0], y += value[1];
                break;
            case Property::x:
                x += value[0];
                break;
            case Property::y:
                y += value[0];
                break;
            case Property::scale:
                scaleX *= value[0], scaleY *= value[1];
                break;
            case Property::scalex:
                scaleX *= value[0];
                break;
            case Property::scaley:
                scaleY *= value[0];
                break;
            case Property::turn:
                turn += value[0];
                break;
            case Property::alpha:
                pose.alpha *= value[0];
                break;
            case Property::tint:
                pose.tint = Tint{value[0], value[1], value[2], value[3]};
                break;
        }
    }
    // Sways and curves such as "over" can carry alpha out of its range.
    pose.alpha = std::clamp(pose.alpha, 0.0, 1.0);
    pose.matrix = Matrix::translation(x + pivotX, y + pivotY) * Matrix::rotation(turn) *
                  Matrix::scaling(scaleX, scaleY) * Matrix::translation(-pivotX, -pivotY);
    return pose;
}

double Motion::lastFrame() const {
    double last = 0;
    for (const Track& track : tracks) last = std::max(last, track.lastFrame());
    return last;
}

// On success `index` stands behind the last word used; on false it has not moved, so the word can
// still be read as something else. A property goes before a named motion of the same name.
bool readMotion(const Line& line, std::size_t& index, const NamedMotions& named, Motion& motion) {
    const Word& word = line.words[index];
    if (word.quoted) return false;
    const auto takeValues = [&] {
        std::vector<Word> values;
        while (index < line.words.size() && isValue(line.words[index])) values.push_back(line.words[index++]);
        return values;
    };
    if (word == "pivot") {
        const auto point = parseValue(Property::at, line.word(++index, "the point after \"pivot\""), line);
        motion.pivotX = point[0], motion.pivotY = point[1];
        ++index;
        return true;
    }
    if (const auto property = properties.find(word.text); property != properties.end()) {
        ++index;
        motion.tracks.emplace_back(property->second, takeValues(), line);
        return true;
    }
    if (const auto found = named.find(word.text); found != named.end()) {
        double start = 1, length = 0;
        ++index;
        if (index < line.words.size() && isValue(line.words[index])) {
            const std::string& range = line.words[index++].text;
            // The search starts at 1 so that a leading minus stays the sign of the start. "10-30"
            // gives start 10 and length 20.
            const std::size_t dash = range.find('-', 1);
            start = evaluate(std::string_view(range).substr(0, dash), line);
            if (dash != std::string::npos)
                length = evaluate(std::string_view(range).substr(dash + 1), line) - start;
        }
        // The longest track sets the scale for all of them, which keeps them in step; the minimum
        // of 1 keeps Track::shifted from dividing by 0.
        double ownLength = 1;
        for (const Track& track : found->second) ownLength = std::max(ownLength, track.lastFrame());
        for (const Track& track : found->second)
            motion.tracks.push_back(track.shifted(start, length, ownLength));
        return true;
    }
    return false;
}

std::vector<Track> readNamedMotion(const Line& line, std::size_t index) {
    Motion motion;
    // The empty map keeps named motions from using one another. The loop ends because readMotion
    // moves the index whenever it returns true.
    while (index < line.words.size())
        if (!readMotion(line, index, {}, motion))
            line.fail("\"" + line.words[index].text + "\" is no property");
    return std::move(motion.tracks);
}

}  // namespace content
