/*
 * Runs a bubble grid that turns round a pivot. A bullet's hit becomes an impulse on the pivot's
 * body, and the resulting spin is kept in the `WheelComponent`, from where each update hands it
 * back to the body and lets it fade. Bubble centres are worked out anew from the pivot's angle,
 * and bubbles that reach past the walls are destroyed. `calculatePosition` and `calculateCell` are
 * opposites and have to change together.
 */
#include "tarvex/bbshot/wheel.h"

#include <cmath>

#include "tarvex/bbshot/aim_and_shoot.h"

namespace tarvex {

void WheelGridProcess::start() {
    const auto* walls = engine()->getProcess<WallsProcess>();
    const auto bounds = [](const Entity* wall) { return wall->get<PhysicsComponent>()->body()->bounds(); };
    // The limits are the inner edges of the walls, read once, so the walls and their bodies must
    // exist before this process starts.
    leftLimit_ = bounds(walls->leftWall()).right();
    rightLimit_ = bounds(walls->rightWall()).left();
    upperLimit_ = bounds(walls->roof()).bottom();
    bottomLimit_ = walls->roomWidth() - 4;  // its width, not its height: a wheel turns in a square
    // First in line, so the bullet's velocity is read before other listeners can act on the
    // bullet.
    engine()->addListener(EngineEvents::GRID_COLLIDE_END, {this, &WheelGridProcess::onCollideEnd},
                          ListenerPriority::FIRST);
    engine()->addListener(EngineEvents::BULLET_COLLISION, {this, &WheelGridProcess::onBulletCollision});
}

void WheelGridProcess::end() {
    engine()->removeListener(EngineEvents::GRID_COLLIDE_END, {this, &WheelGridProcess::onCollideEnd});
    engine()->removeListener(EngineEvents::BULLET_COLLISION, {this, &WheelGridProcess::onBulletCollision});
}

// `applyImpulse` and `updateComponent` use this component without checking for it.
void WheelGridProcess::onHandlingStarted(GridComponent*, Entity* owner) { owner->add<WheelComponent>(); }

void WheelGridProcess::applyImpulse(GridComponent* grid, double px, double py, double vx, double vy) {
    const Entity* pivot = grid ? grid->wheelPivot() : nullptr;
    const auto* physics = pivot && pivot->living() ? pivot->get<PhysicsComponent>() : nullptr;
    if (!physics || !physics->body() || !grid->owner()) return;
    // The old spin is wiped out first, so each hit sets a new spin instead of adding to the last.
    physics->body()->setAngularVelocity(0);
    physics->body()->applyImpulse({vx, vy}, {px, py});
    // Without this the next update would overwrite the new spin with the old stored one.
    grid->owner()->get<WheelComponent>()->angularVel = physics->body()->angularVelocity();
}

void WheelGridProcess::onCollideEnd(Entity* collision) {
    const auto* contact = collision->get<CollisionComponent>();
    const auto* physics = contact->bullet ? contact->bullet->get<PhysicsComponent>() : nullptr;
    if (!physics || !contact->point) return;
    // The divisor tames the bullet's speed: with 10, a velocity of (300, -600) pushes with (30,
    // -60). It must not be zero.
    const Point push = physics->velocity() / engine()->motion.wheelPushDivisor;
    applyImpulse(contact->grid.get(), contact->point->x, contact->point->y, push.x, push.y);
}

// What misses the wheel is lost on the floor. A ball that falls belongs to the fall.
void WheelGridProcess::onBulletCollision(Entity* bullet) {
    const auto* contact = bullet->get<CollisionComponent>();
    const auto* wall = contact->member->get<WallComponent>();
    if (wall && wall->type() == WallComponent::FLOOR && !bullet->has<BubbleInTheFall>()) bullet->destroy();
}

void WheelGridProcess::updateComponent(Entity* entity, GridComponent* grid) {
    grid->forEachItem([this](GridItemComponent* item) { calculateItemPosition(item); });
    const Entity* pivot = grid->wheelPivot();
    // Checked after the loop, because destroying lost bubbles there can bring down the pivot or
    // the grid's entity.
    if (!pivot || !entity->living()) return;
    auto* wheel = entity->get<WheelComponent>();
    if (const auto* physics = pivot->get<PhysicsComponent>(); physics && physics->body()) {
        physics->body()->setAngularVelocity(wheel->angularVel);
    }
    // Fades by update, not by time. With `friction_` at 0 the spin loses about 1% each time and is
    // halved after some 70 updates.
    wheel->angularVel /= 1.01 + friction_;
}

void WheelGridProcess::calculateItemPosition(GridItemComponent* item) {
    // Holds the grid while the item's owner is destroyed below.
    const Ref<GridComponent> grid(item->grid());
    // Anchors keep their stored place, and without a pivot nothing turns.
    if (item->isAnchor() || !grid->wheelPivot()) return;
    const Point centre = calculatePosition(grid.get(), item->line(), item->order());
    item->coordinateX = centre.x;
    item->coordinateY = centre.y;
    // Stored centres leave out the view offset, so it is added before comparing with the walls.
    const double radius = grid->bubbleRadius(), y = centre.y + grid->viewOffsetY();
    // The bubble's edge counts, not its centre, and touching is allowed: with a left limit of 10
    // and a radius of 20, a centre at 30 stays and one at 29 is lost.
    const bool lost = centre.x - radius < leftLimit_ || centre.x + radius > rightLimit_ ||
                      y + radius > bottomLimit_ || y - radius < upperLimit_;
    if (lost && item->owner()) item->owner()->destroy();
}

namespace {

// The pivot's own place is stored as it is drawn, with the view offset.
Point hubOf(const GridComponent* grid, const GridItemComponent* pivot) {
    return {pivot->coordinateX, pivot->coordinateY - grid->viewOffsetY()};
}

}  // namespace

// Turns the cell's unrotated centre round the hub. With the hub at (300, 400), a centre at (340,
// 400) comes to (300, 440) after 90 degrees. Without a pivot the plain centre is returned.
Point WheelGridProcess::calculatePosition(const GridComponent* grid, int line, int order) const {
    const Point centre = grid->cellCentre(line, order);
    const Entity* pivot = grid->wheelPivot();
    const auto* item = pivot ? pivot->get<GridItemComponent>() : nullptr;
    if (!item) return centre;
    const Point hub = hubOf(grid, item);
    return hub + pivot->get<TransformComponent>()->getAngleMatrix()(centre - hub);
}

GridCell WheelGridProcess::calculateCell(const GridComponent* grid, double x, double y) const {
    const Entity* pivot = grid->wheelPivot();
    const auto* item = pivot ? pivot->get<GridItemComponent>() : nullptr;
    if (!item) return grid->cellUnder(x, y);
    const Point hub = hubOf(grid, item);
    // Takes off the view offset and turns the point back by the pivot's angle, after which the
    // grid can be read as if it had never moved.
    const Point plain = hub + pivot->get<TransformComponent>()->getAngleMatrix().inverse()(
                                  Point{x, y - grid->viewOffsetY()} - hub);
    // A wheel has cells on all sides of the first one.
    const int line = static_cast<int>(std::floor(plain.y / grid->lineDistance()));
    const double width = 2 * (grid->bubbleRadius() + grid->bubblesGap());
    // Odd lines are shifted by a radius. The test is against 0 because -1 % 2 is -1 in C++, so a
    // test for 1 would miss odd lines above the first.
    const double shift = line % 2 == 0 ? 0 : grid->bubbleRadius();
    // Rounds down, as a plain cast goes towards zero: with a width of 42, x = -10 belongs to cell
    // -1, but a cast would give 0.
    return {line, static_cast<int>(std::floor((plain.x - shift) / width))};
}

}  // namespace tarvex
