/*
 * Each setter stores its value before changed() runs markPlaced() on the objects carrying the
 * filter.
 */
#include "platform/scene/filter.h"

#include "platform/scene/display_object.h"

namespace platform {

void Filter::changed() {
    // The pointers own nothing, so an object must leave users_ before it is destroyed.
    for (DisplayObject* user : users_) user->markPlaced();
}

void ColorMatrixFilter::setMatrix(const ColorMatrix& matrix) {
    matrix_ = matrix;
    changed();
}

void BlurFilter::setBlur(double x, double y) {
    x_ = x;
    y_ = y;
    changed();
}

void GlowFilter::setColor(Rgb color) {
    color_ = color;
    changed();
}

void GlowFilter::setAlpha(double alpha) {
    alpha_ = alpha;
    changed();
}

void GlowFilter::setBlur(double blur) {
    blur_ = blur;
    changed();
}

}  // namespace platform
