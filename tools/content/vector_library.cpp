/*
 * Builds library items out of SVG files. readVectorLibrary groups the files by item name, and each
 * SvgItem keeps its drawings already rendered, so that draw only has to copy pixels.
 */
#include "content/vector_library.h"

#include <algorithm>
#include <map>

#include "content/drawing.h"
#include "tarvex/framework/common/raster/vector_item.h"

namespace content {

namespace {

class SvgItem final : public tarvex::VectorItem {
public:
    explicit SvgItem(std::string name) : name_(std::move(name)) {}

    void addFrame(int number, const Drawing& drawing) {
        frames_[number] = drawing.render(1, true);
        // The first drawing that brings a grid sets it for all frames of the item.
        if (!grid_) grid_ = drawing.grid();
    }

    const std::string& name() const override { return name_; }
    int totalFrames() const override { return static_cast<int>(frames_.size()); }
    platform::Rect bounds(int frame) const override {
        const Picture& picture = at(frame);
        return {double(picture.x), double(picture.y), double(picture.width), double(picture.height)};
    }
    std::optional<platform::Rect> scale9Grid() const override {
        if (!grid_) return std::nullopt;
        return platform::Rect{grid_->x, grid_->y, grid_->width, grid_->height};
    }
    void draw(platform::Bitmap& canvas, platform::Point offset, int frame) const override {
        const Picture& picture = at(frame);
        const int left = picture.x + static_cast<int>(offset.x), top = picture.y + static_cast<int>(offset.y);
        // Both loops begin at the first pixel that lies on the canvas: with left at -3, x starts
        // at 3 and lands in column 0.
        for (int y = std::max(0, -top); y < picture.height && y + top < canvas.height; ++y)
            for (int x = std::max(0, -left); x < picture.width && x + left < canvas.width; ++x) {
                const uint32_t p = picture.pixels[static_cast<std::size_t>(y * picture.width + x)];
                // The lowest byte and the third change places: 0xAABBCCDD becomes 0xAADDCCBB. The
                // pixel replaces what was there, without blending.
                canvas.row(y + top)[x + left] = (p & 0xff00ff00) | (p & 255) << 16 | (p >> 16 & 255);
            }
    }

private:
    // Counts places, not file numbers: with 1.svg, 2.svg and 5.svg, frame 3 is 5.svg. The frame
    // must lie between 1 and totalFrames().
    const Picture& at(int frame) const { return std::next(frames_.begin(), frame - 1)->second; }

    std::string name_;
    std::map<int, Picture> frames_;
    std::optional<Rect> grid_;
};

}  // namespace

tarvex::DataLibrary::Exemplars readVectorLibrary(const std::vector<platform::ZipItem>& items) {
    std::vector<platform::Ref<SvgItem>> drawn;
    for (const auto& file : items) {
        const fs::path path(file.name);
        if (path.extension() != ".svg") continue;
        const std::string stem = path.stem().string();
        // Digits make a frame only inside a folder; "7.svg" at the top is an item called "7".
        const bool frame = path.has_parent_path() &&
                           std::all_of(stem.begin(), stem.end(), [](char c) { return c >= '0' && c <= '9'; });
        // "a/b/2.svg" is frame 2 of "a$b", and "a/b.svg" is frame 1 of the same item.
        const std::string name =
            replaceAll(frame ? path.parent_path().string() : (path.parent_path() / stem).string(), "/", "$");
        auto known =
            std::find_if(drawn.begin(), drawn.end(), [&](const auto& item) { return item->name() == name; });
        // The insertion may move the vector's contents, so known takes the iterator that it
        // returns.
        if (known == drawn.end()) known = drawn.insert(drawn.end(), platform::make<SvgItem>(name));
        (*known)->addFrame(frame ? std::stoi(stem) : 1,
                           Drawing(std::string(platform::textOf(file.bytes)), file.name));
    }
    return {drawn.begin(), drawn.end()};
}

}  // namespace content
