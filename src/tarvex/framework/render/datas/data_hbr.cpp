/*
 * Unpacks a graphics library on a worker and keeps one raster per item name. onRead() hands the
 * packed bytes to inflate(); onInflated() takes the parsed content, builds the rasters and only
 * then reports the loading as complete. The rasters hold picture numbers instead of pixels, so
 * they have a meaning only together with the content they were made from. Before onInflated() has
 * succeeded, and after dispose(), the lookups find nothing.
 */
#include "tarvex/framework/render/datas/data_hbr.h"

#include "platform/app/background.h"
#include "platform/app/codec.h"

namespace tarvex {

using platform::Bytes;
using platform::make;
using platform::Ref;

namespace {

// Four times the pixels of the largest sheet.
constexpr std::size_t maxInflated = std::size_t{64} << 20;

// Null stands for both failures, bytes that do not inflate within maxInflated and content that
// HbrContent::read() refuses, so onInflated() has a single error to report. The result is shared
// and const, so that a sheet still being decoded can hold on to it without a copy.
std::shared_ptr<const HbrContent> inflate(const Bytes& packed) {
    std::optional<Bytes> bytes = platform::inflateRaw(packed, maxInflated);
    if (!bytes) return nullptr;
    std::optional<HbrContent> content = HbrContent::read(std::move(*bytes));
    return content ? std::make_shared<const HbrContent>(std::move(*content)) : nullptr;
}

// bytesQueueID carries the index in content.images, not a byte offset. The parts of a nine-slice
// have no position in the file, so their bounds start at 0, 0.
Ref<SpriteRaster> toSprite(const HbrContent& content, std::size_t number) {
    const HbrContent::Image& image = content.images[number];
    Picture picture;
    picture.bytesQueueID = static_cast<int>(number);
    return SpriteRaster::get(
        picture, platform::Rect{double(image.x), double(image.y), double(image.width), double(image.height)});
}

Ref<IRaster> toRaster(const HbrContent& content, const HbrContent::Item& item) {
    switch (item.kind) {
        case HbrContent::Kind::sprite: {
            const Ref<SpriteRaster> sprite = toSprite(content, item.firstImage);
            // An item whose name forItem() knows becomes a glyph raster with the same picture and
            // bounds; the others stay plain sprites.
            const Ref<BitmapGlyphRaster> glyph = BitmapGlyphRaster::forItem(item.name);
            if (!glyph) return sprite;
            glyph->image = sprite->image;
            glyph->bounds = sprite->bounds;
            return glyph;
        }
        case HbrContent::Kind::sequence: {
            const auto sequence = make<SequenceRaster>();
            for (std::size_t i = 0; i < item.imageCount; ++i)
                sequence->addFrame(toSprite(content, item.firstImage + i));
            return sequence;
        }
        case HbrContent::Kind::nineSlice: {
            const auto slices = make<NineSliceRaster>();
            for (std::size_t i = 0; i < sliceCount; ++i)
                slices->parts[i] = toSprite(content, item.firstImage + i);
            slices->leftWidth = item.leftWidth;
            slices->topHeight = item.topHeight;
            slices->rightWidth = item.rightWidth;
            slices->bottomHeight = item.bottomHeight;
            slices->scaleXOffset = item.scaleXOffset;
            slices->scaleYOffset = item.scaleYOffset;
            slices->scale9Grid = {double(item.gridX), double(item.gridY), double(item.gridWidth),
                                  double(item.gridHeight)};
            return slices;
        }
    }
    return {};
}

}  // namespace

void DataHBR::onRead(Bytes& bytes) {
    if (addition().value().asText() == BACKGROUND_LOADING_MODE) {
        // Keeps this object alive until dispose() has run, as completeLoading() may lead its
        // holders to let go of it.
        const Ref<DataHBR> self = this;
        completeLoading();
        dispose();
        return;
    }
    platform::Background::run([packed = std::move(bytes)] { return inflate(packed); },
                              {this, &DataHBR::onInflated});
}

void DataHBR::onInflated(std::shared_ptr<const HbrContent>& content) {
    if (!content) {
        ioError("it is damaged");
        return;
    }
    content_ = std::move(content);
    // Of several items with the same name, the last in the file stays.
    for (const HbrContent::Item& item : content_->items) items_[item.name] = toRaster(*content_, item);
    completeLoading();
}

std::vector<std::string> DataHBR::fillNames() const {
    std::vector<std::string> names;
    if (!content_) return names;
    for (auto item = content_->items.rbegin(); item != content_->items.rend(); ++item)
        names.push_back(item->name);
    return names;
}

Ref<IRaster> DataHBR::getRaster(const std::string& name) const {
    const auto found = items_.find(name);
    return found == items_.end() ? Ref<IRaster>() : found->second;
}

void DataHBR::dispose() {
    content_.reset();
    items_.clear();
    BaseData::dispose();
}

}  // namespace tarvex
