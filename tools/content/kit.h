#pragma once
#include <memory>

#include "content/drawing.h"
#include "content/motion.h"

// Kits: lists of pictures that share one sheet of the graphics card.
namespace content {

constexpr int largestPicture = 2044;

/// One line of a kit file, with its braces resolved.
struct KitEntry {
    struct Source {
        std::string file, group;
        bool alone = false;  // drawn round its own 0,0

        bool operator==(const Source&) const = default;
    };
    enum class Kind { picture, sequence, nineSlice, rig };

    std::string name;  // with "/"
    Line line;
    Kind kind = Kind::picture;
    std::vector<Source> sources;
    double scale = 1, originX = 0, originY = 0;
    std::array<double, 4> cuts{};  // left, top, right, bottom
    bool threeSlice = false;
    bool asleep = false;  // its colours are drained
    double contour = 1;   // of the widths of contours
    int jpeg = 0;         // quality, 0 = PNG
    std::vector<std::string> without, parts;
    std::vector<std::pair<std::string, std::string>> recolors;
    /// Of a single picture: what is laid over it, from back to front; and where such a layer lies.
    std::vector<KitEntry> layers;
    double x = 0, y = 0, turn = 0;
};

struct Kit {
    std::string link;  // "kits/inGame"
    std::vector<KitEntry> entries;
    std::vector<fs::path> files;  // everything that it is made of
};

/// What layouts and checks know about an item.
struct Item {
    std::string kit, name;
    KitEntry::Kind kind = KitEntry::Kind::picture;
    int frames = 1;
    int x = 0, y = 0, width = 0, height = 0;  // ink of the first frame
    Rect canvas;                              // the drawing's viewBox, scaled
    std::array<int, 4> edges{};               // of nine-slices
    Drawing::Rig rig;
    std::vector<std::pair<int, int>> sizes;  // of its images on the sheet; equal ones share a place
};

/// An item ready to be written.
struct Raster {
    struct Image {
        int width, height, x, y;
        std::string bytes;
    };
    Item item;
    std::vector<Image> images;
};

Kit readKit(const fs::path& file, const fs::path& root);
/// A rig gives one raster for each piece, and one without images that describes it.
std::vector<Raster> rasterize(const KitEntry& entry, const fs::path& root, const NamedMotions& motions);
std::string writeKit(const std::vector<Raster>& rasters);

/// Single pictures outside kits ("bitmaps.txt", textures of particles): whole canvases, encoded.
Kit readBitmaps(const std::vector<Line>& lines, const fs::path& root);
std::string drawBitmap(const KitEntry& entry, const fs::path& root);

/// The share of the 2048 x 2048 sheet that these items fill together; more than 1 when they do not fit.
double sheetFill(const std::vector<const Item*>& items);

std::string encodePng(const uint32_t* pixels, int width, int height, int stride);

/// The items of a built kit, kept beside it as text.
std::string writeIndex(const std::vector<Raster>& rasters);
std::vector<Item> readIndex(const std::string& text, const std::string& kit);

}  // namespace content
