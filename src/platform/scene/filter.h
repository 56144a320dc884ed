#pragma once

#include <vector>

#include "platform/core/object.h"
#include "platform/scene/color.h"

namespace platform {

class DisplayObject;

/// Changes how an object looks, all that is inside it included. Its values may be changed, and tweened, while
/// it is in use. `DisplayObject::setFilter`.
class Filter : public Object {
protected:
    void changed();

private:
    friend class DisplayObject;
    std::vector<DisplayObject*> users_;  // written by the objects that carry it
};

/// Recolours. The operations add up in the order in which they are called.
class ColorMatrixFilter : public Filter {
public:
    ColorMatrixFilter() = default;
    explicit ColorMatrixFilter(const ColorMatrix& matrix) : matrix_(matrix) {}

    const ColorMatrix& matrix() const { return matrix_; }
    void setMatrix(const ColorMatrix& matrix);
    void reset() { setMatrix({}); }
    void concat(const ColorMatrix& matrix) { setMatrix(matrix_.then(matrix)); }

    void tint(Rgb color, double amount = 1) { concat(ColorMatrix::tint(color, amount)); }
    void adjustSaturation(double change) { concat(ColorMatrix::saturation(change)); }
    void adjustHue(double change) { concat(ColorMatrix::hue(change)); }
    void adjustBrightness(double change) { concat(ColorMatrix::brightness(change)); }

private:
    ColorMatrix matrix_;
};

/// Blurs by so many points in each direction.
class BlurFilter : public Filter {
public:
    explicit BlurFilter(double x = 1, double y = 1) : x_(x), y_(y) {}
    double blurX() const { return x_; }
    double blurY() const { return y_; }
    void setBlurX(double x) { setBlur(x, y_); }
    void setBlur(double x, double y);

private:
    double x_;
    double y_;
};

/// A light around the object, or with an offset its shadow.
class GlowFilter : public Filter {
public:
    explicit GlowFilter(Rgb color = 0xFFFF00, double alpha = 1, double blur = 1)
        : color_(color), alpha_(alpha), blur_(blur) {}

    Rgb color() const { return color_; }
    /// The strength; above 1 the light grows fuller.
    double alpha() const { return alpha_; }
    double blur() const { return blur_; }
    double offsetX() const { return offsetX_; }
    double offsetY() const { return offsetY_; }
    void setColor(Rgb color);
    void setAlpha(double alpha);
    void setBlur(double blur);

private:
    Rgb color_;
    double alpha_;
    double blur_;
    double offsetX_ = 0;
    double offsetY_ = 0;
};

}  // namespace platform
