#pragma once

#include "game/httpProtocol/request.h"

namespace game {

/// A booster was used in a level and leaves the stock. Its data: {"alias"}.
struct RequestUse final : KeyedRequest {
    static constexpr std::string_view NAME = "inventoryUse";
    RequestUse() : KeyedRequest(NAME, {"alias"}) {}

    platform::Value response(const platform::Value& answer) override;
};

class RequestUseOffline final : public OfflineRequestBase {
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};

}  // namespace game
