#pragma once

#include <vector>

#include "game/mechanics/balls/base_bubble_process.h"
#include "tarvex/framework/render/views/particle.h"

// The balls that only the player shoots.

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

/// The ice shot.
class SnowballComponent final : public platform::Object {
public:
    int timer = -1;  // frames to the frost, once it lies in the grid
};

/// On every ball that it has frozen.
class SnowballVictimComponent final : public platform::Object {
public:
    int timeout = 0;  // frames until it drops
};

/// Freezes a chain of balls around the place where it lands; they drop one after the other.
class SnowballProcess final : public BaseBubbleProcess {
public:
    void setConfigs(const platform::Value& config) override;
    bool checkBubble(tarvex::Entity* bubble) override;
    bool atWork() override { return numComponents<SnowballVictimComponent>() > 0 || landed_; }

protected:
    void start() override;
    tarvex::Object* onEntityConnected(tarvex::Entity* bubble) override;
    void updateBefore() override { landed_ = false; }
    void updateComponent(tarvex::Entity* bubble, tarvex::Object* component) override;
    void onHandlingOver(tarvex::Entity* bubble, tarvex::Object* component) override;

private:
    void freeze(const tarvex::Entity* snowball);
    void frost(tarvex::Entity* victim);
    void drop(tarvex::Entity* victim, SnowballVictimComponent* ice);

    double angularVelocity_ = 0;
    int explosionTimeout_ = 0, victimTimeout_ = 0, maxVictims_ = 0;
    bool landed_ = false;  // one counts down
};

class FrogBusterComponent final : public platform::Object {};

/// Pops every colour that it lands beside, and wakes, tears or opens what is no plain ball.
class FrogBusterProcess final : public BallProcess<FrogBusterComponent> {
public:
    void setConfigs(const platform::Value& config) override;
    bool checkBubble(tarvex::Entity* bubble) override;

protected:
    void start() override;
    FrogBusterComponent* onEntityConnected(tarvex::Entity* bubble) override;
    void updateComponent(tarvex::Entity* bubble, FrogBusterComponent* frog) override;

private:
    void onConnected(tarvex::Entity* bubble);
    void strike(tarvex::Entity* frog, tarvex::Entity* neighbor);

    double angle_ = 0;
};

}  // namespace game
