#pragma once

#include "game/mechanics/balls/base_bubble_process.h"

namespace game {

/// On every plain coloured ball.
class SimpleBubbleComponent final : public platform::Object {
public:
    bool useDestructionMovie = true;  // it bursts and counts when it goes
    int popDelay = 0;                 // frames for which it is still seen then
};

/// How a colour is seen.
struct PlainLook {
    std::string_view view;
    std::uint32_t tint = 0xFFFFFF;   // of bursts
    std::uint32_t paint = 0xFFFFFF;  // of what is as large as the raven's bubble
    std::string_view figures;        // the font of its points
};

/// What is left of a ball that has gone, until its turn to burst.
class PoppingComponent final : public platform::Object {
public:
    std::uint32_t tint = 0;
    int wait = 0;  // frames
};

/// Lets plain balls burst, a big match as a wave that runs away from the shot.
class PopWaveProcess final : public GameProcess<PoppingComponent> {
public:
    void pop(const tarvex::Entity* ball, const PlainLook& look, int delay);
    /// How many frames after the shot the wave reaches a ball.
    static int delayOf(const tarvex::Entity* ball, const tarvex::Entity* shot);

protected:
    void start() override { soundsOfLate_ = 0; }
    void updateBefore() override;
    void updateComponent(tarvex::Entity* entity, PoppingComponent* popping) override;

private:
    void burst(platform::Point place, std::uint32_t tint);

    int soundsOfLate_ = 0;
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

private:
    void onBulletCollision(tarvex::Entity* bullet);
    void onConnected() const;
    void onMatch(tarvex::Entity* match);
    void onJump() const;

    bool wallCollideFlag_ = false;  // the present shot came off a wall
    int matchesInARow_ = 0;
};

}  // namespace game
