#pragma once

#include <string>
#include <string_view>

#include "platform/core/value.h"

namespace game {

/// Every address outside the machine, and the keys of the services there. They are values of "config.json"
/// and empty as delivered; a server named at the start (the launch parameter "server") takes the place of
/// all addresses, and "offline" empties them. A hosting page names `HOST` and `APPLICATION_PAGE` itself.
/// Nothing is sent to an empty one.
struct Outside {
    struct Address {
        std::string_view setting;
        std::string_view onServer;
    };
    /// With "/" at its end. The requests' paths follow it, and the probes of the connection ask it.
    static constexpr Address HOST{"host", ""};
    /// "inforeward?device=" follows it.
    static constexpr Address SUPPORT{"supportUrl", "support/"};
    /// "upload.php" and "upload_sup.php" follow it.
    static constexpr Address LOGS{"logUrl", "logs/"};
    static constexpr Address INSTALL_VALIDATION{"installValidationUrl", "logs/install"};
    static constexpr Address PRIVACY_REQUESTS{"privacyRequestUrl", "gdpr/opengdpr_requests"};

    static constexpr Address APPLICATION_PAGE{"applicationUrl", "pages/game"};
    static constexpr Address TERMS_PAGE{"termsUrl", "pages/terms"};
    static constexpr Address PRIVACY_PAGE{"privacyUrl", "pages/privacy"};
    static constexpr Address COMMUNITY_PAGE{"groupFB", "pages/community"};
    /// The pages of groups on two networks; a group's id follows.
    static constexpr Address VK_GROUPS{"groupsVK", "pages/community/"};
    static constexpr Address OK_GROUPS{"groupsOK", "pages/community/"};
    /// An application's identifier follows it.
    static constexpr Address STORE_PAGES{"storeUrl", "pages/store/"};
    /// The reason of a post and ".html" follow it.
    static constexpr Address POST_PAGES{"fbPostLink", "pages/posts/"};

    /// The address with `rest` behind it; empty when there is none.
    static std::string url(const Address& address, std::string_view rest = {});
    /// Opens it in the browser; false when there is no such page or no browser.
    static bool open(const Address& page, std::string_view rest = {});
    /// A value of "config.json". The services start before the framework has loaded that file.
    static std::string setting(std::string_view key);
    /// The hosting page's own values; absent without a page, or when what it says is no JSON.
    static platform::Value pageConfig();
};

}  // namespace game
