#pragma once

#include <string>
#include <vector>

#include "game/mechanics/balls/base_bubble_process.h"

namespace game {

class PoisonBallComponent final : public platform::Object {
private:
    friend class PoisonBallProcess;
    tarvex::Ref<tarvex::Composition2D> view_;
    platform::Weak<tarvex::Entity> attacker_;  // the shot beside it, which it will infect
    int joinTime_ = -1;                        // when that landed; -1 when nothing is due
    bool burst_ = false;
    int burstTime_ = 0;
    int nextBlink_ = 0;
    int spores_ = 0;  // that have begun to boil
};

/// What a shot wore before it was infected. It shows through until the poison has run down.
class DressList final : public platform::Object {
public:
    struct Worn {
        std::string link;
        int inside;
    };
    std::vector<Worn> views;
    int timeout = 0;  // frames
};

/// On a shot that lies beside a poison ball.
class PoisonLinkComponent final : public platform::Object {
public:
    platform::Weak<tarvex::Entity> entityLink;
};

/// Poisons the shot that stays beside it. A group that grows large enough that way bursts.
class PoisonBallProcess final : public BallProcess<PoisonBallComponent> {
public:
    bool checkBubble(tarvex::Entity* bubble) override;
    /// Bursts the poison balls around this one, itself included, if there are at least so many.
    void matchPoisons(tarvex::Entity* entity, int minCount);
    bool someInBurst();
    bool atWork() override;

protected:
    void start() override;
    PoisonBallComponent* onEntityConnected(tarvex::Entity* bubble) override;
    void updateComponent(tarvex::Entity* bubble, PoisonBallComponent* poison) override;

private:
    void onJoin(tarvex::Entity* shot);
    void onMatch(tarvex::Entity* match) const;
    void live(tarvex::Entity* bubble, PoisonBallComponent* poison) const;
    void infect(tarvex::Entity* shot);
    void swell(tarvex::Entity* bubble, PoisonBallComponent* poison);
    void vanish(tarvex::Entity* bubble);
};

}  // namespace game
