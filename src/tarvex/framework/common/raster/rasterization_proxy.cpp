/*
 * Turns vector items, pictures, particle effects and texture atlases into rasters, and carries out
 * the command that asks for them. The command takes a request, has text content loaded first,
 * passes the content to the proxy's queue and, when the answer comes, stores the raster and
 * finishes the caller's handle. The order in which the converters are registered decides who gets
 * a vector item that several would accept. Only the sequence converter spreads its work over
 * several steps; the others finish in one.
 */
#include "tarvex/framework/common/raster/rasterization_proxy.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "tarvex/framework/common/callers.h"
#include "tarvex/framework/common/raster/bitmaps_proxy.h"
#include "tarvex/framework/common/raster/vector_item.h"
#include "tarvex/framework/data/loading/types/data_types.h"
#include "tarvex/framework/render/render_notifications.h"
#include "tarvex/framework/sample.h"
#include "tarvex/utils/log.h"

namespace tarvex {

using platform::Bitmap;
using platform::make;
using platform::Rect;
using platform::Ref;
using platform::Value;

namespace {

/// A converter that does its whole work in one step.
template <class Target, class Result>
class OneStepConverter : public BaseConverter {
public:
    bool check(const Object& target) const override {
        const auto* its = dynamic_cast<const Target*>(&target);
        return its && accepts(*its);
    }
    Ref<BaseConversionResult> generateSubObject() const override { return make<Result>(); }
    void convert(BaseConversionResult* job, Object& target) override {
        // The casts need no test: `generateSubObject` made the job, and `check` has matched the
        // target's type.
        draw(static_cast<Result&>(*job), static_cast<Target&>(target));
        // `complete` looks for exactly 1; with less, the queue would draw the item again.
        job->setProgress(1);
        job->completeConvertation();
    }

protected:
    virtual bool accepts(const Target&) const { return true; }
    virtual void draw(Result& result, Target& target) = 0;
};

// The offset brings the item's corner to the corner of the bitmap: for bounds that begin at x =
// −10, `drawSprite` passes 10. An item without width or height gives a picture without a bitmap.
Picture drawn(const VectorItem& item, int width, int height, platform::Point offset, int frame = 1) {
    if (width <= 0 || height <= 0) return {};
    auto canvas = std::make_shared<Bitmap>(width, height);
    item.draw(*canvas, offset, frame);
    return {canvas, 0, 0, -1};
}

void drawSprite(SpriteRaster& result, const VectorItem& item, int frame) {
    const Rect bounds = item.bounds(frame);
    // The bitmap's size loses its fraction while `bounds` keeps it: a width of 10.6 gives 10
    // columns.
    result.image = drawn(item, static_cast<int>(bounds.width), static_cast<int>(bounds.height),
                         {-bounds.x, -bounds.y}, frame);
    result.bounds = bounds;
}

// The nine parts of an item of width × height, in the order of `SliceType`.
std::array<Rect, sliceCount> sliceRects(double left, double top, double right, double bottom, double width,
                                        double height) {
    const double middle = right - left, centre = bottom - top;
    // The corners come first, clockwise from the top left, then the top, right, bottom and left
    // edges, then the middle. For 100 × 60 with lines at 10, 5, 90 and 50, the bottom right corner
    // is {90, 50, 10, 10} and the middle {10, 5, 80, 45}.
    return {{{0, 0, left, top},
             {right, 0, width - right, top},
             {right, bottom, width - right, height - bottom},
             {0, bottom, left, height - bottom},
             {left, 0, middle, top},
             {right, top, width - right, centre},
             {left, bottom, middle, height - bottom},
             {0, top, left, centre},
             {left, top, middle, centre}}};
}

class NineSliceConverter final : public OneStepConverter<VectorItem, NineSliceRaster> {
    bool accepts(const VectorItem& item) const override { return item.scale9Grid().has_value(); }

