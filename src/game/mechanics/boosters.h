#pragma once

#include <vector>

#include "game/mechanics/game.h"
#include "platform/core/guard.h"

namespace game {

// The boosters that change the ammunition. The game room starts each by its notification, one at a time.

/// A penguin rides in, throws extra balls into the air and lets them drop to the sling.
class PenguinBoosterProcess final : public tarvex::Process {
protected:
    void start() override;
    void end() override;
    void updateBefore() override;

private:
    enum class Phase { arrival, hovering, delivery, departure };
    /// A ball on its way. Places are seen from the penguin.
    struct Flight {
        tarvex::Weak<tarvex::Entity> ball;
        platform::Point start, finish, drift, place;
        double time = 0;
        bool dropping = false;
    };

    void enter(Phase phase, int frames);
    void playPenguin(bool backwards);
    void throwBall(int following);
    void deliver();
    void fly(Flight& flight) const;
    void show(const Flight& flight) const;
    /// Whether it has reached the sling.
    bool drop(Flight& flight) const;

    tarvex::Weak<tarvex::Entity> penguin_;
    tarvex::Ref<tarvex::Composition2D> clip_;
    platform::Point hands_;
    Phase phase_ = Phase::arrival;
    int framesLeft_ = 0;  // of the phase, or until the next ball drops
    std::vector<Flight> flights_;
    platform::Switch::Guard ceremony_;
};

/// Puts an ice shot at the head of the queue, at once and after every few shots.
class HedgehogBoosterProcess final : public tarvex::Process {
protected:
    void start() override;

private:
    void onFire();

    int recharge_ = 0;
    int stepsLeft_ = 0;
};

/// While it runs, the player swaps the first three balls.
class SwapBubblesBoosterProcess final : public tarvex::Process {
protected:
    void start() override;
    void end() override;

private:
    void allowThree(bool on) const;
};

}  // namespace game
