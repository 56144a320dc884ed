#pragma once

#include <optional>

#include "game/mechanics/balls/base_bubble_process.h"

namespace game {

/// A small dragon that sits on a ball.
class DragonBlockerComponent final : public platform::Object, public tarvex::BubbleHolder {
public:
    bool holds() const override { return !!grid_; }

    bool breakFly = false;  // the next time that it leaves the grid, it does not fly

private:
    friend class DragonBlockerProcess;
    tarvex::Ref<tarvex::Composition2D> backView_, frontView_;
    tarvex::Ref<tarvex::GridComponent> grid_;  // that it has left; null while it sits
    std::optional<tarvex::GridCell> target_;
    platform::Point velocity_;
    int timeout_ = 0;  // frames to the next idle move
};

/// A ball with a dragon does not fall: cut loose, it is carried back into the grid.
class DragonBlockerProcess final : public BallProcess<DragonBlockerComponent> {
public:
    static constexpr int RELATIVE_INDEX = 10;

    bool checkBubble(tarvex::Entity* bubble) override;

protected:
    void start() override;
    DragonBlockerComponent* onEntityConnected(tarvex::Entity* bubble) override;
    void updateComponent(tarvex::Entity* bubble, DragonBlockerComponent* dragon) override;
    void onHandlingOver(tarvex::Entity* bubble, DragonBlockerComponent* dragon) override;

private:
    void show(const DragonBlockerComponent* dragon, std::string_view label) const;
    void sit(DragonBlockerComponent* dragon) const;
    bool takeOff(tarvex::Entity* bubble, DragonBlockerComponent* dragon);
    void fly(tarvex::Entity* bubble, DragonBlockerComponent* dragon);
    void land(tarvex::Entity* bubble, DragonBlockerComponent* dragon);

    bool killDragons_ = false;
};

}  // namespace game
