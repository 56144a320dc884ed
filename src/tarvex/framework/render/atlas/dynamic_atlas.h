#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "platform/scene/texture.h"
#include "tarvex/framework/common/raster/rasters.h"
#include "tarvex/framework/render/atlas/rectangle_packer.h"
#include "tarvex/framework/render/views/texture_config.h"

namespace tarvex {

/// One picture that waits for its place on a sheet.
struct Reg {
    std::string name;
    Picture image;
    std::optional<platform::Rect> bounds;
};

/// Texture handles by texture name. A union may hold several of one name: all show the same region.
using TextureConfigs = std::multimap<std::string, platform::Ref<TextureConfig>, std::less<>>;

/// One texture with many pictures. Either it packs and draws them itself, or it takes a sheet that is ready.
class DynamicAtlas final : public platform::Object {
public:
    /// The region that covers the whole texture.
    static constexpr std::string_view ATLAS_TEXTURE = "atlas";

    /// A later picture of a name replaces the earlier one.
    void addBitmap(Reg reg);
    /// Finds a place for every picture that fits and draws them. Answers whether there was one.
    bool rebuildAtlas();
    /// Takes a texture that holds the pictures already. Several may share a place.
    void setReadyAtlas(platform::Ref<platform::Texture> sheet, const Places& places);
    /// Makes the regions and hands them to the handles, which tell their views.
    void relayContentToGPU(const TextureConfigs& configs);

    bool isPlaced(const std::string& name) const { return places_.contains(name); }
    /// Null before the upload.
    platform::Ref<platform::Texture> getTexture(std::string_view name) const;
    platform::Ref<platform::Texture> addTexture(std::string_view key, const platform::Rect& region);
    bool hasTexture(std::string_view name) const { return getTexture(name) != nullptr; }
    const platform::Ref<platform::TextureAtlas>& textureAtlas() const { return atlas_; }

    void dispose() override;

private:
    std::map<std::string, Reg> registrations_;
    Places places_;
    platform::Bitmap sheet_;
    platform::Ref<platform::Texture> texture_;
    platform::Ref<platform::TextureAtlas> atlas_;
};

}  // namespace tarvex
