#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/core/geometry.h"
#include "platform/core/object.h"
#include "platform/scene/bitmap.h"
#include "platform/scene/color.h"

namespace platform {

struct GpuTexture;

/// A picture on the GPU, or a region of one. Without a GPU context it only knows its size. What shows a
/// disposed texture, or one that the GPU has lost, draws nothing.
class Texture : public Object {
public:
    /// Transparent, of any size up to 4096 × 4096; a size that is no size gives 1 × 1.
    static Ref<Texture> empty(int width, int height);
    static Ref<Texture> fromBitmap(const Bitmap& bitmap);
    /// The top-left part of the picture.
    static Ref<Texture> fromBitmap(const Bitmap& bitmap, int width, int height);
    /// Comes back by itself after a lost context.
    static Ref<Texture> fromColor(int width, int height, Rgb color, double alpha = 1);
    /// Shares the pixels of `parent`; it ends with them.
    static Ref<Texture> region(const Ref<Texture>& parent, const Rect& area);

    /// Takes over `bitmap`, with its corner at (x, y), as far as it fits.
    void upload(const Bitmap& bitmap, int x = 0, int y = 0);

    double width() const { return area_.width; }
    double height() const { return area_.height; }
    /// Where it lies in the whole picture, in pixels.
    const Rect& area() const { return area_; }
    bool isRegion() const { return isRegion_; }
    /// Whether there are pixels to draw.
    bool usable() const;

    /// Frees the pixels at once; a region only lets go of them.
    void dispose() override;

    /// Bytes of all textures.
    static std::int64_t gpuMemoryUsed();

    Texture(std::shared_ptr<GpuTexture> gpu, const Rect& area, bool isRegion);

private:
    friend class Mesh;
    friend class Painter;
    std::shared_ptr<GpuTexture> gpu_;
    Rect area_;
    // Corners as parts of the whole picture.
    float left_ = 0, top_ = 0, right_ = 1, bottom_ = 1;
    bool isRegion_;
};

/// One texture and its named regions.
class TextureAtlas : public Object {
public:
    explicit TextureAtlas(Ref<Texture> texture);

    /// A region added under a taken name replaces the former one.
    Ref<Texture> addRegion(std::string_view name, const Rect& area);
    /// Null when there is none of that name.
    Ref<Texture> getTexture(std::string_view name) const;
    const std::map<std::string, Ref<Texture>, std::less<>>& regions() const { return regions_; }
    std::vector<std::string> names() const;
    const Ref<Texture>& texture() const { return texture_; }

    /// Frees the texture.
    void dispose() override;

private:
    Ref<Texture> texture_;
    std::map<std::string, Ref<Texture>, std::less<>> regions_;
};

}  // namespace platform
