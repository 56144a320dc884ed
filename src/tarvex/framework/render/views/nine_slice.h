#pragma once

#include "tarvex/framework/render/views/definitions.h"
#include "tarvex/framework/render/views/image.h"

namespace tarvex {

/// A panel of any size: its corners keep theirs, its edges stretch one way, its middle both. Scaling it about
/// the registration point lays the parts out anew instead of scaling them; it does not turn with a matrix.
class NineSlice2D : public ViewOf<platform::Container> {
public:
    NineSlice2D();
    void setShape(const NineSliceDefinition::Shape& shape);

    double scaleX() const override { return scale_.x; }
    double scaleY() const override { return scale_.y; }
    void setScaleX(double scale) override { resize({scale, scale_.y}); }
    void setScaleY(double scale) override { resize({scale_.x, scale}); }
    double width() const override { return fullSize().x * scale_.x; }
    double height() const override { return fullSize().y * scale_.y; }
    void setWidth(double width) override;
    void setHeight(double height) override;
    void setTransformationMatrix(const platform::Matrix& matrix) override;

    void layOut();
    /// Where a part lies in the panel's own coordinates: `row` is "top", "middle" or "bottom", `column`
    /// "left", "middle" or "right".
    platform::Rect getPartBounds(std::string_view row, std::string_view column) const;

private:
    platform::Point fullSize() const;
    void resize(platform::Point scale) {
        scale_ = scale;
        layOut();
    }
    void place(SliceType slice, platform::Point position, double width, double height);

    NineSliceDefinition::Shape shape_;
    std::array<platform::Ref<Image2D>, sliceCount> parts_;
    platform::Point scale_{1, 1};
};

}  // namespace tarvex
