#pragma once

#include "platform/services/analytics_service.h"
#include "platform/services/attribution.h"
#include "platform/services/practice/stand_in.h"

// Both write what they are told into a file among the player's data, a line for each call; never their keys.

namespace platform {

class PracticeAnalytics final : public AnalyticsService, private StandIn {
public:
    PracticeAnalytics() : StandIn("analytics") {}

    void setUserId(std::string_view id) override { record("user", id); }
    void setLogLevel(int level) override { record("logLevel", level); }
    void start(std::string_view, std::string_view) override { record("start"); }

    void customEvent(std::string_view name, const Value& parameters) override;
    void progressionStart(std::string_view location, std::string_view source, int difficulty) override;
    void progressionEnd(std::string_view location, bool success, const Resources& earned,
                        const Resources& spent) override;
    void levelUp(int level, const Resources& resources) override;
    void realPayment(std::string_view orderId, double price, std::string_view productId,
                     std::string_view currencyCode) override;
    void inAppPurchase(std::string_view id, std::string_view type, int amount,
                       const Resources& spent) override;
    void socialConnect() override { record("socialConnect"); }
    void socialPost(std::string_view reason) override { record("socialPost", reason); }
    void userProfile(const Profile& profile) override;
    void tutorialStep(int step) override { record("tutorialStep", step); }
};

class PracticeAttribution final : public Attribution, private StandIn {
public:
    PracticeAttribution() : StandIn("attribution") {}

    void setDebug(bool on) override { record("debug", on); }
    void start(std::string_view developerKey) override;
    void event(std::string_view name, std::string_view value) override;
    // Just reads, for a const method cannot call keptId, which draws and saves an id. The text is
    // empty until that has happened, in this run or in an earlier one whose file the constructor
    // has read.
    std::string deviceUid() const override { return kept().text("id"); }
};

}  // namespace platform
