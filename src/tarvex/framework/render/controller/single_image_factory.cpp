/*
 * Takes one picture from its link to a finished blueprint: load, rasterise, convert to a texture,
 * and for a named group also upload. Each step starts the next through a callback, and finish
 * drops the intermediate data and answers. build leaves out what is done already, answering at
 * once for a usable texture and skipping the load when the request brings its content.
 */
#include "tarvex/framework/render/controller/single_image_factory.h"

#include "tarvex/framework/common/raster/bitmaps_proxy.h"
#include "tarvex/framework/common/raster/rasterization_proxy.h"
#include "tarvex/framework/data/loading/content_proxy.h"
#include "tarvex/framework/data/loading/types/data_types.h"
#include "tarvex/framework/render/conversion/textures_building_proxy.h"
#include "tarvex/framework/render/render_notifications.h"
#include "tarvex/framework/render/textures_proxy.h"
#include "tarvex/framework/render/views/definitions.h"
#include "tarvex/framework/sample.h"

namespace tarvex {

using platform::Facade;
using platform::make;

namespace {

TexturesProxy& textures() { return *Facade::instance().model.get<TexturesProxy>(); }

}  // namespace

void SingleImageFactory::build(const FactoryVO& request) {
    link_ = request.urn;
    contentGroup_ = request.contentGroup;
    progress_ = request.progress;
    progress_->setFinishWithChildren(false);
    if (textures().isUsable(link_, contentGroup_)) {
        answer(textures().getDefinition(link_, contentGroup_));
    } else if (request.content) {
        rasterize(request.content);
    } else {
        Sample::requestContent(link_, {this, &SingleImageFactory::onContent}, progress_->concat());
    }
}

void SingleImageFactory::rasterize(const platform::Body& content) {
    // The loaded file may go before its turn comes; the pixels stay.
    const auto* const picture = content.object<DataIMAGE>();
    // Only a DataIMAGE is wrapped anew around its pixels; other content, such as a particle effect
    // or a failed load, is passed on unchanged.
    const platform::Body pixels = picture ? platform::Body(make<DataIMAGE>(picture->image)) : content;
    const auto progress = progress_->concat(Progress::get({this, &SingleImageFactory::onRaster}));
    Facade::instance().send(RenderNotifications::CREATE_RASTER,
                            make<CreateRasterVO>(pixels, progress, link_, rasterGroup()));
}

void SingleImageFactory::onRaster(const Result& result) {
    const platform::Ref<IRaster> raster = result.data().object<IRaster>();
    if (!raster) {
        // Without a raster there is nothing to convert, but the request must still end, so it is
        // answered with whatever blueprint is registered under the link.
        finish();
        return;
    }
    Facade::instance().send(RenderNotifications::RASTER_TO_TEXTURE,
                            make<RasterToTextureVO>(raster, contentGroup_, link_,
                                                    Progress::get({this, &SingleImageFactory::onTexture})));
}

void SingleImageFactory::onTexture() {
    // With no group named the texture stands by itself, and there is no group to fill or to wait
    // for.
    if (contentGroup_.empty()) {
        finish();
        return;
    }
    ContentGroup& group = textures().retrieveGroup(contentGroup_);
    // The group is marked as filled before the upload, and the answer waits until it is active,
    // since the upload alone does not promise that.
    group.fillComplete();
    group.uploadTextures();
    group.waitForActive(Progress::get({this, &SingleImageFactory::finish}));
}

// The pixels live on the GPU now.
void SingleImageFactory::finish() {
    // A failed raster leads here as well, so the loaded file and rasters kept under the link are
    // released in that case too.
    Facade::instance().model.get<ContentProxy>()->removeContent(link_);
    Facade::instance().model.get<BitmapsProxy>()->clearGroup(link_);
    answer(textures().getDefinition(link_, contentGroup_));
}

}  // namespace tarvex
