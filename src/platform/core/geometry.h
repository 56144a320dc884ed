/*
 * Computes with points, upright rectangles and affine maps, holding no state beyond the values
 * themselves. A Matrix carries a Point through its call operator, `then` joins two maps into one,
 * and `bounds` carries a Rect by mapping its corners. A rectangle with a side of zero or less
 * counts as empty, and united, intersection and intersects build on that rule.
 */
#pragma once

#include <algorithm>
#include <cmath>

// Points, rectangles and matrices are plain values in screen points, y downwards, angles in radians.

namespace platform {

struct Point {
    double x = 0;
    double y = 0;

    double length() const { return std::sqrt(x * x + y * y); }

    bool operator==(const Point&) const = default;
    Point& operator+=(Point p) { return x += p.x, y += p.y, *this; }
    Point& operator-=(Point p) { return x -= p.x, y -= p.y, *this; }
    friend Point operator+(Point a, Point b) { return {a.x + b.x, a.y + b.y}; }
    friend Point operator-(Point a, Point b) { return {a.x - b.x, a.y - b.y}; }
    friend Point operator*(Point p, double k) { return {p.x * k, p.y * k}; }
    friend Point operator*(double k, Point p) { return p * k; }
    friend Point operator/(Point p, double k) { return {p.x / k, p.y / k}; }
    friend double dot(Point a, Point b) { return a.x * b.x + a.y * b.y; }
    friend double distance(Point a, Point b) { return (b - a).length(); }
};

struct Rect {
    double x = 0;
    double y = 0;
    double width = 0;
    double height = 0;

    double left() const { return x; }
    double top() const { return y; }
    double right() const { return x + width; }
    double bottom() const { return y + height; }
    bool empty() const { return width <= 0 || height <= 0; }
    // The left and top edges belong to the rectangle, the right and bottom ones do not.
    bool contains(Point p) const { return p.x >= x && p.y >= y && p.x < right() && p.y < bottom(); }

    bool operator==(const Rect&) const = default;

    // An empty rectangle adds nothing wherever it lies, so a union can be gathered starting from
    // Rect{}. {0, 0, 10, 10} with {20, 5, 10, 10} gives {0, 0, 30, 15}, the gap included.
    Rect united(const Rect& r) const {
        if (empty()) return r;
        if (r.empty()) return *this;
        const double l = std::min(x, r.x), t = std::min(y, r.y);
        return {l, t, std::max(right(), r.right()) - l, std::max(bottom(), r.bottom()) - t};
    }
    Rect intersection(const Rect& r) const {
        const double l = std::max(x, r.x), t = std::max(y, r.y);
        const Rect common{l, t, std::min(right(), r.right()) - l, std::min(bottom(), r.bottom()) - t};
        // Rectangles that lie apart give a negative side here and touching ones a zero side; both
        // become Rect{}, so no leftover position or negative size gets out.
        return common.empty() ? Rect{} : common;
    }
    bool intersects(const Rect& r) const { return !intersection(r).empty(); }
};

// Maps (x, y) to (a·x + c·y + tx, b·x + d·y + ty).
struct Matrix {
    double a = 1;
    double b = 0;
    double c = 0;
    double d = 1;
    double tx = 0;
    double ty = 0;

    bool operator==(const Matrix&) const = default;

    Point operator()(Point p) const { return {a * p.x + c * p.y + tx, b * p.x + d * p.y + ty}; }

    // This matrix first, `next` after it.
    Matrix then(const Matrix& next) const {
        // Feeds this map's result into next's formula, so the translation passes through next too.
        // scale(2, 2).then(translation(5, 0)) sends (1, 1) to (7, 2); in the other order it would
        // be (12, 2).
        return {a * next.a + b * next.c,
                a * next.b + b * next.d,
                c * next.a + d * next.c,
                c * next.b + d * next.d,
                tx * next.a + ty * next.c + next.tx,
                tx * next.b + ty * next.d + next.ty};
    }

    double determinant() const { return a * d - b * c; }

    // A matrix that flattens everything has no inverse; its "inverse" is the identity, moved back.
    Matrix inverse() const {
        const double det = determinant();
        if (det == 0) return {1, 0, 0, 1, -tx, -ty};
        // The new translation undoes the old one after the scaling is undone: for a scale of 2
        // with tx = 10, det is 4 and the new tx is (0 - 2 * 10) / 4 = -5.
        return {d / det, -b / det, -c / det, a / det, (c * ty - d * tx) / det, (b * tx - a * ty) / det};
    }

    // The smallest upright rectangle around the mapped one.
    Rect bounds(const Rect& r) const {
        // All four corners are needed, since a turn can make any of them the outermost. A quarter
        // turn takes {0, 0, 2, 1} to {-1, 0, 1, 2}, apart from rounding.
        const Point p[] = {(*this)({r.x, r.y}), (*this)({r.right(), r.y}), (*this)({r.x, r.bottom()}),
                           (*this)({r.right(), r.bottom()})};
        // The braces choose the minmax that returns values; the form with two arguments returns
        // references.
        const auto [l, rr] = std::minmax({p[0].x, p[1].x, p[2].x, p[3].x});
        const auto [t, bb] = std::minmax({p[0].y, p[1].y, p[2].y, p[3].y});
        return {l, t, rr - l, bb - t};
    }

    // With y downwards a positive angle turns clockwise on the screen: a quarter turn sends (1, 0)
    // to (0, 1).
    static Matrix rotation(double angle) {
        const double cosine = std::cos(angle), sine = std::sin(angle);
        return {cosine, sine, -sine, cosine, 0, 0};
    }
    static Matrix scale(double x, double y) { return {x, 0, 0, y, 0, 0}; }
    static Matrix translation(double x, double y) { return {1, 0, 0, 1, x, y}; }
};

}  // namespace platform
