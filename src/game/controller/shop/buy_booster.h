#pragma once

#include <string>
#include <string_view>

#include "game/dataBase/shop/shop_items.h"
#include "platform/facade/facade.h"
#include "tarvex/framework/common/progress.h"

namespace game {

struct BuyPlacement {
    static constexpr std::string_view START_LEVEL_WINDOW = "StartLevelWindow";
    static constexpr std::string_view IN_GAME = "InGame";
};

/// The body of "BuyBooster". The handle ends, without data, however the purchase has ended.
struct BuyBoosterVO final : platform::Object {
    BuyBoosterVO(platform::Ref<BoosterShopItem> boosterShopItem, std::string_view where,
                 platform::Ref<tarvex::Progress> handle = {})
        : item(std::move(boosterShopItem)), placement(where), progress(std::move(handle)) {}

    const platform::Ref<BoosterShopItem> item;
    const std::string placement;
    const platform::Ref<tarvex::Progress> progress;
};

/// Buys boosters for coins. Who has too few is shown the bank.
class BuyBoosterCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;

private:
    void onAnswer(const platform::Value& answer);
    void record() const;
    void finish();

    platform::Ref<BuyBoosterVO> order_;
};

/// The body of "BuyItem". The handle ends with the answer as its user data.
struct BuyItemVO final : platform::Object {
    explicit BuyItemVO(platform::Ref<tarvex::Progress> handle = {}) : progress(std::move(handle)) {}

    const platform::Ref<tarvex::Progress> progress;
};

/// Asks the shop before a level without naming an item.
class BuyItemCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
};

}  // namespace game
