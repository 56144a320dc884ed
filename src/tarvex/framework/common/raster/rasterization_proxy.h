#pragma once

#include <string>

#include "tarvex/framework/common/raster/rasters.h"

namespace tarvex {

/// Body of "CreateRaster": something to turn into pixels, or the link of a file that holds it. The raster is
/// filed under key and group when both are given.
class CreateRasterVO final : public platform::Object {
public:
    explicit CreateRasterVO(platform::Body toDraw, platform::Ref<Progress> handle = {}, std::string name = {},
                            std::string group = {})
        : content(std::move(toDraw)),
          progress(std::move(handle)),
          key(std::move(name)),
          groupName(std::move(group)) {}

    const platform::Body content;
    const platform::Ref<Progress> progress;
    const std::string key;
    const std::string groupName;
};

/// A packed bitmap with its frame map, for `AtlasConverter`. Keys are item names followed by four digits.
class AtlasObject final : public platform::Object {
public:
    AtlasObject(Picture atlas, platform::Value frames) : image(std::move(atlas)), config(std::move(frames)) {}

    const Picture image;
    const platform::Value config;
};

class VectorItem;

/// One frame of an item as pixels, at once.
platform::Ref<SpriteRaster> rasterize(const VectorItem& item, int frame = 1);

/// Draws the items of graphics libraries, a few of them each frame.
class RasterizationProxy final : public ConversionProxy {
public:
    void onRegister() override;
};

class CreateRasterCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
    void checkDispose() override;
    bool survivesReload() const override { return true; }

private:
    void convert(const platform::Body& content);
    void onLoaded(const Result& result) { convert(result.data()); }
    void onRaster(const Result& result);

    platform::Ref<CreateRasterVO> request_;
};

}  // namespace tarvex
