#pragma once

#include <string_view>

#include "platform/facade/facade.h"
#include "tarvex/utils/dispatcher.h"

namespace game {

/// Where the commands of the hosting page wait for each other's replies. Registered by the page's start-up,
/// and never on a device.
class SocialModuleMediator final : public platform::Mediator {
public:
    using Listener = platform::Callback<const platform::Body&>;

    void onRegister() override;
    void dispose() override;

    void addResponceListener(const Listener& listener, std::string_view notificationName);
    void removeResponceListener(const Listener& listener, std::string_view notificationName);
    /// Calls all who wait under this name, and forgets them.
    void response(std::string_view notificationName, const platform::Body& body);

    /// The pictures for wall posts by their names ("postIcon_daily"), once the page has told them.
    platform::Value postGraphicLinksObj;
    /// The bridge to the page, which lives as long as this does.
    platform::Ref<platform::Object> bridge;

private:
    void respond(const platform::Notification& notification);
    void passOn(const platform::Notification& notification);

    tarvex::Dispatcher<const platform::Body&> waiting_;
};

/// On "NOTIFICATION_COMPLETE".
class NotificationCompleteCommand final : public platform::SimpleCommand {
public:
    void execute(const platform::Notification& notification) override;
};

}  // namespace game
