#pragma once

#include <functional>
#include <vector>

#include "tarvex/bbshot/bubble.h"
#include "tarvex/bbshot/physics.h"

namespace tarvex {

/// Marks a bubble that waits in a cannon, or is on its way there.
class InChargerComponent final : public Object, public BubbleHolder {};

/// A cannon: the bubbles that wait to be shot, the head first, and the request to shoot.
class CannonComponent final : public Object {
public:
    bool swapBubblesBoosterActive = false;  // a swap moves three bubbles
    int ammo = 0;                           // shots left; the queue is kept at this length
    bool fire = false;                      // shoot the head at the next update
    Point direction;                        // of length 1
    Point start;                            // where shots leave
    double power = 0;                       // points a second
    /// Sets type and colour of a bubble by the one before it in the queue, if there is one.
    std::function<void(const Entity* before, BubbleVarsComponent*)> sortMethod;

    /// A place of 0 makes it the next shot, one beyond the end the last; a negative one counts from the end.
    void addBullet(Entity* bullet, int place = 0);
    Entity* target() const { return getBubbleAt(0); }
    Entity* next() const { return getBubbleAt(1); }
    Entity* nextNext() const { return getBubbleAt(2); }
    Entity* getBubbleAt(int index) const;
    int queueLength() const { return static_cast<int>(queue_.size()); }
    void switchBubbles();
    void switchThirdBubbles();
    /// The caller disposes of the bubble.
    Entity* removeBubbleAt(int bubbleIndex);

private:
    friend class CannonsProcess;
    void push(Entity* bubble);
    Entity* pop();
    Entity* shift();

    bool changed_ = false;  // from outside, since the ammunition was last reported
    std::vector<Weak<Entity>> queue_;
};

/// Keeps the queues of cannons filled, and shoots.
class CannonsProcess final : public ShooterProcess<CannonComponent> {
public:
    int defaultAmmo = 0;

    /// Carries out what is asked of the cannons now instead of in the process's turn.
    void callFireImmediately() { callEvery(); }
    /// New random colours for the queued bubbles from one place up to, not including, another (-1: the end).
    void remixColorsIn(Entity* cannon, int from = 0, int to = -1);

protected:
    CannonComponent* onEntityConnected(Entity* entity) override;
    void updateComponent(Entity* entity, CannonComponent* cannon) override;
    void call(Entity* entity, CannonComponent* cannon) override { updateComponent(entity, cannon); }
    void paused(Entity*, CannonComponent* cannon) override { cannon->fire = false; }
    void resumed(Entity*, CannonComponent* cannon) override { cannon->fire = false; }

private:
    Entity* makeBubble(CannonComponent* cannon);
    Entity* shoot(CannonComponent* cannon);
};

}  // namespace tarvex
