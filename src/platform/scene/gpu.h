#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "platform/core/geometry.h"
#include "platform/scene/bitmap.h"
#include "platform/scene/color.h"

// The only part of the scene graph that speaks to the GPU. Without a context everything here does nothing.

namespace platform {

/// The pixels behind textures and regions. They know their size without a GPU, too.
struct GpuTexture {
    GpuTexture(int w, int h);
    ~GpuTexture();
    GpuTexture(const GpuTexture&) = delete;
    GpuTexture& operator=(const GpuTexture&) = delete;

    /// Makes room for the pixels, and fills them with `fill` if there is one.
    void create();
    /// `bitmap` with its corner at (x, y), as far as it fits.
    void upload(const Bitmap& bitmap, int x, int y);
    void free();

    int width;
    int height;
    unsigned name = 0;
    bool usable = false;         // created, and neither freed nor lost; without a GPU, too
    mutable bool smooth = true;  // as it was drawn last
    std::optional<std::uint32_t> fill;
};

struct GpuVertex {
    float x, y;
    float u, v;
    std::uint32_t color;  // alpha multiplied in
};

/// Numbers of the GPU for the shares of the new and of the old colour.
struct GpuBlend {
    std::uint16_t source = 1;
    std::uint16_t destination = 771;
    bool operator==(const GpuBlend&) const = default;
};

enum class GpuProgram : std::uint8_t { plain, untinted, recolor, masked, blur, glow, manyTextures };

/// How a texture's colours get to the surface. The numbers are places in the frame's lists.
struct GpuStyle {
    GpuProgram program = GpuProgram::plain;
    GpuBlend blend;
    std::uint16_t recolor = 0;
    std::uint16_t clip = 0;
    std::uint16_t extra = 0;
    bool operator==(const GpuStyle&) const = default;
};

/// What neighbouring quads must share to be drawn in one call. It is compared for each of them, so it is
/// small.
struct GpuMaterial {
    const GpuTexture* texture = nullptr;  // null: plain colours
    bool smooth = true;
    std::uint16_t style = 0;  // in `GpuFrame::styles`
    bool operator==(const GpuMaterial&) const = default;
};

/// What only a few styles need.
struct GpuExtra {
    float stepX = 0, stepY = 0, sigma = 1;  // blur: one texel's way along the axis, in the texture
    float strength = 1;                     // glow
    const GpuTexture* mask = nullptr;       // masked
    Rect maskRegion{0, 0, 1, 1};
    bool inverted = false;
    bool operator==(const GpuExtra&) const = default;
};

struct GpuBatch {
    /// Any graphics card offers as many to a shader.
    static constexpr std::size_t mostTextures = 8;

    GpuBatch(const GpuMaterial& its, std::size_t first) : material(its), firstQuad(first) {
        textures[0] = its.texture;
    }
    /// The number of the texture in this batch, if quads of that material can join it. `most`: how many
    /// textures its style can draw from.
    std::optional<std::uint32_t> slotFor(const GpuMaterial& other, std::size_t most);

    GpuMaterial material;  // of the first quad
    std::size_t firstQuad;
    std::size_t quads = 0;
    bool tinted = false;  // not all of them are white
    std::array<const GpuTexture*, mostTextures> textures{};
    std::size_t textureCount = 1;
};

/// Draws `region` of the surface's pixels into a texture, or to the surface.
struct GpuPass {
    std::shared_ptr<GpuTexture> target;
    Rect region;
    std::vector<GpuBatch> batches;
};

struct GpuFrame {
    std::vector<GpuPass> passes;
    int windowLeft = 0;  // of the viewport, from the lower left corner
    int windowBottom = 0;
    // Index 0 of each changes nothing.
    std::vector<GpuStyle> styles{GpuStyle{}};
    std::vector<ColorMatrix> recolors{ColorMatrix{}};
    std::vector<Rect> clips{Rect{}};
    std::vector<GpuExtra> extras{GpuExtra{}};
    /// Textures that their owners have replaced while the frame was put together.
    std::vector<std::shared_ptr<GpuTexture>> replaced;
};

namespace gpu {

/// Whether textures get pixels and frames are drawn.
bool active();
/// Takes the current context into use.
void start();
/// Forgets everything that belonged to it. `freeAll` while it still exists.
void contextLost();
void freeAll();

/// How many textures one call may draw from. On a graphics card, `mostTextures`. A software driver would read
/// all of them for each pixel: there it stays at one.
inline std::size_t texturesInACall = 1;

/// `slots`: for each corner the number of its texture in the batch; only read where there can be several.
void draw(const GpuFrame& frame, const GpuVertex* vertices, const std::uint32_t* slots, std::size_t quads);
void read(const GpuTexture& texture, Bitmap& canvas);
/// Logs what the GPU complains about.
void logErrors();
std::int64_t memoryUsed();

}  // namespace gpu

}  // namespace platform
