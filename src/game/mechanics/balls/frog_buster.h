#pragma once

#include "game/mechanics/balls/base_bubble_process.h"

namespace game {

class FrogBusterComponent final : public platform::Object {};

/// Pops every colour that it lands beside, and wakes, tears or opens what is no plain ball.
class FrogBusterProcess final : public BallProcess<FrogBusterComponent> {
public:
    void setConfigs(const platform::Value& config) override;
    bool checkBubble(tarvex::Entity* bubble) override;
    platform::Object* specialBallOf(tarvex::Entity* ball) override {
        return ball->get<FrogBusterComponent>();
    }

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
