#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace tarvex {

// What a pre-rasterised graphics file says, as plain data: it is read on a worker thread. The file is a list
// of items, then the encoded picture of every image, in the order in which the items name them.
struct HbrContent {
    struct Image {
        int width = 0, height = 0;
        int x = 0, y = 0;                    // top-left corner relative to the item's origin
        std::size_t offset = 0, length = 0;  // the encoded picture in `bytes`
        std::size_t twin = 0;                // the first image that looks the same, or itself
    };

    enum class Kind { sprite, sequence, nineSlice };

    struct Item {
        Kind kind = Kind::sprite;
        std::string name;
        std::size_t firstImage = 0;
        std::size_t imageCount = 1;
        // Nine-slice items only. Their images are, in this order: the corners top left, top right, bottom
        // right and bottom left, the edges top, right, bottom and left, and the fill.
        int leftWidth = 0, topHeight = 0, rightWidth = 0, bottomHeight = 0;
        int scaleXOffset = 0, scaleYOffset = 0;
        int gridX = 0, gridY = 0, gridWidth = 0, gridHeight = 0;
    };

    std::vector<uint8_t> bytes;
    std::vector<Item> items;
    std::vector<Image> images;

    std::span<const uint8_t> encoded(const Image& image) const {
        return std::span(bytes).subspan(image.offset, image.length);
    }

    // Making a file: each item, followed by its images with their encoded pictures.
    void addItem(Item item);
    void addImage(Image image, std::span<const uint8_t> encoded);
    /// The content, to be deflated.
    std::vector<uint8_t> write() const;

    // Takes the inflated content. Nothing when it is cut off or holds impossible numbers.
    static std::optional<HbrContent> read(std::vector<uint8_t> inflated);
};

}  // namespace tarvex
