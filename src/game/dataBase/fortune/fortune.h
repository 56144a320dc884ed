#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "game/dataBase/data_proxy.h"
#include "game/dataBase/products/products.h"
#include "tarvex/framework/common/progress.h"

namespace game {

/// One sector of the wheel.
struct FortuneSlot {
    /// Its place on the wheel, clockwise from 0.
    int id = 0;
    std::string alias;
    Products rewards;
    bool jackpot = false;
    /// Its caption: "count=" and the index of a reward, "key=" and the key of a text, or the words
    /// themselves.
    std::string sign;
};

/// The wheel of fortune: its sectors, its price, and the player's free spins.
class FortuneProxy final : public DataProxy {
public:
    static constexpr int SLOTS_COUNT = 8;

    void onRegister() override;
    /// Reads "fortuna".
    void updateData(const platform::Value& data);

    /// The wheel is whole, and the player is beyond the level that brings it.
    bool isEnable() const;
    const std::string& afterLevel() const { return afterLevel_; }

    /// All eight, or none.
    const std::vector<FortuneSlot>& generateSlotsList() const { return slots_; }
    const FortuneSlot* getSlotByAlias(std::string_view alias) const;
    /// What the last spin has drawn; null when there was none, or it named no slot.
    const FortuneSlot* lastTarget() const { return getSlotByAlias(rolled_); }

    /// Of the next spin: 0 while he has free ones.
    double spinCost() const { return freeSpins_ > 0 ? 0 : spinCost_; }
    double spinCost2() const { return spinCost_; }
    int getFreeSpinsCount() const { return freeSpins_; }

private:
    void readSlots(const platform::Value& slots);

    std::vector<FortuneSlot> slots_;
    std::string afterLevel_;
    std::string rolled_;
    double spinCost_ = 0;
    int freeSpins_ = 0;
};

/// The body of "RequestFortuneSpin". The handle ends when `lastTarget` is known, and fails when the spin is
/// refused. "DataUpdated" is left to the sender, for when the wheel has come to rest.
struct RequestFortuneSpinVO final : platform::Object {
    explicit RequestFortuneSpinVO(platform::Ref<tarvex::Progress> progress = {}, bool adv = false)
        : dsProgress(std::move(progress)), dsAdv(adv) {}

    const platform::Ref<tarvex::Progress> dsProgress;
    /// A video has paid for it.
    const bool dsAdv;
};

}  // namespace game
