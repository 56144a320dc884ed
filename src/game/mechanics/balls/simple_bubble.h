#pragma once

#include "game/mechanics/balls/base_bubble_process.h"

namespace game {

/// On every plain coloured ball.
class SimpleBubbleComponent final : public platform::Object {
public:
    bool useDestructionMovie = true;  // it bursts and counts when it goes
};

/// How a colour is seen.
struct PlainLook {
    std::string_view view;
    std::uint32_t tint = 0xFFFFFF;  // of bursts, and of what else is drawn white
};

/// The plain coloured ball, and the sounds that all balls share.
class SimpleBubbleProcess final : public BallProcess<SimpleBubbleComponent> {
public:
    static constexpr int INSIDE_INDEX = 10;  // of the ball's view among all that a ball wears

    bool checkBubble(tarvex::Entity* bubble) override;
    static PlainLook lookOf(std::string_view color);
    /// Takes every plain look off a ball that will show its colour in another way.
    void undress(tarvex::Entity* bubble) const;

protected:
    void start() override;
    SimpleBubbleComponent* onEntityConnected(tarvex::Entity* bubble) override;
    void onHandlingOver(tarvex::Entity* bubble, SimpleBubbleComponent* ball) override;
    void updateBefore() override;

private:
    void onBulletCollision(tarvex::Entity* bullet);
    void onConnected() const;
    void onMatch(tarvex::Entity* match);
    void onJump() const;

    int devourCount_ = 0;           // pops heard of late
    bool wallCollideFlag_ = false;  // the present shot came off a wall
};

}  // namespace game
