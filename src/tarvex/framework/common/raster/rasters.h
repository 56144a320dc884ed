#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/app/xml.h"
#include "platform/core/geometry.h"
#include "platform/scene/bitmap.h"
#include "tarvex/framework/common/conversion/conversion_proxy.h"

namespace tarvex {

/// The pixels of one picture: a whole bitmap, or the part of a larger one that begins at (sourceX, sourceY).
struct Picture {
    std::shared_ptr<const platform::Bitmap> bitmap;
    int sourceX = 0, sourceY = 0;
    /// The picture's number in its pre-rasterised file, where its pixels still wait. −1 elsewhere.
    int bytesQueueID = -1;

    bool empty() const { return !bitmap && bytesQueueID < 0; }
};

/// A graphic as pixels, ready to become textures.
using IRaster = BaseConversionResult;

/// A plain bitmap.
class Raster final : public IRaster {
public:
    Picture image;
};

class ShapeRaster final : public IRaster {
public:
    Picture image;
};

/// A still picture and its place relative to the item's registration point.
class SpriteRaster final : public IRaster {
public:
    static platform::Ref<SpriteRaster> get(Picture image, std::optional<platform::Rect> bounds = {});

    Picture image;
    std::optional<platform::Rect> bounds;
};

class SequenceRaster final : public IRaster {
public:
    /// Frames count from 1.
    const platform::Ref<SpriteRaster>& getFrame(int index) const {
        return frames_.at(static_cast<std::size_t>(index) - 1);
    }
    int totalFrames() const { return static_cast<int>(frames_.size()); }
    void addFrame(platform::Ref<SpriteRaster> frame) { frames_.push_back(std::move(frame)); }
    /// `index` counts from 0. Frames that nobody gives stay empty pictures.
    void addFrameAt(std::size_t index, platform::Ref<SpriteRaster> frame);

private:
    std::vector<platform::Ref<SpriteRaster>> frames_;
};

/// The nine parts of a stretching item, in the order of the pre-rasterised file.
enum class SliceType { topLeft, topRight, botRight, botLeft, top, right, bottom, left, fill };
constexpr int sliceCount = 9;
/// "topLeft", "topRight" …
std::string_view sliceName(SliceType slice);

/// An item that stretches by a grid of nine cells.
class NineSliceRaster final : public IRaster {
public:
    platform::Ref<SpriteRaster> parts[sliceCount];
    double leftWidth = 0, topHeight = 0, rightWidth = 0, bottomHeight = 0;
    /// The item's top-left corner relative to its registration point.
    double scaleXOffset = 0, scaleYOffset = 0;
    /// The middle cell, relative to the item's top-left corner.
    platform::Rect scale9Grid;
};

class ParticleRaster final : public IRaster {
public:
    Picture image;
    std::shared_ptr<const platform::XmlElement> xml;
};

/// One letter of a bitmap font.
class BitmapGlyphRaster final : public IRaster {
public:
    /// Glyphs are items named "fonts$Minnie_30$id_65". Nothing for any other name.
    static platform::Ref<BitmapGlyphRaster> forItem(std::string_view itemName);

    std::string fontName;
    int id = 0;
    Picture image;
    std::optional<platform::Rect> bounds;
};

/// A packed bitmap cut into items by its frame map.
class AtlasRaster final : public IRaster {
public:
    Picture atlas;

    void addRaster(std::string name, platform::Ref<IRaster> raster) {
        rasters_[std::move(name)] = std::move(raster);
    }
    /// Asking for a name that is not there is an error.
    const platform::Ref<IRaster>& getRaster(const std::string& name) const;
    std::vector<std::string> getKeysList() const;

private:
    std::map<std::string, platform::Ref<IRaster>> rasters_;
};

}  // namespace tarvex
