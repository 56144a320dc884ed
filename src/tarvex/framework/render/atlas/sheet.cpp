/*
 * Copies a picture into its packed place on a sheet and repeats its outermost pixels in the margin
 * around it.
 */
#include "tarvex/framework/render/atlas/sheet.h"

#include <algorithm>

namespace tarvex {

// A place of 34 × 34 at (10, 20) gives 30 × 30 at (12, 22).
IntegerRectangle innerPart(const IntegerRectangle& place) {
    return {place.x + sheetMargin,
            place.y + sheetMargin,
            place.width - 2 * sheetMargin,
            place.height - 2 * sheetMargin,
            {}};
}

void drawOnSheet(platform::Bitmap& sheet, const IntegerRectangle& place, const platform::Bitmap& picture,
                 int sourceX, int sourceY) {
    const IntegerRectangle inner = innerPart(place);
    // A place no larger than its margins has no edge pixels to repeat.
    if (inner.width <= 0 || inner.height <= 0) return;
    sheet.copyPixels(picture, sourceX, sourceY, inner.width, inner.height, inner.x, inner.y);
    for (int y = inner.y; y < inner.bottom(); ++y) {
        uint32_t* row = sheet.row(y);
        std::fill_n(row + place.x, sheetMargin, row[inner.x]);
        std::fill_n(row + inner.right(), sheetMargin, row[inner.right() - 1]);
    }
    // Must follow the loop above: whole rows are copied, side margins included, and that is how
    // the corners get the picture's corner pixels.
    for (int margin = 0; margin < sheetMargin; ++margin) {
        std::copy_n(sheet.row(inner.y) + place.x, place.width, sheet.row(place.y + margin) + place.x);
        std::copy_n(sheet.row(inner.bottom() - 1) + place.x, place.width,
                    sheet.row(inner.bottom() + margin) + place.x);
    }
}

}  // namespace tarvex
