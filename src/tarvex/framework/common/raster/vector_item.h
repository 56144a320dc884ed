#pragma once

#include <optional>
#include <string>

#include "platform/core/geometry.h"
#include "platform/core/object.h"
#include "platform/scene/bitmap.h"

namespace tarvex {

/// An item of a graphics library that can draw itself. The game reads pictures that are drawn already; the
/// content tools and the tests bring what draws.
class VectorItem : public platform::Object {
public:
    virtual const std::string& name() const = 0;
    /// 1 for a still picture. Frames count from 1.
    virtual int totalFrames() const { return 1; }
    /// In the item's own coordinates, whose origin is its registration point.
    virtual platform::Rect bounds(int frame = 1) const = 0;
    /// The cell that stretches, in the item's own coordinates.
    virtual std::optional<platform::Rect> scale9Grid() const { return std::nullopt; }
    /// A bare outline without a registration point of its own, drawn from (0, 0) on.
    virtual bool isShape() const { return false; }
    /// Draws into a transparent bitmap, moved by `offset`.
    virtual void draw(platform::Bitmap& canvas, platform::Point offset, int frame = 1) const = 0;
};

}  // namespace tarvex
