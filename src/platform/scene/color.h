#pragma once

#include <array>
#include <cstdint>

namespace platform {

/// A colour without alpha, 0xRRGGBB.
using Rgb = std::uint32_t;

/// A colour of four parts from 0 to 1; parts outside that range are kept and cut when drawn.
struct Color {
    double red = 1;
    double green = 1;
    double blue = 1;
    double alpha = 1;

    static Color of(Rgb rgb, double alpha = 1) {
        return {(rgb >> 16 & 255U) / 255.0, (rgb >> 8 & 255U) / 255.0, (rgb & 255U) / 255.0, alpha};
    }
    bool operator==(const Color&) const = default;
};

/// Turns one colour into another, its alpha kept: each row gives the shares of red, green and blue in one
/// part of the result, then what is added to it (1 = full).
struct ColorMatrix {
    std::array<std::array<float, 4>, 3> rows = {{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}}};

    bool operator==(const ColorMatrix&) const = default;
    /// This matrix first, `next` after it.
    ColorMatrix then(const ColorMatrix& next) const;

    /// colour × amount + original × (1 − amount)
    static ColorMatrix tint(Rgb color, double amount);
    /// -1 is grey, 0 changes nothing, above 0 is more colourful.
    static ColorMatrix saturation(double change);
    /// Turns the hues by `change` half turns, brightness kept.
    static ColorMatrix hue(double change);
    /// Adds `change` to every part.
    static ColorMatrix brightness(double change);
};

}  // namespace platform
