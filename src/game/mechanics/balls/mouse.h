#pragma once

#include <array>
#include <vector>

#include "game/mechanics/balls/base_bubble_process.h"

namespace game {

/// A mouse in its wheel.
class MouseBallComponent final : public platform::Object {
public:
    /// The ball that it carries from this neighbour position on.
    tarvex::Entity* neighborAt(int id) const { return slots_[static_cast<std::size_t>(id)].ball.get(); }

private:
    friend class MouseBallProcess;
    struct Slot {
        platform::Weak<tarvex::Entity> ball;
        platform::Weak<tarvex::Entity> fake;  // keeps the ball's next cell
    };
    tarvex::Ref<tarvex::Composition2D> view_;
    bool clockwise_ = false;
    bool rotation_ = false;
    int startTime_ = 0;
    double time_ = 0;  // 0 to 1 along the turn
    std::array<Slot, 6> slots_;
};

/// An unseen ball in the cell to which a mouse carries another one.
class FakeNeighborComponent final : public platform::Object {
public:
    platform::Weak<tarvex::Entity> mouse;
    int neighborID = 0;
    tarvex::GridCell cell;
    bool matchable = true;  // as the ball was

    /// The ball for which it stands.
    tarvex::Entity* original() const;
};

/// On a ball that a mouse carries.
class MouseControlComponent final : public platform::Object, public tarvex::BubbleHolder {};

/// A while after each shot every mouse turns the balls around it by one cell.
class MouseBallProcess final : public BallProcess<MouseBallComponent> {
public:
    bool checkBubble(tarvex::Entity* bubble) override;
    bool isSpinningNow() const { return now() < spinEnd_; }
    bool atWork() override { return isSpinningNow(); }
    /// Lets go of one carried ball.
    void unregisterControlled(tarvex::Entity* mouse, int controlledId);

protected:
    void start() override;
    MouseBallComponent* onEntityConnected(tarvex::Entity* bubble) override;
    void updateBefore() override;
    void updateComponent(tarvex::Entity* bubble, MouseBallComponent* mouse) override;
    void updateAfter() override;
    void onHandlingOver(tarvex::Entity* bubble, MouseBallComponent* mouse) override;

private:
    using Slot = MouseBallComponent::Slot;

    void startTurn(tarvex::Entity* bubble, MouseBallComponent* mouse);
    void carry(tarvex::Entity* bubble, MouseBallComponent* mouse, int position, int next);
    bool placeFakes(const MouseBallComponent* mouse, tarvex::GridComponent* grid);
    void turn(tarvex::Entity* bubble, MouseBallComponent* mouse);
    void completeRotation(tarvex::Entity* bubble, MouseBallComponent* mouse);
    void breakMouseRotation(tarvex::Entity* bubble, MouseBallComponent* mouse);
    static bool isCarried(const tarvex::Entity* ball);
    platform::Weak<tarvex::Entity> release(Slot& slot) const;
    void settle(tarvex::Entity* ball, tarvex::GridComponent* grid, tarvex::GridCell cell);
    void run(const MouseBallComponent* mouse, bool on) const;

    bool startFlag_ = false;
    int joinTime_ = -1;
    int spinEnd_ = 0;
    std::vector<platform::Weak<tarvex::Entity>> starting_;  // in this frame
};

/// While a mouse carries a ball, an unseen one keeps its next cell: what destroys that destroys the ball.
class MouseFakesProcess final : public GameProcess<FakeNeighborComponent> {
protected:
    void removeEntityNotification(tarvex::Entity* entity, FakeNeighborComponent* fake) override;
};

}  // namespace game