    void draw(NineSliceRaster& result, VectorItem& item) override {
        const Rect bounds = item.bounds();
        const double x = std::trunc(bounds.x), y = std::trunc(bounds.y);
        const int width = static_cast<int>(bounds.width), height = static_cast<int>(bounds.height);
        const Picture whole = drawn(item, width, height, {-x, -y});

        // A grid that reaches over the edge of the item ends there.
        const Rect grid = *item.scale9Grid();
        // Moves the grid from the item's coordinates into the bitmap's, in whole pixels. With x =
        // −10, width 100 and a grid from 80 with width 40, `left` is 90, and `right` comes to 130
        // but is held at 100, which leaves the right parts empty. With `left` as its lower limit,
        // `right` cannot give the middle a negative width.
        const double left = std::clamp<double>(std::trunc(grid.x - x), 0, width);
        const double top = std::clamp<double>(std::trunc(grid.y - y), 0, height);
        const double right = std::clamp<double>(left + std::trunc(grid.width), left, width);
        const double bottom = std::clamp<double>(top + std::trunc(grid.height), top, height);
        const auto rects = sliceRects(left, top, right, bottom, width, height);
        for (std::size_t i = 0; i < sliceCount; ++i) {
            const int w = static_cast<int>(rects[i].width), h = static_cast<int>(rects[i].height);
            Picture part;
            // An empty part still gets its place in `parts`, without a bitmap, because the index
            // tells which slice it is.
            if (whole.bitmap && w > 0 && h > 0) {
                auto pixels = std::make_shared<Bitmap>(w, h);
                pixels->copyPixels(*whole.bitmap, static_cast<int>(rects[i].x), static_cast<int>(rects[i].y),
                                   w, h, 0, 0);
                part.bitmap = pixels;
            }
            result.parts[i] = SpriteRaster::get(part, Rect{0, 0, double(w), double(h)});
        }
        result.leftWidth = left;
        result.topHeight = top;
        result.rightWidth = width - right;
        result.bottomHeight = height - bottom;
        result.scaleXOffset = x;
        result.scaleYOffset = y;
        result.scale9Grid = {left, top, right - left, bottom - top};
    }
};

class BitmapDataConverter final : public OneStepConverter<DataIMAGE, Raster> {
    void draw(Raster& result, DataIMAGE& picture) override { result.image.bitmap = picture.image; }
};

class ShapeConverter final : public OneStepConverter<VectorItem, ShapeRaster> {
    bool accepts(const VectorItem& item) const override { return item.isShape(); }
    void draw(ShapeRaster& result, VectorItem& item) override {
        const Rect bounds = item.bounds();
        result.image = drawn(item, static_cast<int>(bounds.width), static_cast<int>(bounds.height), {});
    }
};

class SpriteConverter final : public OneStepConverter<VectorItem, SpriteRaster> {
    // Together with the test for more than one frame in `SequenceConverter`, this leaves no vector
    // item without a converter.
    bool accepts(const VectorItem& item) const override { return item.totalFrames() <= 1; }
    void draw(SpriteRaster& result, VectorItem& item) override { drawSprite(result, item, 1); }
};

/// One frame a step.
class SequenceConverter final : public BaseConverter {
    bool check(const Object& target) const override {
        const auto* item = dynamic_cast<const VectorItem*>(&target);
        return item && item->totalFrames() > 1;
    }
    Ref<BaseConversionResult> generateSubObject() const override { return make<SequenceRaster>(); }
    void convert(BaseConversionResult* job, Object& target) override {
        auto& sequence = static_cast<SequenceRaster&>(*job);
        const auto& item = static_cast<const VectorItem&>(target);
        // The frames made so far tell which is next, so the converter keeps no state between jobs.
        // Frames count from 1; of 8 frames, the first step brings the progress to 0.125 and the
        // last to exactly 1.
        sequence.addFrame(rasterize(item, sequence.totalFrames() + 1));
        job->setProgress(double(sequence.totalFrames()) / item.totalFrames());
    }
};

class ParticleConverter final : public OneStepConverter<DataParticle, ParticleRaster> {
    void draw(ParticleRaster& result, DataParticle& effect) override {
        result.image.bitmap = effect.texture;
        result.xml = std::make_shared<const platform::XmlElement>(effect.config);
    }
};

class AtlasConverter final : public OneStepConverter<AtlasObject, AtlasRaster> {
    void draw(AtlasRaster& result, AtlasObject& atlas) override {
        result.atlas = atlas.image;
        std::map<std::string, Ref<SequenceRaster>> sequences;
        for (const auto& [key, entry] : atlas.config.fields()) {
            // A key ends in four characters for the frame number: "walk0012" gives the name "walk"
            // and the number 12. Shorter keys have no room for one and are passed over.
            if (key.size() < 4) continue;
            const std::string name = key.substr(0, key.size() - 4);
            const int number = std::atoi(key.c_str() + name.size());
            const Value& frame = entry["frame"];
            const Value& anchor = entry["anchor"];
            // The anchor becomes the origin of the bounds: anchor (12, 30) in a frame of 24 × 60
            // gives {−12, −30, 24, 60}.
            const Rect rect{-anchor.number("x"), -anchor.number("y"), frame.number("w"), frame.number("h")};
            const Picture picture = part(atlas, frame.integer("x"), frame.integer("y"));
            // An entry belongs to a sequence if the table has its name with "0001". The whole
            // table is asked, so the order of the entries does not matter, and a lone "walk0001"
            // makes a sequence too.
            if (atlas.config.has(name + "0001")) {
                Ref<SequenceRaster>& sequence = sequences[name];
                if (!sequence) sequence = make<SequenceRaster>();
                // The frame is placed by its own number and not by its turn in the table. The
                // clamp keeps a negative number, as from the ending "-012", from turning into a
                // huge index.
                sequence->addFrameAt(static_cast<std::size_t>(std::clamp(number, 0, 9999)),
                                     SpriteRaster::get(picture, rect));
            } else if (entry["scalingGrid"].isObject()) {
                result.addRaster(name, nineSlice(atlas, entry, rect));
            } else if (const auto glyph = BitmapGlyphRaster::forItem(name)) {
                glyph->image = picture;
                glyph->bounds = rect;
                result.addRaster(name, glyph);
            } else {
                result.addRaster(name, SpriteRaster::get(picture, rect));
            }
        }
        // Sequences are added only now, when the loop has gathered their frames.
        for (const auto& [name, sequence] : sequences) result.addRaster(name, sequence);
    }

