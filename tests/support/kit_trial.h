/*
 * Takes one file's content from reading through packing to drawing and then drops the finished
 * sheet, so that only the success of the reading comes back.
 */
#pragma once

#include "platform/app/codec.h"
#include "tarvex/framework/render/atlas/sheet.h"
#include "tarvex/framework/render/datas/hbr_content.h"

/// Reads the inflated content of a pre-rasterised file and draws its sheet. Answers whether it could be read.
inline bool tryKit(std::vector<uint8_t> inflated) {
    using namespace tarvex;
    const auto content = HbrContent::read(std::move(inflated));
    if (!content) return false;
    RectanglePacker packer(maxSheetEdge, maxSheetEdge);
    for (std::size_t i = 0; i < content->images.size(); ++i) {
        const auto& image = content->images[i];
        // The margin is counted on both sides. The key is the image's index, since the packer's
        // own order need not be that of the content.
        packer.insertRectangle(image.width + 2 * sheetMargin, image.height + 2 * sheetMargin,
                               std::to_string(i));
    }
    packer.optimalPack(minSheetEdge, minSheetEdge);
    platform::Bitmap sheet(packer.packedWidth(), packer.packedHeight());
    for (int i = 0; i < packer.rectangleCount(); ++i) {
        const auto& image = content->images[std::stoul(packer.getRectangleKey(i))];
        const auto picture = platform::decodeImage(content->encoded(image), maxSheetEdge);
        // A picture that cannot be decoded leaves its place undrawn, and the answer is still true.
        if (picture) drawOnSheet(sheet, packer.getRectangle(i), picture.bitmap);
    }
    return true;
}
