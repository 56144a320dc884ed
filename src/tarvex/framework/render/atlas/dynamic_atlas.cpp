/*
 * Gathers pictures by name, packs and draws them on one bitmap, and turns that bitmap into a
 * texture with a region for each placed picture. Pictures are registered first; then either
 * rebuildAtlas computes the places and the sheet, or setReadyAtlas brings both from outside.
 * relayContentToGPU comes last: it uploads, builds the regions and hands them to the handles. The
 * picture's name links registration, place, region and handle.
 */
#include "tarvex/framework/render/atlas/dynamic_atlas.h"

#include <algorithm>

#include "tarvex/framework/render/atlas/sheet.h"
#include "tarvex/utils/log.h"

namespace tarvex {
namespace {

using platform::Rect;
using platform::Ref;
using platform::Texture;

// Rounds up to whole mebibytes, so a single byte in use already shows as 1 Mb.
std::string usedMemory() {
    constexpr int64_t mebibyte = 1 << 20;
    return std::to_string((Texture::gpuMemoryUsed() + mebibyte - 1) / mebibyte) + " Mb";
}

Rect toRect(const IntegerRectangle& area) {
    return {double(area.x), double(area.y), double(area.width), double(area.height)};
}

}  // namespace

void DynamicAtlas::addBitmap(Reg reg) {
    // The name is copied out first, because reg itself is moved into the map as the value.
    std::string name = reg.name;
    registrations_.insert_or_assign(std::move(name), std::move(reg));
}

bool DynamicAtlas::rebuildAtlas() {
    RectanglePacker packer(maxSheetEdge, maxSheetEdge);
    for (const auto& [name, reg] : registrations_) {
        const auto& bitmap = reg.image.bitmap;
        const double width = reg.bounds ? reg.bounds->width : bitmap ? bitmap->width : 0;
        const double height = reg.bounds ? reg.bounds->height : bitmap ? bitmap->height : 0;
        const auto edge = [](double size) {
            // The size is cut to whole pixels and held in a range that the cast can take, then
            // gets a margin on both sides: 30.7 becomes 30 + 4 = 34, and a picture without any
            // size becomes 1 + 4 = 5.
            return static_cast<int>(std::clamp(size, 1.0, 1e6)) + 2 * sheetMargin;
        };
        packer.insertRectangle(edge(width), edge(height), name);
    }
    packer.optimalPack(minSheetEdge, minSheetEdge);
    // With nothing placed, the former places and sheet stay as they were.
    if (packer.rectangleCount() == 0) return false;
    places_ = packer.places();

    // A lone rectangle needs no bin of doubled edges: a 100 × 50 picture gets a sheet of 104 × 54,
    // not 128 × 64.
    const bool single = packer.rectangleCount() == 1;
    sheet_ = platform::Bitmap(single ? packer.getRectangle(0).width : packer.width(),
                              single ? packer.getRectangle(0).height : packer.height());
    for (const auto& [name, place] : places_) {
        const Picture& image = registrations_.at(name).image;
        if (image.bitmap) drawOnSheet(sheet_, place, *image.bitmap, image.sourceX, image.sourceY);
    }
    return true;
}

void DynamicAtlas::setReadyAtlas(Ref<Texture> sheet, const Places& places) {
    texture_ = std::move(sheet);
    places_ = places;
    // relayContentToGPU looks up registrations with at(), which throws on an unknown name.
    // Pictures must therefore be registered before this call, or their places are dropped.
    std::erase_if(places_, [this](const auto& place) { return !registrations_.contains(place.first); });
}

void DynamicAtlas::relayContentToGPU(const TextureConfigs& configs) {
    // The bitmap is moved out, so a later call without a new sheet uses the same texture again.
    if (!sheet_.empty()) texture_ = Texture::fromBitmap(std::exchange(sheet_, {}));
    if (!texture_) texture_ = Texture::empty(1, 1);
    const Ref<platform::TextureAtlas> former =
        std::exchange(atlas_, platform::make<platform::TextureAtlas>(texture_));
    if (former) former->dispose();

    // The views are told after every region exists.
    for (const auto& [name, place] : places_) atlas_->addRegion(name, toRect(innerPart(place)));
    for (const auto& [name, place] : places_) {
        const auto [first, last] = configs.equal_range(name);
        // The copy keeps the handles alive and the loop valid even if build leads to a change in
        // configs.
        const std::vector<TextureConfigs::value_type> handles(first, last);
        for (const auto& handle : handles) {
            handle.second->build(atlas_->getTexture(name), atlas_, registrations_.at(name).bounds);
        }
    }
    atlas_->addRegion(ATLAS_TEXTURE, {0, 0, texture_->width(), texture_->height()});

    std::string line = "Created atlas texture. Size " + platform::numberText(texture_->width()) + "x" +
                       platform::numberText(texture_->height()) + ".";
    line.resize(std::max<std::size_t>(line.size(), 50), ' ');
    log::infoch("gpu", line, "Total used GPU memory ", usedMemory());
}

Ref<Texture> DynamicAtlas::getTexture(std::string_view name) const {
    return atlas_ ? atlas_->getTexture(name) : nullptr;
}

Ref<Texture> DynamicAtlas::addTexture(std::string_view key, const Rect& region) {
    return atlas_ ? atlas_->addRegion(key, region) : nullptr;
}

void DynamicAtlas::dispose() {
    // The atlas is taken out first, so a second dispose skips this block.
    if (const Ref<platform::TextureAtlas> atlas = std::exchange(atlas_, {})) {
        atlas->dispose();
        log::infoch("gpu", "Removed atlas texture. GPU memory total ", usedMemory());
    }
    texture_.reset();
    registrations_.clear();
    places_.clear();
    Object::dispose();
}

}  // namespace tarvex
