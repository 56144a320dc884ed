/*
 * Declares the mark that makes a bubble a shot and the process that flies it. The mark carries the
 * body's component and the age of the flight, while the process holds the settings shared by all
 * shots and counts those in flight.
 */
#pragma once

#include "tarvex/bbshot/bubble.h"
#include "tarvex/bbshot/physics.h"

namespace tarvex {

class GridProcess;

/// Marks a bubble in flight. Taking it off ends the flight.
class BulletComponent final : public Object, public IComponent, public BubbleHolder {
public:
    // Set before the process starts handling the shot, and cleared when the entity is removed.
    Ref<PhysicsComponent> physic;

private:
    friend class BulletProcess;
    int framesInFlight_ = 0;
};

/// Makes bubbles shots, and reports whatever they touch.
class BulletProcess final : public ShooterProcess<BulletComponent> {
public:
    // Also the radius of the aiming guide's sweep and of the cannon's first step, so that guide
    // and shot meet the same things.
    double bulletRadius = 1;
    double bulletFriction = 0;
    double bulletElasticity = 0;

    void setGridController(GridProcess* gridProcess);
    int bulletsCount() const { return bulletsCount_; }
    void killBullets();

protected:
    // Leaves the count alone; setGridController clears it.
    void reset() override { grid_ = nullptr; }
    BulletComponent* onEntityConnected(Entity* bubble) override;
    void onHandlingOver(Entity* bubble, BulletComponent* bullet) override;
    void removeEntityNotification(Entity* bubble, BulletComponent* bullet) override;
    void updateComponent(Entity* bubble, BulletComponent* bullet) override;

private:
    void onContact(const PhysicsContact& contact);

    int bulletsCount_ = 0;
    Weak<GridProcess> grid_;
};

}  // namespace tarvex
