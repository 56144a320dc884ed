/*
 * Builds a stretching panel out of separate images, which layOut moves and scales one by one. A
 * scale, width, height or transformation matrix given to the panel ends up in scale_, and each
 * change of it lays the parts out again. NineSliceDefinition collects the shape and getNew copies
 * it into a panel, so later changes to the blueprint's edges or grid do not reach panels already
 * made.
 */
#include "tarvex/framework/render/views/nine_slice.h"

#include "tarvex/utils/pool.h"

namespace tarvex {

using platform::make;
using platform::Matrix;
using platform::Point;
using platform::Rect;
using platform::Ref;

namespace {

constexpr std::string_view rows[] = {"top", "middle", "bottom"};
constexpr std::string_view columns[] = {"left", "middle", "right"};
constexpr SliceType cells[3][3] = {{SliceType::topLeft, SliceType::top, SliceType::topRight},
                                   {SliceType::left, SliceType::fill, SliceType::right},
                                   {SliceType::botLeft, SliceType::bottom, SliceType::botRight}};

// The enum values index both parts_ and shape_.parts, so they have to run from 0 to sliceCount -
// 1.
std::size_t indexOf(SliceType slice) { return static_cast<std::size_t>(slice); }

/// A part whose picture comes late takes its place then.
class Part final : public Image2D {
    void onTextureBuilt() override {
        Image2D::onTextureBuilt();
        if (auto* panel = dynamic_cast<NineSlice2D*>(parent())) panel->layOut();
    }
};

}  // namespace

NineSlice2D::NineSlice2D() {
    for (Ref<Image2D>& part : parts_) {
        part = make<Part>();
        addChild(part);
    }
}

void NineSlice2D::setShape(const NineSliceDefinition::Shape& shape) {
    // Each setTexture already lays the panel out, still by the old shape, so the layOut at the end
    // is the one that counts.
    for (std::size_t i = 0; i < sliceCount; ++i) parts_[i]->setTexture(shape.parts[i]);
    shape_ = shape;
    layOut();
}

Point NineSlice2D::fullSize() const {
    return {shape_.grid.width + shape_.left + shape_.right, shape_.grid.height + shape_.top + shape_.bottom};
}

void NineSlice2D::setWidth(double width) {
    // A shape without width has nothing to divide by and keeps its scale.
    if (fullSize().x > 0) setScaleX(width / fullSize().x);
}

void NineSlice2D::setHeight(double height) {
    if (fullSize().y > 0) setScaleY(height / fullSize().y);
}

void NineSlice2D::setTransformationMatrix(const Matrix& matrix) {
    // Only the shift goes to the container; a scale there would stretch the corners too.
    Container::setTransformationMatrix(Matrix::translation(matrix.tx, matrix.ty));
    resize({matrix.a, matrix.d});
}

void NineSlice2D::layOut() {
    const double middleWidth = width() - shape_.left - shape_.right;
    const double middleHeight = height() - shape_.top - shape_.bottom;
    // The offset grows with the scale, the edges do not. With edges of 10, a grid 100 wide at x
    // 10, an offset of -60 and scale 2, the panel is 240 wide and its middle 220; left is -110, so
    // the columns start at -120, -110 and 110.
    const double left = shape_.offset.x * scale_.x + shape_.grid.x;
    const double top = shape_.offset.y * scale_.y + shape_.grid.y;
    const double xs[] = {left - shape_.left, left, left + middleWidth};
    const double ys[] = {top - shape_.top, top, top + middleHeight};
    const double widths[] = {shape_.left, middleWidth, shape_.right};
    const double heights[] = {shape_.top, middleHeight, shape_.bottom};
    for (std::size_t row = 0; row < 3; ++row) {
        for (std::size_t column = 0; column < 3; ++column) {
            place(cells[row][column], {xs[column], ys[row]}, widths[column], heights[row]);
        }
    }
}

void NineSlice2D::place(SliceType slice, Point position, double width, double height) {
    const TextureConfig* config = shape_.parts[indexOf(slice)].get();
    if (!config || !config->texture()) return;
    // The image already shows its picture at 1 / quality, so this scale is the wanted width over
    // the width in units: 40 pixels at quality 2 are 20 units, and filling 220 takes a scale of
    // 11. The image has also moved its picture by the bounds, which the matrix below takes back,
    // scaled alike.
    const double scaleX = width * config->quality() / config->texture()->width();
    const double scaleY = height * config->quality() / config->texture()->height();
    const Rect bounds = config->getBounds().value_or(Rect{});
    parts_[indexOf(slice)]->setTransformationMatrix(
        {scaleX, 0, 0, scaleY, position.x - bounds.x * scaleX, position.y - bounds.y * scaleY});
}

Rect NineSlice2D::getPartBounds(std::string_view row, std::string_view column) const {
    for (std::size_t r = 0; r < 3; ++r) {
        for (std::size_t c = 0; c < 3; ++c) {
            if (rows[r] == row && columns[c] == column) return parts_[indexOf(cells[r][c])]->bounds();
        }
    }
    // Names outside the two tables give an empty rectangle.
    return {};
}

void NineSliceDefinition::setConfig(const Ref<TextureConfig>& config, std::string_view slice) {
    for (std::size_t i = 0; i < sliceCount; ++i) {
        if (sliceName(static_cast<SliceType>(i)) == slice) shape_.parts[i] = config;
    }
}

void NineSliceDefinition::setEdges(double leftWidth, double topHeight, double rightWidth,
                                   double bottomHeight) {
    shape_.left = leftWidth;
    shape_.top = topHeight;
    shape_.right = rightWidth;
    shape_.bottom = bottomHeight;
}

Ref<platform::DisplayObject> NineSliceDefinition::getNew() {
    const auto panel = madeAhead<NineSlice2D>();
    panel->setShape(shape_);
    panel->setDefinition(this);
    return panel;
}

}  // namespace tarvex
