/*
 * Turns rasters into textures and the blueprints that views are built from. A request arrives by
 * the RASTER_TO_TEXTURE notification or by a direct call of startConversion, and a converter for
 * the raster's type adds the bitmaps to TexturesProxy and finds or makes the blueprint. Where a
 * blueprint of the right type exists, the converters for stills, sequences and nine slices keep
 * it, so that pictures can be converted again without replacing it. A failure stays within its own
 * request.
 */
#include "tarvex/framework/render/conversion/textures_building_proxy.h"

#include <utility>

#include "platform/core/errors.h"
#include "tarvex/framework/common/callers.h"
#include "tarvex/framework/render/render_notifications.h"
#include "tarvex/framework/render/views/definitions.h"
#include "tarvex/framework/render/views/texture_config.h"

namespace tarvex {

using platform::make;
using platform::Ref;

namespace {

// Gives null both when nothing is registered and when the blueprint is of another type, so callers
// treat the two cases alike and register a new one.
template <class Definition>
Ref<Definition> present(const RasterToTextureVO& request, const TexturesProxy& textures) {
    return platform::refCast<Definition>(textures.getDefinition(request.objectName, request.groupName));
}

// The blueprint of a still picture. A placeholder that stood in for a missing item gives way.
Ref<ViewDefinition> imageDefinition(const Ref<TextureConfig>& config, const RasterToTextureVO& request,
                                    TexturesProxy& textures) {
    Ref<ImageDefinition> definition = present<ImageDefinition>(request, textures);
    if (!definition) {
        definition = make<ImageDefinition>();
        textures.addDefinition(definition, request.objectName, request.groupName);
    }
    // Done for an existing blueprint as well, so that it points to the config just returned by
    // addBitmap.
    definition->setConfig(config);
    return definition;
}

class ConverterRasterToImage2D final : public TextureConverter<Raster> {
    Ref<ViewDefinition> build(Raster& raster, const RasterToTextureVO& request,
                              TexturesProxy& textures) override {
        return imageDefinition(textures.addBitmap(raster.image, request.objectName, request.groupName),
                               request, textures);
    }
};

class ConverterShapeToImage2D final : public TextureConverter<ShapeRaster> {
    Ref<ViewDefinition> build(ShapeRaster& raster, const RasterToTextureVO& request,
                              TexturesProxy& textures) override {
        return imageDefinition(textures.addBitmap(raster.image, request.objectName, request.groupName),
                               request, textures);
    }
};

// Unlike the two above, a sprite passes its bounds along, so that the config knows where the
// picture lies and not just its pixels.
class ConverterSpriteToImage2D final : public TextureConverter<SpriteRaster> {
    Ref<ViewDefinition> build(SpriteRaster& raster, const RasterToTextureVO& request,
                              TexturesProxy& textures) override {
        const auto config =
            textures.addBitmap(raster.image, request.objectName, request.groupName, raster.bounds);
        return imageDefinition(config, request, textures);
    }
};

class ConverterSequenceToSequence2D final : public TextureConverter<SequenceRaster> {
    Ref<ViewDefinition> build(SequenceRaster& raster, const RasterToTextureVO& request,
                              TexturesProxy& textures) override {
        Ref<SequenceDefinition> definition = present<SequenceDefinition>(request, textures);
        const bool isNew = !definition;
        if (isNew) {
            definition = make<SequenceDefinition>();
            textures.addDefinition(definition, request.objectName, request.groupName);
        }
        // Frames count from 1: a sequence "run" of three frames gives the textures "run/frame_1"
        // to "run/frame_3".
        for (int i = 1; i <= raster.totalFrames(); ++i) {
            const SpriteRaster& frame = *raster.getFrame(i);
            const auto config =
                textures.addBitmap(frame.image, request.objectName + "/frame_" + std::to_string(i),
                                   request.groupName, frame.bounds);
            // The bitmaps are added on each conversion, but the frame list is filled once;
            // otherwise three frames converted twice would play as six.
            if (isNew) definition->addFrame(config);
        }
        return definition;
    }
};

class ConverterScale9GridToNineSlice2D final : public TextureConverter<NineSliceRaster> {
    Ref<ViewDefinition> build(NineSliceRaster& raster, const RasterToTextureVO& request,
                              TexturesProxy& textures) override {
        Ref<NineSliceDefinition> definition = present<NineSliceDefinition>(request, textures);
        const bool isNew = !definition;
        if (isNew) definition = make<NineSliceDefinition>();
        // The order of raster.parts has to match SliceType, since the same index picks both the
        // part and the name added to the object's name.
        for (int i = 0; i < sliceCount; ++i) {
            const std::string_view slice = sliceName(static_cast<SliceType>(i));
            const SpriteRaster& part = *raster.parts[i];
            const auto config = textures.addBitmap(part.image, request.objectName + std::string(slice),
                                                   request.groupName, part.bounds);
            if (isNew) definition->setConfig(config, slice);
        }
        if (isNew) {
            definition->setEdges(raster.leftWidth, raster.topHeight, raster.rightWidth, raster.bottomHeight);
            definition->setScaleOffsets(raster.scaleXOffset, raster.scaleYOffset);
            definition->setScale9Grid(raster.scale9Grid);
            // Registered last, unlike the sequence above, so the blueprint has its slices, edges
            // and grid before it can be looked up. When it exists already, only the bitmaps are
            // added again.
            textures.addDefinition(definition, request.objectName, request.groupName);
        }
        return definition;
    }
};

class ConverterParticleToParticle2D final : public TextureConverter<ParticleRaster> {
    Ref<ViewDefinition> build(ParticleRaster& raster, const RasterToTextureVO& request,
                              TexturesProxy& textures) override {
        // Texture and blueprint go under the raster's own url, not under the request's objectName,
        // so a lookup has to use that url. The blueprint is made anew each time, as it carries the
        // effect's xml along with the config.
        const auto config = textures.addBitmap(raster.image, raster.url(), request.groupName);
        const auto definition = make<ParticleDefinition>(raster.xml, config);
        textures.addDefinition(definition, raster.url(), request.groupName);
        return definition;
    }
};

}  // namespace

void TexturesBuildingProxy::onRegister() {
    control().reg<RasterToTextureCommand>(RenderNotifications::RASTER_TO_TEXTURE);
    // A converter is tied to the raster type in its template argument. A new kind of raster needs
    // a class above and a line here.
    addConverter(make<ConverterRasterToImage2D>());
    addConverter(make<ConverterShapeToImage2D>());
    addConverter(make<ConverterSpriteToImage2D>());
    addConverter(make<ConverterSequenceToSequence2D>());
    addConverter(make<ConverterScale9GridToNineSlice2D>());
    addConverter(make<ConverterParticleToParticle2D>());
    timeLimit_ = 10;
}

void TexturesBuildingProxy::startConversion(const Ref<RasterToTextureVO>& request) {
    // The request in progress is set aside and put back afterwards, so a conversion started from
    // within another does not lose the outer one.
    const Ref<RasterToTextureVO> outer = std::exchange(currentVO_, request);
    const bool made = platform::guarded("Picture " + request->objectName,
                                        [&] { convert(request->pic, request->progress); });
    currentVO_ = outer;  // or the pixels of the last picture would stay
    // When the conversion throws, guarded returns false and the handle is ended here, or the one
    // who waits for it would wait forever. Loops that convert many pictures go on with the next
    // one.
    if (!made) endHandle(request->progress);
}

void RasterToTextureCommand::execute(const platform::Notification& notification) {
    model().get<TexturesBuildingProxy>()->startConversion(&bodyOf<RasterToTextureVO>(
        notification, "RasterToTextureCommand Notification body must be RasterToTextureVO object."));
    // The command does not wait for the handle: whoever needs the outcome follows the progress in
    // the request.
    complete();
}

}  // namespace tarvex
