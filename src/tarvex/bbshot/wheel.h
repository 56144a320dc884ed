#pragma once

#include <algorithm>

#include "tarvex/bbshot/grid.h"
#include "tarvex/bbshot/physics.h"

namespace tarvex {

/// The spin of a wheel, on the grid entity.
class WheelComponent final : public Object {
public:
    double angularVel = 0;
};

/// A grid that turns about its pivot. Shots push it, and what it carries against a wall is lost.
class WheelGridProcess final : public ShooterProcess<GridComponent> {
public:
    /// Without friction the wheel turns for long, but never ever faster.
    void setAngularFriction(double value) { friction_ = std::max(0.0, value); }
    /// Stops the wheel and pushes it at a point of the room.
    void applyImpulse(GridComponent* grid, double px, double py, double vx, double vy);
    void calculateItemPosition(GridItemComponent* item);
    /// The centre of a cell of the turned wheel, without the view offset, and the cell under a point of the
    /// room.
    Point calculatePosition(const GridComponent* grid, int line, int order) const;
    GridCell calculateCell(const GridComponent* grid, double x, double y) const;

protected:
    void start() override;
    void end() override;
    void onHandlingStarted(GridComponent* grid, Entity* owner) override;
    void updateComponent(Entity* entity, GridComponent* grid) override;

private:
    void onCollideEnd(Entity* collision);
    void onBulletCollision(Entity* bullet);

    double friction_ = 0;
    double leftLimit_ = 0;
    double rightLimit_ = 0;
    double upperLimit_ = 0;
    double bottomLimit_ = 0;
};

}  // namespace tarvex
