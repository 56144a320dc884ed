/*
 * Makes and looks up pixel results: stills, frame sequences, glyphs read out of item names, and
 * the named parts of a cut-up bitmap.
 */
#include "tarvex/framework/common/raster/rasters.h"

#include <charconv>

#include "platform/core/errors.h"

namespace tarvex {

using platform::make;
using platform::Ref;

Ref<SpriteRaster> SpriteRaster::get(Picture image, std::optional<platform::Rect> bounds) {
    auto raster = make<SpriteRaster>();
    raster->image = std::move(image);
    raster->bounds = bounds;
    return raster;
}

// Frames may arrive in any order, since the list grows to reach the index: index 3 on an empty
// list makes four fillers, and the last is replaced at once.
void SequenceRaster::addFrameAt(std::size_t index, Ref<SpriteRaster> frame) {
    while (frames_.size() <= index) frames_.push_back(make<SpriteRaster>());
    frames_[index] = std::move(frame);
}

std::string_view sliceName(SliceType slice) {
    // Must stay in the order of SliceType, whose value is the index.
    static constexpr std::string_view names[sliceCount] = {
        "topLeft", "topRight", "botRight", "botLeft", "top", "right", "bottom", "left", "fill"};
    return names[static_cast<std::size_t>(slice)];
}

Ref<BitmapGlyphRaster> BitmapGlyphRaster::forItem(std::string_view itemName) {
    if (!itemName.starts_with("fonts$")) return {};
    // In "fonts$Minnie_30$id_65" the font runs from 6 to 15, and the code begins at 19, past
    // "$id_".
    const std::size_t nameStart = 6, nameEnd = itemName.find("$id_", nameStart);
    if (nameEnd == itemName.npos) return {};
    auto glyph = make<BitmapGlyphRaster>();
    glyph->fontName = itemName.substr(nameStart, nameEnd - nameStart);
    const std::string_view code = itemName.substr(nameEnd + 4);
    // Reading stops at the first non-digit, so "65x" still gives 65. An empty code or one too
    // large for int gives no glyph.
    if (std::from_chars(code.data(), code.data() + code.size(), glyph->id).ec != std::errc()) return {};
    return glyph;
}

const Ref<IRaster>& AtlasRaster::getRaster(const std::string& name) const {
    const auto found = rasters_.find(name);
    if (found == rasters_.end()) {
        throw platform::ThrowError("В растровом атласе не зарегистрирован объект с названием \"" + name +
                                   "\"");
    }
    return found->second;
}

std::vector<std::string> AtlasRaster::getKeysList() const {
    std::vector<std::string> names;
    for (const auto& [name, raster] : rasters_) names.push_back(name);
    return names;
}

}  // namespace tarvex
