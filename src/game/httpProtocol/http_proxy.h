#pragma once

#include <deque>
#include <string>
#include <string_view>

#include "platform/facade/facade.h"

namespace game {

/// Chooses the road of a "Request": the server's when the sender allows it and it can be reached, else the
/// local one.
class RequestRouterCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
};

/// The road to the game's server: one request on the wire at a time, in the order of their coming. It lives
/// through reloads, so that no purchase is forgotten on its way.
class HTTPProxy final : public platform::Proxy {
public:
    void onRegister() override;
    void dispose() override;

    /// With "/" at its end; empty when the game has no server.
    const std::string& server() const { return server_; }
    /// Below the server's address; empty for a request that the settings do not know.
    std::string getPath(std::string_view name) const;

    /// Calls `start` when the road is free. It is taken until `requestComplete`.
    void tryRequest(platform::Callback<> start);
    void requestComplete();
    void logErrorCode(const std::string& code) const;

private:
    std::string server_;
    bool inFlight_ = false;
    std::deque<platform::Callback<>> waiting_;
};

}  // namespace game
