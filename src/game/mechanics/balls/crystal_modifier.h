#pragma once

#include "game/mechanics/balls/base_bubble_process.h"

namespace game {

/// A crystal around a coloured ball.
class CrystalModifierComponent final : public platform::Object {
private:
    friend class CrystalModifierProcess;
    tarvex::Ref<platform::DisplayObject> neutral_, blick_, current_, next_;
    std::string currentKey_, nextKey_;
    bool switching_ = false;
    double morph_ = 1;   // -1 to 1 along a change
    int idleTime_ = 0;   // when the next glint starts
    int blickTime_ = 0;  // when the present one did; 0 without one
    double blickScale_ = 0;
};

/// After every shot a crystal gives its ball another colour. It breaks with the ball.
class CrystalModifierProcess final : public BallProcess<CrystalModifierComponent> {
public:
    bool checkBubble(tarvex::Entity* bubble) override;

protected:
    void start() override;
    CrystalModifierComponent* onEntityConnected(tarvex::Entity* bubble) override;
    void updateBefore() override;
    void updateComponent(tarvex::Entity* bubble, CrystalModifierComponent* crystal) override;
    void updateAfter() override;
    void onHandlingOver(tarvex::Entity* bubble, CrystalModifierComponent* crystal) override;

private:
    using View = tarvex::Ref<platform::DisplayObject> CrystalModifierComponent::*;

    void dress(tarvex::Entity* bubble, std::string_view link, View place, int inside);
    std::string dressColor(tarvex::Entity* bubble, View place);
    void switchColor(tarvex::Entity* bubble, CrystalModifierComponent* crystal);
    void morph(tarvex::Entity* bubble, CrystalModifierComponent* crystal);
    void glint(const tarvex::TransformComponent* transform, CrystalModifierComponent* crystal) const;

    int switchTime_ = -1;  // when the crystals change; -1: not before the next shot
    bool switchEnable_ = false;
};

}  // namespace game
