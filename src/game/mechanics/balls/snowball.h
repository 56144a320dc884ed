#pragma once

#include "game/mechanics/balls/base_bubble_process.h"

namespace game {

/// The ice shot.
class SnowballComponent final : public platform::Object {
public:
    int timer = -1;  // frames to the frost, once it lies in the grid
};

/// On every ball that it has frozen.
class SnowballVictimComponent final : public platform::Object {
public:
    int timeout = 0;  // frames until it drops
    bool dropped = false;
};

/// Freezes a chain of balls around the place where it lands; they drop one after the other.
class SnowballProcess final : public BaseBubbleProcess {
public:
    /// Nothing changes in the ice: whatever is made of the ball meanwhile ends when it drops.
    static bool isFrozen(const tarvex::Entity* ball);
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

}  // namespace game
