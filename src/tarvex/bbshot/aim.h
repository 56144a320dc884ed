#pragma once

#include <limits>
#include <vector>

#include "tarvex/bbshot/physics.h"

namespace tarvex {

/// The way that the next shot would take: where it starts, where it bounces, where it ends.
class AimComponent final : public Object, public IComponent {
public:
    double angle = 0;
    double maxLength = std::numeric_limits<double>::max();  // what the game wants to show of it

    double startX() const { return start_.x; }
    double startY() const { return start_.y; }
    void setStart(double x, double y) { start_ = {x, y}; }
    /// Adds a point to the way under construction, which begins at the start.
    void addVertex(double x, double y);
    /// The way under construction becomes the present one.
    void refresh();
    /// Puts a transform at a distance along the way, looking ahead; true at its end.
    bool place(double length, TransformComponent* transform) const;

    int length() const { return length_; }
    bool ready() const { return ready_; }
    const std::vector<Point>& path() const { return path_; }

private:
    friend class AimProcess;
    Point start_;
    std::vector<Point> path_;
    std::vector<Point> building_;
    int length_ = 0;
    bool ready_ = false;
};

/// Sweeps a ball along the aim every frame, exactly as a shot flies.
class AimProcess final : public ShooterProcess<AimComponent> {
public:
    /// What the guide meets: grid bubbles, the side walls and the floor.
    static constexpr PhysicsFilter filter{
        PhysicsGroups::AIM_GUIDE,
        ~(PhysicsGroups::BULLETS | PhysicsGroups::AIM_GUIDE | PhysicsGroups::FALLING)};

protected:
    AimComponent* onEntityConnected(Entity* cannon) override;
    void updateComponent(Entity* cannon, AimComponent* aim) override;
};

}  // namespace tarvex
