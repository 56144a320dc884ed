#pragma once

#include <vector>

#include "game/mechanics/balls/base_bubble_process.h"

// Balls that help: whoever lands a shot beside one sets it off.

namespace game {

/// Lightning in a ball.
class BlastBubbleComponent final : public platform::Object {
private:
    friend class BlastBubbleProcess;
    tarvex::Ref<tarvex::Composition2D> view_;
    bool burst_ = false;
    int timeout_ = 0;  // frames left of the lightning
};

/// Clears its whole line. Nothing destroys it without setting it off.
class BlastBubbleProcess final : public BallProcess<BlastBubbleComponent> {
public:
    bool checkBubble(tarvex::Entity* bubble) override;
    bool isSomeBlastWorking();
    bool atWork() override { return isSomeBlastWorking(); }

protected:
    void start() override;
    BlastBubbleComponent* onEntityConnected(tarvex::Entity* bubble) override;
    void updateComponent(tarvex::Entity* bubble, BlastBubbleComponent* blast) override;
    void preRemoveEntityNotification(tarvex::Entity* bubble, BlastBubbleComponent* blast) override;
    void onHandlingOver(tarvex::Entity* bubble, BlastBubbleComponent* blast) override;

private:
    void onCombined(tarvex::Entity* grid);
    void onDisconnected(tarvex::Entity* bubble);
    void deleteLine(tarvex::Entity* bubble, tarvex::GridComponent* grid);
    void showLightning(const BlastBubbleComponent* blast, const tarvex::GridComponent* grid) const;
};

/// A round fish that blows itself up.
class FishHedgehogComponent final : public platform::Object {
private:
    friend class FishHedgehogProcess;
    tarvex::Ref<tarvex::Composition2D> view_;
    bool bursting_ = false;
    bool destroyed_ = false;  // it has burst
    int killTimeout_ = 0, timeout_ = 0;
};

/// Bursts and takes its six neighbours along. Whatever would destroy it sets it off.
class FishHedgehogProcess final : public BallProcess<FishHedgehogComponent> {
public:
    bool checkBubble(tarvex::Entity* bubble) override;
    void burst(tarvex::Entity* fish);
    bool atWork() override;

protected:
    void start() override;
    FishHedgehogComponent* onEntityConnected(tarvex::Entity* bubble) override;
    void updateComponent(tarvex::Entity* bubble, FishHedgehogComponent* fish) override;
    void preRemoveEntityNotification(tarvex::Entity* bubble, FishHedgehogComponent* fish) override;
    void onHandlingOver(tarvex::Entity* bubble, FishHedgehogComponent* fish) override;

private:
    void onCombined(tarvex::Entity* grid);
    void killNeighbors(const tarvex::Entity* fish) const;
};

class MillComponent final : public platform::Object {
private:
    friend class MillProcess;
    bool used_ = false;
};

/// Sends more balls to the cannon when it is hit or blown up, not when it falls.
class MillProcess final : public BallProcess<MillComponent> {
public:
    void setConfigs(const platform::Value& config) override;
    bool checkBubble(tarvex::Entity* bubble) override;
    /// Whether balls are still on their way.
    bool isRelocationInProcess() const { return additionsInFly_ > 0 || !pending_.empty(); }
    bool atWork() override { return isRelocationInProcess(); }

protected:
    void start() override;
    MillComponent* onEntityConnected(tarvex::Entity* bubble) override;
    void updateBefore() override;
    void preRemoveEntityNotification(tarvex::Entity* bubble, MillComponent* mill) override;
    void onHandlingOver(tarvex::Entity* bubble, MillComponent* mill) override;

private:
    struct Light {
        int time;
        platform::Point from;
    };
    void onCombined(tarvex::Entity* grid);
    void burst(const tarvex::Entity* bubble, MillComponent* mill);
    void addBall();

    int bubbles_ = 0;
    std::vector<Light> pending_;
    int additionsInFly_ = 0;
};

}  // namespace game
