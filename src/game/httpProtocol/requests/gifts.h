#pragma once

#include "game/httpProtocol/request.h"

// The daily bonus, the wheel of fortune and the toucans. The device answers all three.

namespace game {

/// Takes the bonus that the last login has offered.
struct RequestDailyBonus final : KeyedRequest {
    static constexpr std::string_view NAME = "daily";

    RequestDailyBonus() : KeyedRequest(NAME) {}
    platform::Value response(const platform::Value& answer) override;
};

/// Pays it, once; the next push tells the server. Without a bonus to take the answer is empty.
class RequestDailyOffline final : public OfflineRequestBase {
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};

/// One spin; {"Adv": true} when a video has paid for it.
struct RequestFortune final : KeyedRequest {
    static constexpr std::string_view NAME = "fortune";
    // In the answer, beside the rewards: the slot, and what the player has then
    static constexpr const char* ROLL_TARGET = "rolled";
    static constexpr const char* COINS = "coins";
    static constexpr const char* SPINS = "fortuna_spins";

    RequestFortune() : KeyedRequest(NAME) {}
    platform::Value response(const platform::Value& answer) override;
};

/// Takes a free spin or the price, draws a slot by the rates, and pays what it holds.
class RequestFortuneOffline final : public OfflineRequestBase {
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};

/// Takes the gift of a toucan.
struct RequestTucanRewardGet final : KeyedRequest {
    static constexpr std::string_view NAME = "tucanRewardGet";
    static constexpr const char* ALIAS = "alias";  // of the level that opens it

    RequestTucanRewardGet() : KeyedRequest(NAME, {ALIAS}) {}
    platform::Value response(const platform::Value& answer) override;
};

/// Pays it, once. For a toucan that is unknown or has flown the answer is empty.
class RequestTucanRewardGetOffline final : public OfflineRequestBase {
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};

}  // namespace game
