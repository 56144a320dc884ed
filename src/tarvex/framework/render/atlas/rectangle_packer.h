#pragma once

#include <map>
#include <string>
#include <vector>

namespace tarvex {

struct IntegerRectangle {
    int x = 0, y = 0, width = 0, height = 0;
    std::string key;  // empty on free areas

    int right() const { return x + width; }
    int bottom() const { return y + height; }
};

/// Where each picture lies, by its name.
using Places = std::map<std::string, IntegerRectangle>;

// Finds a place for every picture of a texture atlas, and the smallest atlas that holds them all. The places
// depend on nothing but the sizes and the order of insertion.
class RectanglePacker {
public:
    RectanglePacker(int width, int height, int padding = 0);

    void reset(int width, int height, int padding = 0);
    void insertRectangle(int width, int height, std::string key);

    // Places all inserted sizes, widest first, and returns how many rectangles are placed now.
    int packRectangles(bool sort = true);

    // Tries 64 × 64, 128 × 64, 128 × 128 … up to the packer's own size and keeps the first size that holds
    // everything, or the last one with as many rectangles as fitted.
    void optimalPack(int startWidth = 64, int startHeight = 64);

    const IntegerRectangle& getRectangle(int index) const {
        return placed_.at(static_cast<std::size_t>(index));
    }
    Places places() const;
    const std::string& getRectangleKey(int index) const { return getRectangle(index).key; }
    int rectangleCount() const { return static_cast<int>(placed_.size()); }
    int insertedCount() const { return static_cast<int>(pending_.size()); }
    bool allPlaced() const { return rectangleCount() == insertedCount(); }
    int packedWidth() const { return packedWidth_; }
    int packedHeight() const { return packedHeight_; }
    int width() const { return width_; }
    int height() const { return height_; }
    int padding() const { return padding_; }

private:
    struct SortableSize {
        int width, height;
        std::string key;
    };

    void clearBin(int width, int height);
    int findFreeArea(int width, int height) const;
    void splitFreeAreas(const IntegerRectangle& placed);

    const int outsideX_, outsideY_;
    int width_ = 0, height_ = 0, padding_ = 0;
    int packedWidth_ = 0, packedHeight_ = 0;
    std::vector<SortableSize> pending_;
    std::vector<IntegerRectangle> placed_;
    std::vector<IntegerRectangle> free_;
    std::vector<IntegerRectangle> parts_;
};

}  // namespace tarvex
