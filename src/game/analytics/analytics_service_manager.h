#pragma once

#include <memory>
#include <string_view>

#include "platform/facade/notification.h"

namespace platform {
class AnalyticsService;
}

namespace game {

class BuyInfo;
struct LoadingAddition;

/// Puts the game's events into the words of the analytics service. It keeps nothing: whatever it reports
/// beside an event's own data it reads from the proxies.
class AnalyticsServiceManager final {
public:
    static constexpr std::string_view DEFAULT_REAL = "USD";

    /// Starts the service.
    explicit AnalyticsServiceManager(std::shared_ptr<platform::AnalyticsService> service);

    /// Hears of every event. A level that its author tries out reports nothing here.
    void sendAnalytics(const platform::Body& collectedData, std::string_view event);

    bool logEnable() const { return logEnable_; }
    void setLogEnable(bool enable);

    void socialNetworkPost(std::string_view reason);
    /// -1 comes before the first step, and -2 after the last.
    void tutorialDone(int step);
    void loadingInfo(const LoadingAddition& info);
    void episodeUnlock(std::string_view episodeAlias, std::string_view unlockMethod);
    void advParams(std::string_view advType);

private:
    void connectToSocialNetwork();
    void levelStart();
    void levelFinish(const platform::Value& data);
    void customLevelEvent(std::string_view eventName, bool isWin = true);
    void buy(const BuyInfo& purchase);

    std::shared_ptr<platform::AnalyticsService> service_;
    bool logEnable_ = false;
};

}  // namespace game
