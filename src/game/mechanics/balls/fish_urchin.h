#pragma once

#include "game/mechanics/balls/base_bubble_process.h"

namespace game {

/// A round fish that blows itself up.
class FishHedgehogComponent final : public platform::Object, public tarvex::BubbleHolder {
public:
    bool holds() const override { return bursting_; }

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

}  // namespace game
