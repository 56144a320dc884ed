#pragma once

#include "game/dataBase/boosters/boosters.h"
#include "tarvex/framework/common/progress.h"

namespace game {

/// The body of "UseBooster". The handle ends when the booster has left the stock.
struct UseBoosterVO final : platform::Object {
    explicit UseBoosterVO(platform::Ref<BoosterItem> booster, platform::Ref<tarvex::Progress> handle = {})
        : boosterItem(std::move(booster)), progress(std::move(handle)) {}

    const platform::Ref<BoosterItem> boosterItem;
    const platform::Ref<tarvex::Progress> progress;
};

/// Takes a used booster out of the stock.
class UseBoosterCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;

private:
    void onUsed(const platform::Value& answer);
};

/// On "UseBooster" and "StartLevel": enters the boosters that are used, or taken along, in the record of the
/// attempt.
class UseBoosterInfoCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
};

}  // namespace game
