#pragma once

#include "game/mechanics/balls/base_bubble_process.h"
#include "tarvex/framework/render/views/particle.h"

namespace game {

/// A ball of fire in the sling or in flight.
class FireballComponent final : public platform::Object {
private:
    friend class FireballProcess;
    int collide_ = -1;  // frames in which a touched wall is still the same one; -1 before the first
    bool out_ = false;  // its flight is over, it fades
    tarvex::Ref<tarvex::Particle2D> aimParticle_;
    platform::Weak<tarvex::Entity> trail_;
};

/// On the trail of a fireball.
class FireballFireComponent final : public platform::Object {
public:
    platform::Weak<tarvex::Entity> owner;
    tarvex::Ref<tarvex::Particle2D> particle;
};

/// Burns whatever it touches, bounces once, and goes out at the roof or at the next wall.
class FireballProcess final : public BallProcess<FireballComponent> {
public:
    bool checkBubble(tarvex::Entity* bubble) override;

protected:
    void start() override;
    FireballComponent* onEntityConnected(tarvex::Entity* bubble) override;
    void updateComponent(tarvex::Entity* bubble, FireballComponent* fireball) override;
    void preRemoveEntityNotification(tarvex::Entity* bubble, FireballComponent* fireball) override;

private:
    void onRelease(tarvex::Entity* cannon);
    void onBulletCollision(tarvex::Entity* bullet);
    void goOut(tarvex::Entity* bubble, FireballComponent* fireball) const;
};

}  // namespace game
