#pragma once

#include <map>
#include <string>
#include <string_view>

#include "platform/core/value.h"

namespace platform {

/// Records how the game is played. Nothing is answered, and no failure reaches the game.
class AnalyticsService {
public:
    /// Amounts by name: "soft/gold".
    using Resources = std::map<std::string, int>;

    struct Profile {
        std::string name;
        std::string photo;
        int gender = 0;  // 1 male, 2 female
        int age = 0;
    };

    virtual ~AnalyticsService() = default;

    virtual void setUserId(std::string_view id) = 0;
    /// 0 off, 1 on.
    virtual void setLogLevel(int level) = 0;
    virtual void start(std::string_view appKey, std::string_view secretKey) = 0;

    /// The parameters are an object of texts and numbers.
    virtual void customEvent(std::string_view name, const Value& parameters) = 0;
    /// The source may be empty.
    virtual void progressionStart(std::string_view location, std::string_view source, int difficulty) = 0;
    virtual void progressionEnd(std::string_view location, bool success, const Resources& earned,
                                const Resources& spent) = 0;
    virtual void levelUp(int level, const Resources& resources) = 0;
    virtual void realPayment(std::string_view orderId, double price, std::string_view productId,
                             std::string_view currencyCode) = 0;
    virtual void inAppPurchase(std::string_view id, std::string_view type, int amount,
                               const Resources& spent) = 0;
    virtual void socialConnect() = 0;
    virtual void socialPost(std::string_view reason) = 0;
    virtual void userProfile(const Profile& profile) = 0;
    virtual void tutorialStep(int step) = 0;
};

}  // namespace platform
