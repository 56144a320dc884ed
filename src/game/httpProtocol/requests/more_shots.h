#pragma once

#include "game/httpProtocol/request.h"

namespace game {

/// More shots for coins. Takes {"key", "alias": the mode of the shop's item, "attempt"}, and answers the
/// coins that are left and the next attempt, or "NoMoney".
struct RequestBuyOutBubbles final : HTTPRequestBase {
    static constexpr std::string_view NAME = "byTurn";
    RequestBuyOutBubbles() : HTTPRequestBase(NAME) {}

    platform::Value packing(const platform::Value& data) const override;
    platform::Value response(const platform::Value& answer) override;
};

class RequestBuyOutBubblesOffline final : public OfflineRequestBase {
public:
    RequestBuyOutBubblesOffline() : OfflineRequestBase(Trace::saveOnly) {}

private:
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};

}  // namespace game
