/*
 * Checks that a matrix and its inverse cancel out, and how a turned rectangle is bounded.
 */
#include "platform/core/geometry.h"

#include <doctest/doctest.h>

using namespace platform;

TEST_CASE("a matrix followed by its inverse gives the point back") {
    const Matrix m = Matrix::scale(2, 3).then(Matrix::rotation(0.7)).then(Matrix::translation(5, -4));
    const Point p = m.inverse()(m({12, 34}));
    CHECK(p.x == doctest::Approx(12));
    CHECK(p.y == doctest::Approx(34));
}

TEST_CASE("a quarter turn swaps the sides of the bounds") {
    // A quarter turn takes the corner (0, 4) to (-4, 0) and (10, 0) to (0, 10).
    const Rect r = Matrix::rotation(std::acos(-1.0) / 2).bounds({0, 0, 10, 4});
    CHECK(r.x == doctest::Approx(-4));
    CHECK(r.width == doctest::Approx(4));
    CHECK(r.height == doctest::Approx(10));
}
