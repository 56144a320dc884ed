#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "game/orlun/integration/payment_params.h"
#include "game/orlun/integration/social_profile.h"

// What the game asks of the page, and what comes back.

namespace game {

struct WallPostData {
    std::string message;
    std::string url;  // of the picture
};
using ActivityPostData = WallPostData;

struct FBStoriesData {
    /// Both types must be given.
    FBStoriesData(std::string action, std::string object, platform::Value basicProperties,
                  const platform::Value& customProperties = {});

    std::string actionType;
    std::string objectType;
    platform::Value properties;
};

class FBPermissions {
public:
    enum Permission {
        USER_BIRTHDAY = 3,
        USER_LOCATION,
        PUBLISH_ACTIONS,
        USER_FRIENDS,
        PUBLIC_PROFILE,
        RELIGION = 9
    };
    static constexpr std::size_t COUNT = 8;

    /// A list of at least `COUNT` numbers; above 0 is granted.
    explicit FBPermissions(platform::Value permissionsMask);
    bool hasPemission(Permission permission) const { return mask_.at(permission).asNumber() > 0; }

private:
    platform::Value mask_;
};

/// The names under which the answers that bring something are raised.
struct SocialReplies {
    static constexpr std::string_view PROFILES = "USER_REQUEST_RESPONSE";
    static constexpr std::string_view FRIENDS = "FRIENDS_REQUEST_RESPONSE";
    static constexpr std::string_view APP_FRIENDS = "INVITED_FRIENDS_REQUEST_RESPONSE";
    static constexpr std::string_view INVITABLE_FRIENDS = "INVITABLE_FRIENDS_REQUEST_RESPONSE";
    static constexpr std::string_view INVITATION = "INVITATION_RESPONSE";
    static constexpr std::string_view NOTIFICATION = "NOTIFICATION_RESPONSE";
    static constexpr std::string_view GROUPS = "GROUPS_RESPONSE";
    static constexpr std::string_view LIKE_LIST = "LIKE_LIST_RESPONSE";
    static constexpr std::string_view REQUEST_ERROR = "REQUEST_ERROR";
};

/// An answer of the page. Everybody hears the same one, and nobody can change it.
struct SocialEvent {
    static constexpr std::string_view WALL_POST_SUCCEEDED = "WALL_POST_SUCCEEDED";
    static constexpr std::string_view WALL_POST_CANCELED = "WALL_POST_CANCELED";
    static constexpr std::string_view PAYMENT_SUCCESS = PaymentResult::SUCCEEDED;
    static constexpr std::string_view PAYMENT_CANCELED = PaymentResult::CANCELED;
    static constexpr std::string_view FB_STORY_POST_SUCCEEDED = "FB_STORY_POST_SUCCEEDED";
    static constexpr std::string_view FB_STORY_POST_CANCELED = "FB_STORY_POST_CANCELED";
    static constexpr std::string_view OK_STATUS_POST_SUCCEEDED = "OK_STATUS_POST_SUCCEEDED";
    static constexpr std::string_view OK_STATUS_POST_CANCELED = "OK_STATUS_POST_CANCELED";
    static constexpr std::string_view VK_ADD_BUTTON_SUCCEEDED = "VK_ADD_BUTTON_SUCCEEDED";
    static constexpr std::string_view VK_ADD_BUTTON_CANCELED = "VK_ADD_BUTTON_CANCELED";

    /// Why a request to friends has not gone out.
    static constexpr std::string_view FAIL_REASON_ERROR = "error";
    static constexpr std::string_view FAIL_REASON_USER = "user";
    static constexpr std::string_view FAIL_REASON_ACCESS = "access";
    static constexpr std::string_view FAIL_REASON_NONE = "none";

    /// As the game's other features read it: "type", "requestId", "additional", and what its kind brings
    /// ("friendsIds", "groupsList", "likeList", or "result", "reason" and "recipients").
    platform::Value data() const;

    std::string_view type;
    int requestId = 0;
    /// The caller's own object, back from the page.
    platform::Value additional{};
    /// Friends, groups, likes or recipients.
    SocialIds ids{};

    // Of an invitation or a request to friends.
    std::string result{};
    std::string reason{};

    // Of `SocialReplies::PROFILES`: the cache's own records.
    SocialProfiles profiles{};

    // Of `SocialReplies::REQUEST_ERROR`.
    std::string methodName{};
    std::vector<std::string> messages{};
};

/// Writes into the hosting page.
struct ExternalLogger {
    /// To the browser's console; without a page, to the log.
    static void logToConsole(const platform::Value& data);
    static void logToDiv(std::string_view id, std::string_view data, bool wipe = true);
};

}  // namespace game
