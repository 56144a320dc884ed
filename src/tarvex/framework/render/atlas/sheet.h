#pragma once

#include "platform/scene/bitmap.h"
#include "tarvex/framework/render/atlas/rectangle_packer.h"

namespace tarvex {

/// Each picture of a sheet stands in a frame of its own edge pixels, so that drawing never picks up a
/// neighbour.
constexpr int sheetMargin = 2;
constexpr int maxSheetEdge = 2048;
constexpr int minSheetEdge = 64;

/// The part of a packed rectangle that shows the picture.
IntegerRectangle innerPart(const IntegerRectangle& place);

/// Draws the part of `picture` that begins at (sourceX, sourceY) into its place, with the frame around it.
/// Places never overlap, so several threads may fill one sheet.
void drawOnSheet(platform::Bitmap& sheet, const IntegerRectangle& place, const platform::Bitmap& picture,
                 int sourceX = 0, int sourceY = 0);

}  // namespace tarvex
