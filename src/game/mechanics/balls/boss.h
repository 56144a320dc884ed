#pragma once

#include <string>
#include <vector>

#include "game/mechanics/balls/base_bubble_process.h"

namespace game {

/// The raven, who sits in one boss bubble after the other. The player sees his henchman there, the owl.
class BossComponent final : public platform::Object {
public:
    int bubblesTotal() const { return total_; }
    int bubblesLeft() const { return left_; }

private:
    friend class BossProcess;
    int total_ = 0;
    int left_ = 0;
    double prevX_ = 0;
};

/// Flies the raven from bubble to bubble, and dyes the one that he is in.
class BossProcess final : public GameProcess<BossComponent> {
public:
    /// Another colour for his present bubble.
    void switchColor();
    /// A boss bubble has burst, his own or another.
    void bubbleDestroyed(const tarvex::Entity* group);

protected:
    void start() override;
    void end() override;
    void updateComponent(tarvex::Entity* entity, BossComponent* boss) override;

private:
    enum class Flight { none, toBubble, toWaitingPoint };

    void enter(tarvex::Entity* raven, BossComponent* boss);
    void flyToBubble();
    void flyToWaitingPoint();
    void flyTo(platform::Point point, Flight flight, int time);
    void arrive();
    void show(std::string_view label) const;
    void showColor(tarvex::Composition2D* bubble);

    platform::Weak<tarvex::Entity> raven_;
    platform::Weak<tarvex::Entity> target_;
    std::string color_;
    platform::Weak<tarvex::Composition2D> view_;
    bool entered_ = false;

    Flight flight_ = Flight::none;
    platform::Point from_, control_, to_;
    platform::Point waitingPoint_;
    int startTime_ = 0, time_ = 0;
    bool fromRest_ = false;  // he sets off gently from the waiting point
};

/// A bubble of seven cells for the raven, on the entity of its group.
class BossBubbleComponent final : public platform::Object {
public:
    platform::Weak<tarvex::Entity> anchor;  // the middle
    bool destructible = false;              // he has come to it

private:
    friend class BossBubbleProcess;
    tarvex::Ref<tarvex::Sequence> hotspot_;
    int hotspotTimeout_ = 0;
};

/// The raven's bubbles, the lowest first. A shot beside one bursts it, if it has the raven's colour.
class BossBubbleProcess final : public BallProcess<BossBubbleComponent> {
public:
    /// The next one for the raven, or null.
    tarvex::Entity* nextBubble();
    /// Those that he has not been to.
    int bubblesLeft() const { return static_cast<int>(queue_.size()); }

protected:
    void start() override;
    void updateComponent(tarvex::Entity* entity, BossBubbleComponent* bubble) override;
    void onHandlingOver(tarvex::Entity* entity, BossBubbleComponent* bubble) override;
    void removeEntityNotification(tarvex::Entity* entity, BossBubbleComponent* bubble) override;

private:
    void onGroup(tarvex::Entity* group);
    void onJoin(tarvex::Entity* shot);
    void forget(const tarvex::Entity* group);

    std::vector<platform::Weak<tarvex::Entity>> queue_;
};

}  // namespace game
