#pragma once

#include "game/mechanics/balls/base_bubble_process.h"
#include "game/mechanics/view_gui_unit.h"

namespace game {

/// On the key in the hub of a wheel.
class KeyBubbleComponent final : public platform::Object {
public:
    bool indestructible = true;  // until it has arrived

private:
    friend class KeyBubbleProcess;
    enum class State { waiting, unlocking, flying };
    State state_ = State::waiting;
    tarvex::Ref<tarvex::Composition2D> view_;
    int idleTimeout_ = 0;    // frames to the next glint
    int unlockTimeout_ = 0;  // frames left of the unlocking
    double outTime_ = 0;     // 0 to 1 along the flight
    platform::Point from_, to_;
    platform::Ref<ViewGUIUnit> unit_;  // what flies
};

/// The goal of a wheel: free the key on all sides, and it flies to the panel.
class KeyBubbleProcess final : public BallProcess<KeyBubbleComponent> {
public:
    void setConfigs(const platform::Value& config) override;
    bool checkBubble(tarvex::Entity* bubble) override;

protected:
    void start() override;
    KeyBubbleComponent* onEntityConnected(tarvex::Entity* bubble) override;
    void updateComponent(tarvex::Entity* entity, KeyBubbleComponent* key) override;
    void preRemoveEntityNotification(tarvex::Entity* entity, KeyBubbleComponent* key) override;

private:
    void onReady(tarvex::Entity* entity, platform::DisplayObject* view);
    void glint(KeyBubbleComponent* key) const;
    void unlock(tarvex::Entity* entity, KeyBubbleComponent* key);
    void takeOff(tarvex::Entity* entity, KeyBubbleComponent* key);
    void fly(tarvex::Entity* entity, KeyBubbleComponent* key);

    int idleMin_ = 100, idleMax_ = 200;
};

}  // namespace game
