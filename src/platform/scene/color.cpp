/*
 * Builds matrices that tint, change saturation, turn hues and brighten, each on its own; `then`
 * joins two into one that does the work of both. Nothing is cut to 0…1 on the way.
 */
#include "platform/scene/color.h"

#include <cmath>
#include <numbers>

namespace platform {

namespace {

// How bright the eye sees each part.
constexpr double red = 0.213, green = 0.715, blue = 0.072;

using Row = std::array<float, 4>;
Row row(double r, double g, double b, double added = 0) {
    return {static_cast<float>(r), static_cast<float>(g), static_cast<float>(b), static_cast<float>(added)};
}

}  // namespace

ColorMatrix ColorMatrix::then(const ColorMatrix& next) const {
    ColorMatrix both;
    for (std::size_t i = 0; i < 3; ++i) {
        for (std::size_t k = 0; k < 4; ++k) {
            // An offset already in this matrix passes through `next` like a colour, then the
            // offset of `next` joins it: brightness 0.2, then half a tint with black, leaves 0.2 ×
            // 0.5 + 0 = 0.1.
            both.rows[i][k] = k == 3 ? next.rows[i][3] : 0;
            for (std::size_t j = 0; j < 3; ++j) both.rows[i][k] += next.rows[i][j] * rows[j][k];
        }
    }
    return both;
}

ColorMatrix ColorMatrix::tint(Rgb color, double amount) {
    const Color c = Color::of(color);
    const double kept = 1 - amount;
    return {{row(kept, 0, 0, c.red * amount), row(0, kept, 0, c.green * amount),
             row(0, 0, kept, c.blue * amount)}};
}

ColorMatrix ColorMatrix::saturation(double change) {
    // The three shares add up to 1, so each row does, too, and greys stay put. At -1, `s` is 0 and
    // all rows are alike.
    const double s = change + 1, grey = -change;
    return {{row(red * grey + s, green * grey, blue * grey), row(red * grey, green * grey + s, blue * grey),
             row(red * grey, green * grey, blue * grey + s)}};
}

ColorMatrix ColorMatrix::hue(double change) {
    const double c = std::cos(change * std::numbers::pi), s = std::sin(change * std::numbers::pi),
                 rest = 1 - c;
    // In each row the terms with `s` cancel out for greys.
    return {{row(red * rest + c - red * s, green * rest - green * s, blue * rest + (1 - blue) * s),
             row(red * rest + 0.143 * s, green * rest + c + 0.140 * s, blue * rest - 0.283 * s),
             row(red * rest - (1 - red) * s, green * rest + green * s, blue * rest + c + blue * s)}};
}

ColorMatrix ColorMatrix::brightness(double change) {
    return {{row(1, 0, 0, change), row(0, 1, 0, change), row(0, 0, 1, change)}};
}

}  // namespace platform
