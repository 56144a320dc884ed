/*
 * Allocates pictures, copies clipped rectangles between them and multiplies alpha into colours,
 * working on whole 32-bit pixels.
 */
#include "platform/scene/bitmap.h"

#include <algorithm>

namespace platform {

Bitmap::Bitmap(int w, int h) {
    if (w <= 0 || h <= 0) return;
    width = w;
    height = h;
    pixels.resize(static_cast<std::size_t>(w) * static_cast<std::size_t>(h));
}

// Clips in offsets within the rectangle, against both pictures at once. With widths of 10, sourceX
// -2, x 3 and w 5, left is 2 and right is min(5, 12, 7) = 5, so columns 2 to 4 are copied.
void Bitmap::copyPixels(const Bitmap& source, int sourceX, int sourceY, int w, int h, int x, int y) {
    // 64 bits: the corners may come from a file.
    const std::int64_t left = std::max<std::int64_t>({0, -std::int64_t{sourceX}, -std::int64_t{x}});
    const std::int64_t top = std::max<std::int64_t>({0, -std::int64_t{sourceY}, -std::int64_t{y}});
    const std::int64_t right =
        std::min<std::int64_t>({w, std::int64_t{source.width} - sourceX, std::int64_t{width} - x});
    const std::int64_t bottom =
        std::min<std::int64_t>({h, std::int64_t{source.height} - sourceY, std::int64_t{height} - y});
    // A reversed range would break std::copy; an empty height just skips the loop.
    if (left >= right) return;
    for (std::int64_t line = top; line < bottom; ++line) {
        const std::uint32_t* from = source.row(static_cast<int>(sourceY + line)) + sourceX;
        std::copy(from + left, from + right, row(static_cast<int>(y + line)) + x + left);
    }
}

// Must run once per picture, as a second pass darkens again. Red 200 at alpha 128 becomes 100.
void Bitmap::multiplyAlpha() {
    for (std::uint32_t& pixel : pixels) {
        const std::uint32_t alpha = pixel >> 24;
        // Two channels at a time; (v + 128 + (v + 128 >> 8)) >> 8 divides by 255 and rounds.
        std::uint32_t redBlue = (pixel & 0xFF00FFU) * alpha + 0x800080U;
        std::uint32_t green = (pixel >> 8 & 0xFFU) * alpha + 0x80U;
        redBlue = (redBlue + (redBlue >> 8 & 0xFF00FFU)) >> 8 & 0xFF00FFU;
        // Green stays in bits 8 to 15, its place in the pixel, so it needs no final shift.
        green = (green + (green >> 8)) & 0xFF00U;
        pixel = alpha << 24 | redBlue | green;
    }
}

}  // namespace platform
