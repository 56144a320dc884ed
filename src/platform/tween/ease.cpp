/*
 * Works out how far a motion has come from the share of its time that has passed. Each family has
 * one formula for its slow start, and `curve` mirrors it for the other ends, so a new family needs
 * just `setOut` and a line in `named`. Nothing here keeps state, and an `Ease` is a plain function
 * pointer that stays valid.
 */
#include "platform/tween/ease.h"

#include <cmath>
#include <numbers>

namespace platform::ease {

namespace {

enum class Family { quad, cubic, quart, quint, expo, back, bounce, elastic };
enum class End { in, out, inOut };

// Four pieces of one parabola, each set higher and narrower. As `steep` is `width` squared, they
// meet at exactly 1: at t = 2 / 2.75 the second gives 0.25 + 0.75.
double bounce(double t) {
    constexpr double steep = 7.5625, width = 2.75;
    if (t < 1 / width) return steep * t * t;
    const double middle = t < 2 / width ? 1.5 : t < 2.5 / width ? 2.25 : 2.625;
    const double height = t < 2 / width ? 0.75 : t < 2.5 / width ? 0.9375 : 0.984375;
    t -= middle / width;
    return steep * t * t + height;
}

/// Each family as it sets out; the other ends are its mirror images.
template <Family family>
double setOut(double t) {
    switch (family) {
        case Family::quad:
            return t * t;
        case Family::cubic:
            return t * t * t;
        case Family::quart:
            return t * t * t * t;
        case Family::quint:
            return t * t * t * t * t;
        case Family::expo:
            // The power alone would start at 2^-10, about 0.001, so both ends are set by hand.
            return t <= 0 ? 0 : t >= 1 ? 1 : std::exp2(10 * (t - 1));
        case Family::back:
            // Goes below 0 before it rises, to about -0.088 at t = 0.5. The two factors differ by
            // 1, so it ends at 1.
            return t * t * (2.70158 * t - 1.70158);
        case Family::bounce:
            // `bounce` is written as an arrival, so it is turned round here; `End::out` turns it
            // back.
            return 1 - bounce(1 - t);
        case Family::elastic: {
            constexpr double period = 0.4;
            if (t <= 0 || t >= 1) return t <= 0 ? 0 : 1;
            // The shift by a quarter period puts the sine at -1 when t = 1, so the swing ends on
            // its peak, at 1.
            return -std::exp2(10 * (t - 1)) * std::sin((t - 1 - period / 4) * 2 * std::numbers::pi / period);
        }
    }
    return t;
}

// For quad, `out` gives 0.75 at half time. `inOut` gives 0.125 at a quarter and 0.875 at three
// quarters; its halves meet at 0.5 because each family reaches 1.
template <Family family, End end>
double curve(double t) {
    if (end == End::in) return setOut<family>(t);
    if (end == End::out) return 1 - setOut<family>(1 - t);
    return t < 0.5 ? setOut<family>(2 * t) / 2 : 1 - setOut<family>(2 - 2 * t) / 2;
}

template <Family family>
Ease ending(std::string_view end) {
    // Case counts. A family without a known end, such as "Cubic" alone, gets `standard` and not a
    // curve of its family.
    if (end == "easeIn") return &curve<family, End::in>;
    if (end == "easeOut") return &curve<family, End::out>;
    if (end == "easeInOut") return &curve<family, End::inOut>;
    return standard;
}

}  // namespace

double linear(double t) { return t; }
double quadIn(double t) { return curve<Family::quad, End::in>(t); }
double quadOut(double t) { return curve<Family::quad, End::out>(t); }
double quadInOut(double t) { return curve<Family::quad, End::inOut>(t); }
double cubicIn(double t) { return curve<Family::cubic, End::in>(t); }
double cubicOut(double t) { return curve<Family::cubic, End::out>(t); }
double cubicInOut(double t) { return curve<Family::cubic, End::inOut>(t); }
double backIn(double t) { return curve<Family::back, End::in>(t); }
double backOut(double t) { return curve<Family::back, End::out>(t); }
double bounceOut(double t) { return curve<Family::bounce, End::out>(t); }
double elasticOut(double t) { return curve<Family::elastic, End::out>(t); }

Ease named(std::string_view name) {
    const std::size_t dot = name.find('.');
    const std::string_view family = name.substr(0, dot);
    const std::string_view end = dot == name.npos ? "" : name.substr(dot + 1);
    // Whatever follows the dot is ignored here.
    if (family == "Linear") return linear;
    if (family == "Quad" || family == "Quadratic") return ending<Family::quad>(end);
    if (family == "Cubic") return ending<Family::cubic>(end);
    if (family == "Quart") return ending<Family::quart>(end);
    if (family == "Quint") return ending<Family::quint>(end);
    if (family == "Expo") return ending<Family::expo>(end);
    if (family == "Back") return ending<Family::back>(end);
    if (family == "Bounce") return ending<Family::bounce>(end);
    if (family == "Elastic") return ending<Family::elastic>(end);
    return standard;
}

}  // namespace platform::ease
