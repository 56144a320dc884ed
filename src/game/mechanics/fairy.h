#pragma once

#include <vector>

#include "game/mechanics/game.h"
#include "tarvex/framework/render/views/view.h"

namespace game {

/// A burst of light under which one ball turns into another.
class SurpriseSwapComponent final : public platform::Object {
public:
    platform::Weak<tarvex::Entity> iTarget;

private:
    friend class SurpriseProcess;
    struct Ray {
        tarvex::Ref<platform::DisplayObject> view;
        double scale;
    };

    tarvex::Ref<tarvex::Sprite2D> iSprite_;
    std::vector<Ray> iRays_;
    tarvex::Ref<platform::DisplayObject> iCore_;
    double iTime_ = 0;  // 0 to 1
    bool iSwapped_ = false;
    bool iCallNext_ = true;  // it may still start the next one
};

/// The fairy: now and then the room darkens, and a few plain balls near the player turn into helpful ones.
/// The first surprise comes at once, the others as the field gets shorter.
class SurpriseProcess final : public GameProcess<SurpriseSwapComponent> {
protected:
    void start() override;
    void end() override;
    void updateBefore() override;
    void updateComponent(tarvex::Entity* light, SurpriseSwapComponent* swap) override;

private:
    enum class State { CALM, TINT_ENTER, INSTALLATION, TINT_OUT };
    struct Settings {
        int lineStep, swapsCount, swapStartTimeout, tintEnterTime, tintOutTime, raysCount, raysTime;
        double alphaMax, leastRay, greatestRay;
    };

    void onDisconnected();
    void surprise();
    /// Lights up the next ball; false when there is none.
    bool initSwap();
    tarvex::Entity* findBall() const;
    bool isTarget(const tarvex::Entity* ball) const;
    void build(SurpriseSwapComponent* swap) const;
    void swapBubble(tarvex::Entity* ball) const;
    void finish();
    void blockSling(bool on) const;
    void setTint(double alpha) const;

    Settings settings_{};
    State state_ = State::CALM;
    double time_ = 0;  // of the tint's way in or out, 0 to 1
    int swapsLeft_ = 0;
    int lineMark_ = 0;
    platform::Weak<tarvex::Entity> grid_;
    platform::Weak<tarvex::Entity> tint_;
    tarvex::Ref<tarvex::ViewDefinition> ray_;
    tarvex::Ref<tarvex::ViewDefinition> core_;
};

}  // namespace game
