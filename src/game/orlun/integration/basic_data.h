#pragma once

#include <array>
#include <string>
#include <string_view>

#include "platform/core/value.h"

namespace game {

struct SocialNetworkTypes {
    enum Code { GAG, VKONTAKTE, MOY_MIR, ODNOKLASSNIKI, FACEBOOK, NASHA_KLASA, YAHOO_MOBAGE, QZONE };
    static constexpr std::array<std::string_view, 8> names{
        "Gag", "Vkontakte", "Moy Mir", "Odnoklassniki", "Facebook", "Nasha Klasa", "Yahoo Mobage", "QZone"};
    static constexpr std::array<std::string_view, 8> shortNames{"GAG", "VK", "MM", "OK",
                                                                "FB",  "NK", "YM", "QZ"};
};

/// The locales that a page reports.
struct Languages {
    static constexpr std::string_view RU = "ru_RU";
    static constexpr std::string_view EN = "en_EN";
    static constexpr std::string_view JA = "ja_JA";
    static constexpr std::string_view CN = "cn_CN";
};

struct AuthenticationData {
    std::string key;
    std::string sig;
};

/// How the player has come to the game.
struct ReferrerData {
    enum Source {
        REFER_SOURCE_UNKNOWN = -1,
        REFER_SOURCE_INVITATION,
        REFER_SOURCE_NOTIFICATION,
        REFER_SOURCE_WALL
    };

    std::string referrer;
    int source = REFER_SOURCE_UNKNOWN;
    platform::Value customData;
};

/// What the page tells at the start: the network, the player, and the network's limits. A limit of 0 is none.
struct BasicData {
    int INVITE_MESSAGE_LENGTH = 120;
    int INVITE_TARGETS_COUNT = 100;
    int NOTIFICATION_MESSAGE_LENGTH = 100;
    int NOTIFICATION_TARGETS_COUNT = 100;
    int POST_MESSAGE_LENGTH = 100;
    int FRIENDS_COUNT = 100;
    int PROFILE_REQUESTS_DELAY = 500;  // ms between two batches
    int PROFILE_REQUESTS_COUNT = 100;  // ids in one batch

    platform::Value postGraphicLinks;
    int SNType = SocialNetworkTypes::GAG;
    AuthenticationData authData;
    std::string viewerID = "tester";
    std::string locale = "test";
    platform::Value currency = platform::Value::object();
    ReferrerData referrerData;
};

}  // namespace game
