#pragma once

#include <vector>

#include "game/mechanics/game.h"
#include "platform/core/guard.h"

namespace game {

/// On every ball that the brush may paint. Balls that are painted over change without shattering.
class PandaBoosterComponent final : public platform::Object {};

/// The brush: balls like the one under the pointer light up, and a press gives them all one new colour, or
/// wipes off what they carry. It ends with the last splash. No level starts it.
class PandaBoosterProcess final : public GameProcess<PandaBoosterComponent> {
public:
    static constexpr std::string_view USE = MechanicsEvents::PANDA_BOOSTER_USE;

protected:
    void start() override;
    void end() override;
    void updateBefore() override;
    void updateComponent(tarvex::Entity* ball, PandaBoosterComponent* marker) override;

private:
    void admit(tarvex::Entity* ball);
    void onPress();
    void onPainted();
    void light();
    void putOut(tarvex::Entity* ball) const;
    void paint(tarvex::Entity* ball, int color);
    tarvex::Entity* underBrush();
    std::vector<platform::Weak<tarvex::Entity>> balls();
    /// Whether a press would paint the ball, too.
    static bool alike(const tarvex::BubbleVarsComponent& target, const tarvex::BubbleVarsComponent& ball);

    platform::Weak<tarvex::Entity> brush_;
    platform::Weak<tarvex::Entity> target_;
    platform::Switch::Guard pointerHidden_;
    bool pressed_ = false;
    int splashes_ = 0;  // not yet over
};

}  // namespace game
