#pragma once

#include "game/httpProtocol/request.h"

namespace game {

/// Settles the second task of the moon's lock: {"key", "type"}. The answer has "coins" and the "level" that
/// is open now.
class RequestMoonUnlock final : public HTTPRequestBase {
public:
    static constexpr std::string_view NAME = "moonunlock";
    static constexpr std::string_view AUTH_KEY = "key";
    static constexpr std::string_view UNLOCK_TYPE = "type";
    static constexpr std::string_view UNLOCK_BY_FRIEND = "friend";
    static constexpr std::string_view UNLOCK_BY_COINS = "coin";
    static constexpr std::string_view LEVEL = "level";
    static constexpr std::string_view COINS = "coins";

    RequestMoonUnlock() : HTTPRequestBase(NAME) {}
    /// Any other type than the two is sent as null.
    static platform::Value prepareRequestData(const std::string& authKey, std::string_view unlockType);
    platform::Value packing(const platform::Value& data) const override;
    platform::Value response(const platform::Value& answer) override;
};

/// Takes the price and opens the next level; the sender has looked into the wallet. A friend's help comes
/// with his message, so that type changes nothing here.
class RequestMoonUnlockOffline final : public OfflineRequestBase {
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};

}  // namespace game
