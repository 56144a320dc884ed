/*
 * Takes the daily gifts from each client state; one without a "dailyBonus" object leaves the
 * earlier offer standing, one with it replaces the whole row.
 */
#include "game/dataBase/dailyBonus/daily_bonus.h"

namespace game {

using platform::Value;

namespace {

struct UpdateDailyBonusDataCommand final : UpdateCommand<DailyBonusProxy> {};

DailyBonusData readDay(const Value& entry) {
    reportUnknownKeys(entry, "DailyBonusParser", {"day", "rewards"});
    DailyBonusData day{entry.integer("day"), {}};
    for (const Value& reward : entry["rewards"].items()) {
        // A reward that cannot be read is left out, so a day may list fewer than were sent.
        if (auto product = readReward(reward, true)) day.listRewards.push_back(std::move(product));
    }
    return day;
}

}  // namespace

void DailyBonusProxy::onRegister() { onTransfer<UpdateDailyBonusDataCommand>(); }

void DailyBonusProxy::updateData(const Value& data) {
    readCount(data["game_config"], "dailymin", minLevel_);
    const Value& offer = data["dailyBonus"];
    if (!offer.isObject()) return;
    // Nothing here clears it again.
    dailyTake_ = true;
    reportUnknownKeys(offer, "DailyBonusParser", {"day", "days"});
    readCount(offer, "day", day_);
    days_.clear();
    for (const Value& entry : offer["days"].items()) days_.push_back(readDay(entry));
}

}  // namespace game
