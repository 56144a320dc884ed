#pragma once

#include <string>

#include "tarvex/framework/common/raster/rasters.h"
#include "tarvex/framework/render/textures_proxy.h"

namespace tarvex {

/// Body of "RasterToTexture": the raster becomes the textures and the blueprint of `objectName` in the group
/// (without one: a texture of its own). `progress` ends with the blueprint.
class RasterToTextureVO final : public platform::Object {
public:
    RasterToTextureVO(platform::Ref<IRaster> raster, std::string group, std::string name,
                      platform::Ref<Progress> handle = {})
        : pic(std::move(raster)),
          groupName(std::move(group)),
          objectName(std::move(name)),
          progress(std::move(handle)) {}

    const platform::Ref<IRaster> pic;
    const std::string groupName;
    const std::string objectName;
    const platform::Ref<Progress> progress;
};

/// Turns rasters into textures and blueprints, each at once. The textures get their pixels when the group is
/// uploaded.
class TexturesBuildingProxy final : public ConversionProxy {
public:
    void onRegister() override;
    /// Answers in any case: without a blueprint where the raster is faulty.
    void startConversion(const platform::Ref<RasterToTextureVO>& request);

    // For the converters, while they convert.
    const platform::Ref<RasterToTextureVO>& currentVO() const { return currentVO_; }
    TexturesProxy& texturesProxy() const { return *model().get<TexturesProxy>(); }

private:
    platform::Ref<RasterToTextureVO> currentVO_;
};

/// A converter of one kind of raster. `build` registers the textures and answers the blueprint.
template <class RasterType>
class TextureConverter : public BaseConverter {
public:
    bool check(const platform::Object& target) const override {
        return dynamic_cast<const RasterType*>(&target);
    }
    void convert(BaseConversionResult*, platform::Object& target) override {
        auto& builder = static_cast<TexturesBuildingProxy&>(proxy());
        const platform::Ref<RasterToTextureVO> request = builder.currentVO();
        const auto definition = build(static_cast<RasterType&>(target), *request, builder.texturesProxy());
        if (request->progress) request->progress->finishProcess(definition);
    }

protected:
    virtual platform::Ref<ViewDefinition> build(RasterType& raster, const RasterToTextureVO& request,
                                                TexturesProxy& textures) = 0;
};

class RasterToTextureCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
};

}  // namespace tarvex
