#pragma once

#include "game/httpProtocol/request.h"

namespace game {

/// The login. Its answer holds all that the game knows of the player.
class RequestAuth : public HTTPRequestBase {
public:
    static constexpr std::string_view NAME = "auth";
    RequestAuth() : HTTPRequestBase(NAME) {}

    platform::Value packing(const platform::Value& data) const override;
    platform::Value response(const platform::Value& answer) override;
};

/// The login at the game's server. Its answer stays as it is: it goes into the merge, not to the proxies.
class RequestServerAuth final : public RequestAuth {
public:
    platform::Value response(const platform::Value& answer) override { return answer; }
};

/// Builds the login answer from the local state, and makes a new player where there is none. After a merge it
/// is given the server's answer, and passes on what only a server knows: the daily bonus, messages, the key.
class RequestAuthOffline final : public OfflineRequestBase {
public:
    /// The login answer of a new player. What the state does not know keeps the value that it has there.
    static constexpr std::string_view TEMPLATE = "offline/first_auth.json";
    RequestAuthOffline() : OfflineRequestBase(Trace::answer) {}

private:
    platform::Value answer(const platform::Value& given, OfflineProxy& state) override;
};

/// The rules data.
class RequestConfigs final : public HTTPRequestBase {
public:
    static constexpr std::string_view NAME = "configs";
    RequestConfigs() : HTTPRequestBase(NAME) {}
};

class RequestConfigsOffline final : public OfflineRequestBase {
public:
    static constexpr std::string_view RULES = "offline/cms.json";
    RequestConfigsOffline() : OfflineRequestBase(Trace::nothing) {}

private:
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};

/// Entries of the bank as the rules data and the server write them, in the form that the shop reads.
platform::Value translateBankEntries(const platform::Value& entries);

}  // namespace game
