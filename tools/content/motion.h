#pragma once
#include <array>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "content/drawing.h"
#include "content/source.h"

// Properties that change from frame to frame: "alpha 1:0 out 8:.6".
namespace content {

enum class Property { at, x, y, scale, scalex, scaley, turn, alpha, tint };

class Track {
public:
    Track() = default;
    /// `words`: one value, or keys with curves between them, or "sway:AMOUNT/PERIOD".
    Track(Property property, const std::vector<Word>& words, const Line& line);

    std::array<double, 4> at(double frame) const;
    double lastFrame() const { return keys_.empty() ? 0 : keys_.back().frame; }
    Property property() const { return property_; }
    /// The same track begun at `start` and, with `length` above 0, stretched to that many frames.
    Track shifted(double start, double length, double ownLength) const;

private:
    struct Key {
        double frame;
        std::array<double, 4> value;
        std::string curve;  // from here to the next key
    };
    struct Sway {
        double amount, period, delay;
    };
    Property property_ = Property::at;
    std::vector<Key> keys_;
    std::vector<Sway> sways_;
};

struct Tint {
    double red = 255, green = 255, blue = 255, amount = 0;
    bool operator==(const Tint&) const = default;
};

/// How one thing stands on one frame.
struct Pose {
    Matrix matrix;
    double alpha = 1;
    std::optional<Tint> tint;
};

/// All tracks of one thing. Properties that are given several times add up.
struct Motion {
    std::vector<Track> tracks;
    double pivotX = 0, pivotY = 0;

    Pose at(double frame) const;
    double lastFrame() const;
};

/// Curves and motions of "styles/" by their names.
using NamedMotions = std::map<std::string, std::vector<Track>>;

bool isProperty(const std::string& word);
/// Reads the property (or named motion) at `words[index]` into `motion`; false when the word is neither.
bool readMotion(const Line& line, std::size_t& index, const NamedMotions& named, Motion& motion);
std::vector<Track> readNamedMotion(const Line& line, std::size_t index);

double ease(const std::string& curve, double t);

}  // namespace content
