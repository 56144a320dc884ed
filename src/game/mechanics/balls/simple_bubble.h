#pragma once

#include "game/mechanics/balls/base_bubble_process.h"

namespace game {

/// On every plain coloured ball.
class SimpleBubbleComponent final : public platform::Object {
public:
    bool useDestructionMovie = true;
};

/// The plain coloured ball.
class SimpleBubbleProcess final : public BallProcess<SimpleBubbleComponent> {
public:
    static constexpr int INSIDE_INDEX = 10;  // of the ball's view among all that a ball wears

    bool checkBubble(tarvex::Entity* bubble) override;

protected:
    SimpleBubbleComponent* onEntityConnected(tarvex::Entity* bubble) override;

private:
    void undress(tarvex::Entity* bubble) const;
};

}  // namespace game
