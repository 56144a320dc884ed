#pragma once

#include <cstdint>
#include <vector>

#include "platform/physics/physics.h"
#include "platform/scene/mesh.h"

namespace tarvex {

/// A picture of the physics for developers: outlines of bodies, lines and circles. It shows what was drawn
/// before the last `flush`.
class DebugDrawing {
public:
    DebugDrawing();

    void clear() { vertices_.clear(), triangles_.clear(); }
    void draw(const platform::PhysicsSpace& space);
    void drawBody(const platform::PhysicsBody& body, platform::Point at, platform::Rgb color);
    void drawLine(platform::Point from, platform::Point to, platform::Rgb color);
    void drawCircle(platform::Point centre, double radius, platform::Rgb color);
    void drawFilledCircle(platform::Point centre, double radius, platform::Rgb color);
    void flush() { display_->setGeometry(vertices_, triangles_); }

    /// To be put on the stage over the game. Invisible at first.
    const platform::Ref<platform::Mesh>& display() const { return display_; }

private:
    std::uint16_t corner(platform::Point at, platform::Rgb color);

    std::vector<platform::MeshVertex> vertices_;
    std::vector<std::uint16_t> triangles_;
    platform::Ref<platform::Mesh> display_;
};

}  // namespace tarvex
