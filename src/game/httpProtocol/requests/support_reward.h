#pragma once

#include "game/httpProtocol/request.h"

namespace game {

/// Asks the support service what it has granted to this device, and pays that into the local state. There is
/// no local rule. The sender gets {"updateData": the client state, or {"error"}; "originalData": what was
/// paid}.
struct RequestSupportInfoReward final : HTTPRequestBase {
    static constexpr std::string_view NAME = "supportInfoReward";
    static constexpr std::string_view UPDATE_DATA = "updateData";
    static constexpr std::string_view ORIGINAL_DATA = "originalData";
    RequestSupportInfoReward() : HTTPRequestBase(NAME) {}

    std::string path() const override;
    platform::Value response(const platform::Value& answer) override;
};

}  // namespace game
