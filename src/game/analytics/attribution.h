#pragma once

#include <string>
#include <string_view>

#include "platform/facade/facade.h"

namespace game {

/// The service that finds out where players have heard of the game, and which of them stay. On a device
/// without it nothing happens.
class AttributionManager {
public:
    static constexpr std::string_view FIRST_BUY = "first_buy";

    static void init();
    /// Empty when the service knows no id of this device.
    static std::string attributionUID();

    static void trackEvent(std::string_view name, std::string_view value = {});
    /// Takes {"itemId", "price", "orderId"}.
    static void trackInAppPurchase(const platform::Value& data);
    static void levelAchieved(int value = 2);

    /// Asks the service for the data that it keeps of the player: when he is online and has accepted the
    /// terms, and until it has taken the request.
    static void sendPrivacyRequest();
};

/// On "attributionValidation": reports the install to the log server, until that has confirmed it.
class AttributionValidationCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;

private:
    void onAnswer(std::string_view text);
    void retire();
};

}  // namespace game
