#pragma once

#include "game/httpProtocol/request.h"

namespace game {

/// Takes the chest of an episode: {"key", "alias"}.
class RequestChestRewardGet final : public HTTPRequestBase {
public:
    static constexpr std::string_view NAME = "chest";
    static constexpr std::string_view ALIAS = "alias";

    RequestChestRewardGet() : HTTPRequestBase(NAME) {}
    platform::Value packing(const platform::Value& data) const override;
    platform::Value response(const platform::Value& answer) override;
};

/// Pays a chest's rewards, once. For a chest that is unknown or taken the answer is empty.
class RequestChestRewarGetOffline final : public OfflineRequestBase {
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};

}  // namespace game
