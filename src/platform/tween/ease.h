#pragma once

#include <string_view>

namespace platform {

/// How a motion spends its time: 0…1 in, 0…1 out (and beyond, for those that swing).
using Ease = double (*)(double);

namespace ease {

double linear(double t);
double quadIn(double t);
double quadOut(double t);
double quadInOut(double t);
double cubicIn(double t);
double cubicOut(double t);
double cubicInOut(double t);
double backIn(double t);
double backOut(double t);
double bounceOut(double t);
double elasticOut(double t);

/// What a motion gets that asks for nothing else.
inline constexpr Ease standard = &quadOut;

/// "Cubic.easeInOut", as the scripts of the screens write it. An unknown name gives the standard one.
Ease named(std::string_view name);

}  // namespace ease
}  // namespace platform
