#pragma once

#include <string>
#include <string_view>

#include "game/dataBase/common/page_config.h"
#include "platform/facade/facade.h"

namespace game {

struct CommonFields {
    /// Of the client state: seconds until the server's day ends.
    static constexpr std::string_view SECONDS_LEFT_TO_DAY_END = "timeToMidnight";
};

/// Where the game's server is, who the game is in the social network, and which run this is. Registered once
/// a run; it also gives the framework its links. A hosting page's word goes before the game's own settings.
class CommonConfigsProxy final : public platform::Proxy {
public:
    void onRegister() override;

    /// The game server's address, with "/" at its end.
    const std::string& host() const { return host_; }
    const std::string& appId() const { return appId_; }
    const std::string& appGroup() const { return appGroup_; }
    /// Another one for each run.
    const std::string& sessionGuid() const { return sessionGuid_; }
    /// Empty until the player's data brings it.
    const std::string& analyticsServiceKey() const { return analyticsServiceKey_; }
    void setAnalyticsServiceKey(std::string_view key);

    /// The game runs inside a hosting page.
    bool iFrameAvailable() const;
    const PageConfig& page() const { return page_; }
    bool isTester(std::string_view id) const;

    /// The analytics hear of a run once, however often it reloads.
    bool canSendSession = true;

private:
    void readSettings();
    void readPage();

    PageConfig page_;
    std::string host_;
    std::string appId_;
    std::string appGroup_;
    std::string sessionGuid_;
    std::string analyticsServiceKey_;
};

}  // namespace game
