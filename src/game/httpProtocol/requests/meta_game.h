#pragma once

#include "game/httpProtocol/request.h"

namespace game {

/// Repairs one thing on a map: {"key", "alias"}.
struct RequestMetaQuestDone final : HTTPRequestBase {
    static constexpr std::string_view NAME = "metadone";
    RequestMetaQuestDone() : HTTPRequestBase(NAME) {}
    platform::Value packing(const platform::Value& data) const override { return data; }
    platform::Value response(const platform::Value& answer) override;
};

/// Takes the feathers and pays the rewards, once. Whether there are enough is the sender's matter: the
/// tutorial repairs without them. For an unknown thing the answer is empty.
class RequestMetaQuestDoneOffline final : public OfflineRequestBase {
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};

/// Buys the pack of feathers for coins.
struct RequestBuyFeathersMoney final : HTTPRequestBase {
    static constexpr std::string_view NAME = "buyfeathers";
    // In the answer: what the player has then
    static constexpr const char* FEATHERS = "feather";
    static constexpr const char* COINS = "coins";
    RequestBuyFeathersMoney() : HTTPRequestBase(NAME) {}
    platform::Value packing(const platform::Value& data) const override { return data; }
    platform::Value response(const platform::Value& answer) override;
};

class RequestBuyFeathersMoneyOffline final : public OfflineRequestBase {
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};

}  // namespace game
