#pragma once

#include "game/mechanics/balls/base_bubble_process.h"

namespace game {

class FlaskBallComponent final : public platform::Object {
private:
    friend class FlaskBallProcess;
    tarvex::Ref<tarvex::Composition2D> view_;
    int timer_ = 0;     // shots left; one that begins at 0 never blows up
    int boiling_ = -1;  // frames since it began to boil over
    int effectFrame_ = 0, burstFrame_ = 0;
};

/// Counts the player's shots down, and turns its whole line into black holes.
class FlaskBallProcess final : public BallProcess<FlaskBallComponent> {
public:
    bool checkBubble(tarvex::Entity* bubble) override;
    /// A booster has hit it: it breaks without harm.
    void matchFlask(tarvex::Entity* bubble);
    bool atWork() override;

protected:
    void start() override;
    FlaskBallComponent* onEntityConnected(tarvex::Entity* bubble) override;
    void updateComponent(tarvex::Entity* bubble, FlaskBallComponent* flask) override;
    void onHandlingOver(tarvex::Entity* bubble, FlaskBallComponent* flask) override;

private:
    void onJoin(const tarvex::Entity* shot);
    void showTimer(const FlaskBallComponent* flask) const;
    void boil(FlaskBallComponent* flask) const;
    void explode(tarvex::Entity* bubble);
};

}  // namespace game
