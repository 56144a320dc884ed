#pragma once

#include <string>
#include <vector>

#include "game/mechanics/game.h"

namespace game {

/// The row of leaves that shows where the ball will go, on the entity of the cannon.
class TravelersLineComponent final : public platform::Object {
public:
    struct Leaf {
        tarvex::Weak<tarvex::Entity> entity;
        std::string color;  // of the ball for which it is dressed
        bool dressed = false;
    };
    tarvex::Ref<tarvex::AimComponent> aim;
    std::vector<Leaf> travelers;
};

/// Lets the leaves travel along the way of the next shot. Pausing the process hides them.
class TravelersProcess final : public GameProcess<TravelersLineComponent> {
public:
    /// How much of the way the line shows, for the running level.
    void setMaxLength(double length);
    double maxLength() const { return maxLength_; }

protected:
    void start() override;
    void updateBefore() override;
    void updateComponent(tarvex::Entity* cannon, TravelersLineComponent* line) override;
    void paused(tarvex::Entity* cannon, TravelersLineComponent* line) override;

private:
    void grow(TravelersLineComponent* line) const;
    void dress(TravelersLineComponent::Leaf& leaf) const;

    double speed_ = 0;
    double distance_ = 1;
    double maxLength_ = 0;
    double ballRadius_ = 0;
    double offset_ = 0;  // travelled since the level began
    std::string color_;
};

}  // namespace game
