#pragma once

#include <cstdint>
#include <vector>

namespace platform {

/// A picture in main memory: rows of pixels of four bytes (red, green, blue, alpha), the alpha already
/// multiplied into the colours. A plain value, so worker threads may fill it.
struct Bitmap {
    int width = 0;
    int height = 0;
    std::vector<std::uint32_t> pixels;

    Bitmap() = default;
    /// All pixels transparent. A side of 0 or less makes an empty picture.
    Bitmap(int w, int h);

    bool empty() const { return pixels.empty(); }
    std::uint32_t* row(int y) {
        return pixels.data() + static_cast<std::size_t>(y) * static_cast<std::size_t>(width);
    }
    const std::uint32_t* row(int y) const { return const_cast<Bitmap*>(this)->row(y); }
    /// 0 outside the picture.
    std::uint32_t at(int x, int y) const {
        return x >= 0 && y >= 0 && x < width && y < height ? row(y)[x] : 0;
    }

    /// Replaces the pixels of `w` × `h` at (x, y) by those of `source` at (sourceX, sourceY), alpha included;
    /// what lies outside either picture is left out.
    void copyPixels(const Bitmap& source, int sourceX, int sourceY, int w, int h, int x, int y);

    /// For decoders that deliver colours beside the alpha.
    void multiplyAlpha();

    static constexpr std::uint32_t pixel(int red, int green, int blue, int alpha = 255) {
        return static_cast<std::uint32_t>(red) | static_cast<std::uint32_t>(green) << 8 |
               static_cast<std::uint32_t>(blue) << 16 | static_cast<std::uint32_t>(alpha) << 24;
    }
};

}  // namespace platform