    // No pixels are cut out, unlike in `NineSliceConverter`: the picture refers to the atlas
    // bitmap and the corner where the part begins.
    static Picture part(const AtlasObject& atlas, int x, int y) { return {atlas.image.bitmap, x, y, -1}; }

    static Ref<NineSliceRaster> nineSlice(const AtlasObject& atlas, const Value& entry, const Rect& rect) {
        const Value& grid = entry["scalingGrid"];
        // The grid lines count from the anchor, and `rect.x` is the anchor negated. With an anchor
        // at 20 and l = −10, `left` is −10 + 20 = 10 pixels from the frame's edge.
        const double left = grid.number("l") - rect.x, top = grid.number("t") - rect.y;
        const double right = grid.number("r") - rect.x, bottom = grid.number("b") - rect.y;
        const auto slices = make<NineSliceRaster>();
        const auto rects = sliceRects(left, top, right, bottom, rect.width, rect.height);
        for (std::size_t i = 0; i < sliceCount; ++i) {
            // The slice's place within the frame is added to the frame's place in the atlas: with
            // the frame at 200 and `right` at 70, the right slices begin at 270.
            const Picture picture = part(atlas, entry["frame"].integer("x") + static_cast<int>(rects[i].x),
                                         entry["frame"].integer("y") + static_cast<int>(rects[i].y));
            slices->parts[i] = SpriteRaster::get(picture, Rect{0, 0, rects[i].width, rects[i].height});
        }
        slices->leftWidth = left;
        slices->topHeight = top;
        slices->rightWidth = rect.width - right;
        slices->bottomHeight = rect.height - bottom;
        slices->scaleXOffset = rect.x;
        slices->scaleYOffset = rect.y;
        slices->scale9Grid = {left, top, std::trunc(right - left), std::trunc(bottom - top)};
        return slices;
    }
};

}  // namespace

// Draws at once, without queue or time limit; `SequenceConverter` makes each of its frames with
// it.
Ref<SpriteRaster> rasterize(const VectorItem& item, int frame) {
    const auto sprite = make<SpriteRaster>();
    drawSprite(*sprite, item, frame);
    return sprite;
}

void RasterizationProxy::onRegister() {
    control().reg<CreateRasterCommand>(RenderNotifications::CREATE_RASTER);
    // The first one that accepts an item draws it.
    addConverter(make<NineSliceConverter>());
    addConverter(make<BitmapDataConverter>());
    // This has to stand before the sprite converter, whose test for at most one frame a shape can
    // pass as well. Items with a scale9 grid are gone by now, whatever their number of frames.
    addConverter(make<ShapeConverter>());
    addConverter(make<SpriteConverter>());
    addConverter(make<SequenceConverter>());
    addConverter(make<ParticleConverter>());
    addConverter(make<AtlasConverter>());
    // Takes the place of the default of 5 milliseconds.
    timeLimit_ = 21;
}

void CreateRasterCommand::execute(const platform::Notification& notification) {
    request_ =
        &bodyOf<CreateRasterVO>(notification, "CACHE_AS_BITMAP notification must be CacheAsBitmapVO object.");
    // The group exists from the request on, so `getGroup` finds it while the raster is still being
    // made.
    if (!request_->groupName.empty()) model().get<BitmapsProxy>()->registerGroup(request_->groupName);
    if (request_->content.value().isText()) {
        Sample::requestContent(request_->content.value().asText(), {this, &CreateRasterCommand::onLoaded});
    } else {
        convert(request_->content);
    }
}

void CreateRasterCommand::convert(const platform::Body& content) {
    // The queue gets a handle of the command's own and not the caller's, so that the raster is
    // stored before the caller hears of it.
    model().get<RasterizationProxy>()->convert(content,
                                               Progress::get({this, &CreateRasterCommand::onRaster}));
}

void CreateRasterCommand::onRaster(const Result& result) {
    auto& store = *model().get<BitmapsProxy>();
    // When no converter accepts the content, the answer is a text; nothing is stored then, and the
    // text goes on to the caller's handle.
    if (const Ref<IRaster> raster = result.data().object<IRaster>()) {
        const std::string& key = request_->key;
        raster->setURL(key);
        // Without a group name or a key the raster is not stored here, but the caller still
        // receives it.
        if (!request_->groupName.empty() && !key.empty())
            store.registerGroup(request_->groupName).putRaster(key, raster);
        // An atlas also gets a group named after its key, so `getBitmap(key, key)` finds it even
        // if the request names no group.
        if (platform::refCast<AtlasRaster>(raster)) store.registerGroup(key).putRaster(key, raster);
    }
    endHandle(request_->progress, result.data());
    complete();
}

// Only writes a warning about the waiting request and does not end it.
void CreateRasterCommand::checkDispose() {
    const std::string group = request_->groupName.empty() ? "." : ", группа \"" + request_->groupName + "\"";
    log::warning("Задержка конвертации графического элемента \"", request_->key,
                 "\" в растровый формат. Тип конвертора \"",
                 model().get<RasterizationProxy>()->exactClass().name, "\"", group);
}

}  // namespace tarvex
