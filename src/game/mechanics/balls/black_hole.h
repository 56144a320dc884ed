#pragma once

#include "game/mechanics/balls/base_bubble_process.h"
#include "tarvex/framework/render/views/image.h"

namespace game {

class BlackHoleBubbleComponent final : public platform::Object {
public:
    explicit BlackHoleBubbleComponent(int shots = 1) : hunger(shots) {}
    int hunger;       // shots that it still takes
    int victims = 0;  // that have not reached its middle yet
    tarvex::Ref<tarvex::Image2D> view;
};

/// On a shot that spirals into a hole.
class BlackHoleVictimComponent final : public platform::Object {
public:
    platform::Weak<tarvex::Entity> hole;
    double startAngle = 0, startDistance = 0;
    int time = 0;  // frames
};

/// Swallows the shots that touch it. Once it has had enough, it goes.
class BlackHoleBubbleProcess final : public BaseBubbleProcess {
public:
    int startHunger = 1;

    void setConfigs(const platform::Value& config) override;
    bool checkBubble(tarvex::Entity* bubble) override;

protected:
    void start() override;
    tarvex::Object* onEntityConnected(tarvex::Entity* bubble) override;
    void updateComponent(tarvex::Entity* entity, tarvex::Object* component) override;
    void onHandlingOver(tarvex::Entity* entity, tarvex::Object* component) override;

private:
    void swallow(tarvex::Entity* collision);
    void turn(tarvex::Entity* entity, BlackHoleBubbleComponent* hole);
    void spiral(tarvex::Entity* shot, BlackHoleVictimComponent* victim);
};

}  // namespace game
