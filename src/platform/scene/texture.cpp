/*
 * Makes textures and cuts regions out of them. A `Texture` is a rectangle on a shared
 * `GpuTexture`; regions point to the same one and differ only in their area, so freeing the whole
 * picture takes the pixels from all of them. Uploading and freeing are reported to `Changes`,
 * which makes the renderer draw again.
 */
#include "platform/scene/texture.h"

#include <algorithm>
#include <cmath>

#include "platform/scene/gpu.h"
#include "platform/scene/painter.h"

namespace platform {

namespace {

constexpr int maxSide = 4096;

// A side of 0 or less becomes 1 and one of 5000 becomes 4096. The area is taken from the size the
// GPU texture really has, not from the one asked for.
Ref<Texture> made(int width, int height, std::optional<std::uint32_t> fill = {}) {
    const auto gpu =
        std::make_shared<GpuTexture>(std::clamp(width, 1, maxSide), std::clamp(height, 1, maxSide));
    gpu->fill = fill;
    gpu->create();
    return make<Texture>(gpu, Rect{0, 0, double(gpu->width), double(gpu->height)}, false);
}

}  // namespace

Texture::Texture(std::shared_ptr<GpuTexture> gpu, const Rect& area, bool isRegion)
    : gpu_(std::move(gpu)), area_(area), isRegion_(isRegion) {
    const double w = gpu_->width, h = gpu_->height;
    // A region at x 256 and 128 wide in a picture of 1024 runs from 0.25 to 0.375.
    left_ = static_cast<float>(area.x / w);
    top_ = static_cast<float>(area.y / h);
    right_ = static_cast<float>(area.right() / w);
    bottom_ = static_cast<float>(area.bottom() / h);
}

Ref<Texture> Texture::empty(int width, int height) { return made(width, height); }

Ref<Texture> Texture::fromBitmap(const Bitmap& bitmap) {
    return fromBitmap(bitmap, bitmap.width, bitmap.height);
}

Ref<Texture> Texture::fromBitmap(const Bitmap& bitmap, int width, int height) {
    Ref<Texture> texture = made(width, height);
    texture->upload(bitmap);
    return texture;
}

Ref<Texture> Texture::fromColor(int width, int height, Rgb color, double alpha) {
    // Colour parts are multiplied by alpha beforehand: 0xFF8000 at alpha 0.5 gives 128, 64, 0 with
    // an opacity of 128.
    const auto part = [&](int shift) {
        return static_cast<int>(std::lround((color >> shift & 255U) * std::clamp(alpha, 0.0, 1.0)));
    };
    const int opaque = static_cast<int>(std::lround(255 * std::clamp(alpha, 0.0, 1.0)));
    return made(width, height, Bitmap::pixel(part(16), part(8), part(0), opaque));
}

Ref<Texture> Texture::region(const Ref<Texture>& parent, const Rect& area) {
    // `area` counts from the corner of the parent, which may be a region itself: x 20 in a region
    // at x 100 is x 120 in the whole picture.
    Rect inWhole = area;
    inWhole.x += parent->area_.x;
    inWhole.y += parent->area_.y;
    return make<Texture>(parent->gpu_, inWhole, true);
}

void Texture::upload(const Bitmap& bitmap, int x, int y) {
    gpu_->upload(bitmap, x, y);
    Changes::picturesChanged();
}

bool Texture::usable() const { return gpu_->usable; }

void Texture::dispose() {
    // A region leaves the pixels alone, as the whole picture and other regions may still show
    // them.
    if (!isRegion_ && gpu_->usable) {
        gpu_->fill.reset();
        gpu_->free();
        Changes::picturesChanged();
    }
    Object::dispose();
}

std::int64_t Texture::gpuMemoryUsed() { return gpu::memoryUsed(); }

TextureAtlas::TextureAtlas(Ref<Texture> texture) : texture_(std::move(texture)) {}

Ref<Texture> TextureAtlas::addRegion(std::string_view name, const Rect& area) {
    return regions_[std::string(name)] = Texture::region(texture_, area);
}

Ref<Texture> TextureAtlas::getTexture(std::string_view name) const {
    const auto found = regions_.find(name);
    return found == regions_.end() ? nullptr : found->second;
}

std::vector<std::string> TextureAtlas::names() const {
    std::vector<std::string> names;
    for (const auto& [name, texture] : regions_) names.push_back(name);
    return names;
}

void TextureAtlas::dispose() {
    // Regions handed out earlier may live on elsewhere, but they share the pixels that go with the
    // texture. If that texture is itself a region, its pixels stay.
    regions_.clear();
    if (texture_) texture_->dispose();
    Object::dispose();
}

}  // namespace platform
