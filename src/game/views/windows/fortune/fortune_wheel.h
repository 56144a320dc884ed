#pragma once

#include <vector>

#include "platform/core/guard.h"
#include "tarvex/framework/render/compositions/composition.h"

namespace platform {
class BlurFilter;
}

namespace game {

struct FortuneSlot;

/// The sunflower of the fortune window: its prizes, and how it turns.
class FortuneWheel final : public platform::Object {
public:
    /// Radians a frame.
    static constexpr double MAX_WHEEL_SPEED = 0.5;

    FortuneWheel(tarvex::Composition2D& flower, const std::vector<FortuneSlot>& slots);
    ~FortuneWheel() override;

    /// Five turns, ever slower, and a last roll to the middle of this sector.
    void setTargetPart(int sector, platform::Callback<> onRest);
    bool isTurning() const { return phase_ != Phase::idle; }
    int sectorAtPointer() const;

private:
    enum class Phase { idle, slowing, settling };

    void step();
    void settle();
    void rest();
    /// Shows `angle_` and `speed_`.
    void show();
    void knockPointer();
    tarvex::Composition2D& sector(int index) const;

    platform::Ref<tarvex::Composition2D> flower_;
    platform::Ref<platform::BlurFilter> blur_;
    platform::Callback<> onRest_;
    Phase phase_ = Phase::idle;
    platform::Switch::Guard ceremony_;
    int target_ = 0;
    double angle_;
    double speed_ = 0;
    double stopAngle_ = 0;
};

}  // namespace game
