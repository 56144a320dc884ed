#pragma once

#include "tarvex/bbshot/matching.h"
#include "tarvex/bbshot/physics.h"

namespace tarvex {

/// Carried by "unconnectedGroup": the bubbles that have lost their hold.
class UnconnectedGroupComponent final : public Object, public BubblesList {
    friend class CheckAnchorConnection;
};

/// Takes every bubble out of the grid from which no chain of neighbours leads to an anchor: after each
/// landing at once, and in every frame in which something has left the grid.
class CheckAnchorConnection final : public Process {
protected:
    void start() override;
    void end() override;
    void updateAfter() override;

private:
    void onCheck(Entity* grid);
    void onDisconnected(Entity* bubble);

    Weak<Entity> loosened_;  // the grid
};

/// The state of a falling bubble. Taking it off ends the fall.
class BubbleInTheFall final : public Object, public IComponent, public BubbleHolder {
public:
    Ref<TransformComponent> transform;
    bool jumping = false;  // it has touched the floor

private:
    friend class FallBubblesProcess;
    int framesAtRest_ = 0;
};

/// What nobody holds falls, bounces once and vanishes.
class FallBubblesProcess final : public ShooterProcess<BubbleInTheFall> {
public:
    bool captureMode = true;  // bubbles that leave the grid fall

    int fallCount() const { return fallCount_; }
    void setVirtualLine(double lineY) { virtualLine_ = lineY; }
    double virtualLine() const { return virtualLine_; }

protected:
    void start() override;
    void reset() override;
    BubbleInTheFall* onEntityConnected(Entity* bubble) override;
    void onHandlingOver(Entity* bubble, BubbleInTheFall* fall) override;
    void removeEntityNotification(Entity* bubble, BubbleInTheFall* fall) override;
    void updateBefore() override;
    void updateComponent(Entity* bubble, BubbleInTheFall* fall) override;

private:
    void onDisconnected(Entity* bubble);
    void drop(Entity* bubble);

    int fallCount_ = 0;
    double virtualLine_ = 0;
};

}  // namespace tarvex
