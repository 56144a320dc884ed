#pragma once

#include <vector>

#include "game/mechanics/balls/base_bubble_process.h"

namespace game {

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
