/*
 * Turns the flower to a sector that the caller has already chosen and calls back once it lies
 * still. setTargetPart fixes the stop angle and puts step on every frame; step brakes and hands
 * over to settle, which rolls to the middle and ends in rest. They work on angle_ and speed_,
 * which reach the screen through show.
 */
#include "game/views/windows/fortune/fortune_wheel.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "game/dataBase/common/ceremony.h"
#include "game/dataBase/fortune/fortune.h"
#include "game/sounds/sounds.h"
#include "game/views/stage.h"
#include "game/views/widgets/reward_row.h"
#include "game/views/widgets/texts.h"
#include "platform/core/clock.h"
#include "platform/scene/filter.h"
#include "tarvex/framework/render/views/text.h"

namespace game {

using platform::Tween;
using tarvex::Composition2D;
namespace ease = platform::ease;

namespace {

constexpr int sectors = FortuneProxy::SLOTS_COUNT;
constexpr double fullTurn = 2 * std::numbers::pi;
constexpr double sectorAngle = fullTurn / sectors;
/// Each frame takes this share of the way that is left, until it is this near.
constexpr double slowing = 1.0 / 40, nearEnough = 0.1;
constexpr double greatestBlur = 3;

/// Where the wheel comes to lie when the pointer is at the middle of this sector.
double restingAngle(int sector) { return 5 * fullTurn - sectorAngle * (sector + 0.5); }

// "count=1" shows the number of the second reward, and an index past the end falls back to the
// last one. The empty list is caught first, because size() - 1 would wrap round there.
std::string captionOf(const FortuneSlot& slot) {
    // Only for a word that was found: npos plus its size would wrap round to a small offset.
    const auto after = [&](std::string_view word) {
        return slot.sign.substr(slot.sign.find(word) + word.size());
    };
    if (slot.sign.find("count=") != std::string::npos) {
        if (slot.rewards.empty()) return {};
        const std::size_t index = std::strtoul(after("count=").c_str(), nullptr, 10);
        const IProduct& prize = *slot.rewards[std::min(index, slot.rewards.size() - 1)];
        return prize.is<InfinityLifeProduct>() ? amountText(prize) : std::to_string(prize.count());
    }
    return slot.sign.find("key=") != std::string::npos ? localized(after("key=")) : slot.sign;
}

void fillSector(Composition2D& sector, const FortuneSlot& slot) {
    auto& prize = sector.child<Composition2D>("rewardConteiner");
    if (slot.rewards.size() == 1) showIcon(prize.child<Composition2D>("item"), slot.rewards.front());
    prize.child("several").setVisible(slot.rewards.size() > 1);
    prize.child("jackpotTxt").setVisible(slot.jackpot);
    prize.child<tarvex::Text2D>("sign").setText(captionOf(slot));
    sector.child("shine").setAlpha(0);
}

}  // namespace

FortuneWheel::FortuneWheel(Composition2D& flower, const std::vector<FortuneSlot>& slots)
    : flower_(&flower), blur_(platform::make<platform::BlurFilter>(0, 0)), angle_(restingAngle(sectors - 1)) {
    for (const FortuneSlot& slot : slots) fillSector(sector(slot.id), slot);
    flower.child("circleRoll.winLines").setAlpha(0);
    show();
}

FortuneWheel::~FortuneWheel() = default;

Composition2D& FortuneWheel::sector(int index) const {
    return flower_->child<Composition2D>("circleRoll.part_" + std::to_string(index));
}

int FortuneWheel::sectorAtPointer() const {
    // Just past zero the quotient floors to -1, and the added round makes that the last sector.
    const int passed = static_cast<int>(std::floor(-flower_->child("circleRoll").rotation() / sectorAngle));
    return (passed + sectors) % sectors;
}

void FortuneWheel::setTargetPart(int index, platform::Callback<> onRest) {
    sector(target_).child("shine").setAlpha(0);
    target_ = index;
    onRest_ = std::move(onRest);
    // A finished spin leaves the angle four to five turns on. Brought back within half a turn of
    // zero it looks the same, and at least 3.5 turns remain to the next stop.
    angle_ = std::remainder(angle_, fullTurn);
    // The stop may lie up to half a sector off the middle; settle takes that out.
    stopAngle_ = restingAngle(index) + sectorAngle * platform::Random::between(-0.5, 0.5);
    phase_ = Phase::slowing;
    ceremony_ = ceremonies().hold();
    everyFrame({this, &FortuneWheel::step});
}

void FortuneWheel::step() {
    const double left = stopAngle_ - angle_;
    if (left < nearEnough) return settle();
    // With 30 radians left, a fortieth is 0.75 and the cap of 0.5 holds; with 10 left it is 0.25.
    // Such shares never use up the way, hence the check against nearEnough.
    speed_ = std::min(MAX_WHEEL_SPEED, left * slowing);
    angle_ += speed_;
    // sectorAtPointer reads the clip, not angle_, so it is asked both before and after show.
    const int before = sectorAtPointer();
    show();
    if (sectorAtPointer() != before) knockPointer();
}

void FortuneWheel::knockPointer() {
    playSound(Sounds::SOUND_MAP_BUTTON_HOVER);
    platform::DisplayObject& pointer = flower_->child("pointer");
    Tween::killAllOf(&pointer);
    pointer.setRotation(-0.42);
    Tween::to(&pointer, 0.6, {{"rotation", 0}}, ease::elasticOut);
}

void FortuneWheel::settle() {
    // step must stop first, as the tween below now moves angle_.
    stopEveryFrame({this, &FortuneWheel::step});
    phase_ = Phase::settling;
    speed_ = 0;
    platform::DisplayObject& lines = flower_->child("circleRoll.winLines");
    lines.setRotation(sectorAngle * target_);
    Tween::to(&lines, 1, {platform::Goal::through("alpha", {0, 1, 0.3, 1, 0})}, ease::linear);
    Tween::to(&sector(target_).child("shine"), 0.5, {{"alpha", 1}}, ease::cubicOut);
    Tween::to(this, 1, {{angle_, restingAngle(target_)}}, ease::cubicInOut)
        ->onUpdate({this, &FortuneWheel::show})
        ->onComplete({this, &FortuneWheel::rest});
}

void FortuneWheel::rest() {
    phase_ = Phase::idle;
    ceremony_.release();
    // Emptied before the call, so that a callback which starts the next spin keeps the one it
    // sets.
    std::exchange(onRest_, {})();
}

void FortuneWheel::show() {
    const double haste = speed_ / MAX_WHEEL_SPEED;
    flower_->child("circleRoll").setRotation(angle_);
    flower_->child("circleRoll.blur").setAlpha(haste);
    blur_->setBlurX(greatestBlur * haste);
    for (int i = 0; i < sectors; ++i) {
        Composition2D& part = sector(i);
        // The prizes hang like the cars of a big wheel.
        part.child("rewardConteiner").setRotation(-angle_ - part.rotation());
        // One filter serves all sectors, and only above a speed of 0.05, a tenth of the greatest.
        part.setFilter(haste > 0.1 ? blur_ : nullptr);
    }
}

}  // namespace game
