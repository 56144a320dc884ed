#pragma once

#include "game/mechanics/balls/base_bubble_process.h"

namespace game {

/// Lightning in a ball.
class BlastBubbleComponent final : public platform::Object, public tarvex::BubbleHolder {
public:
    bool holds() const override { return burst_; }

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
    /// Until the last lightning has gone.
    bool isSomeBlastWorking() { return atWork(); }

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

}  // namespace game
