/*
 * Builds a developer's picture of physics bodies as one mesh of coloured triangles. A space breaks
 * down into bodies, bodies into circles and edges, and these into lines, each a thin rectangle
 * appended to the shared vertex and index lists. The lists grow until `clear`, and reach the mesh
 * only with `flush`, so a new picture needs clear, draw, flush in that order.
 */
#include "tarvex/bbshot/debug_drawing.h"

#include <cmath>
#include <numbers>

namespace tarvex {

using platform::PhysicsBody;
using platform::PhysicsShape;
using platform::Point;
using platform::Rgb;

namespace {

constexpr double size = 2048;  // what lies outside is left out
constexpr double thickness = 2;
constexpr int circleCorners = 16;
constexpr Rgb bodyColor = 0x3388FF;

// Corner 16 falls on corner 0 again, which closes an outline without a special case.
Point onCircle(Point centre, double radius, int corner) {
    const double angle = 2 * std::numbers::pi * corner / circleCorners;
    return centre + Point{std::cos(angle), std::sin(angle)} * radius;
}

}  // namespace

DebugDrawing::DebugDrawing()
    : display_(
          platform::make<platform::Mesh>(std::vector<platform::MeshVertex>(), std::vector<std::uint16_t>())) {
    display_->setVisible(false);
    display_->setTouchable(false);
}

// Swaps red and blue and makes the colour opaque: 0x3388FF is stored as 0xFFFF8833. The answer is
// the index of the new vertex.
std::uint16_t DebugDrawing::corner(Point at, Rgb color) {
    const std::uint32_t bytes = (color >> 16 & 0xFF) | (color & 0xFF00) | (color & 0xFF) << 16 | 0xFF000000;
    vertices_.push_back({static_cast<float>(at.x), static_cast<float>(at.y), 0, 0, bytes});
    return static_cast<std::uint16_t>(vertices_.size() - 1);
}

void DebugDrawing::drawLine(Point from, Point to, Rgb color) {
    const Point way = to - from;
    const double length = way.length();
    const bool inside = std::max(from.y, to.y) > 0 && std::min(from.y, to.y) < size;
    // A length of 0 would divide by zero below. The limit keeps the indices of a line within 16
    // bits. Only y decides what is outside.
    if (length == 0 || !inside || vertices_.size() > 60000) return;
    // At right angles to the line and half its thickness long: from (0,10) to (10,10) it is (0,1),
    // so the corners lie at y 11 and 9.
    const Point side = Point{-way.y, way.x} * (thickness / 2 / length);
    const std::uint16_t a = corner(from + side, color), b = corner(from - side, color);
    const std::uint16_t c = corner(to + side, color), d = corner(to - side, color);
    triangles_.insert(triangles_.end(), {a, b, c, b, d, c});
}

void DebugDrawing::drawCircle(Point centre, double radius, Rgb color) {
    for (int i = 0; i < circleCorners; ++i) {
        drawLine(onCircle(centre, radius, i), onCircle(centre, radius, i + 1), color);
    }
}

void DebugDrawing::drawFilledCircle(Point centre, double radius, Rgb color) {
    const std::uint16_t middle = corner(centre, color);
    for (int i = 0; i < circleCorners; ++i) corner(onCircle(centre, radius, i), color);
    for (int i = 0; i < circleCorners; ++i) {
        // Relies on the rim following the middle without a gap; after the last corner it wraps to
        // `middle + 1`.
        const auto next = static_cast<std::uint16_t>(middle + 1 + (i + 1) % circleCorners);
        triangles_.insert(triangles_.end(), {middle, static_cast<std::uint16_t>(middle + 1 + i), next});
    }
}

void DebugDrawing::drawBody(const PhysicsBody& body, Point at, Rgb color) {
    const platform::Matrix turn = platform::Matrix::rotation(body.rotation());
    for (const PhysicsShape& shape : body.shapes()) {
        if (shape.isCircle()) drawCircle(at, shape.radius, color);
        for (std::size_t i = 0; i < shape.corners.size(); ++i) {
            // The corners turn with the body around `at`; the remainder joins the last corner to
            // the first.
            drawLine(at + turn(shape.corners[i]), at + turn(shape.corners[(i + 1) % shape.corners.size()]),
                     color);
        }
    }
}

void DebugDrawing::draw(const platform::PhysicsSpace& space) {
    for (const auto& body : space.bodies()) drawBody(*body, body->position(), bodyColor);
}

}  // namespace tarvex
