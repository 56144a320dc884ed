#pragma once

#include <string>
#include <string_view>

#include "game/dataBase/friends/friends.h"
#include "game/dataBase/friends/social_records.h"
#include "tarvex/framework/common/progress.h"

// The bodies of the notifications in `SocialCommands`. Screens need not make them: see reach_friends.h.

namespace game {

/// The handle ends when the profile and the friends are known, or have failed to come.
struct InitSocialApiVO final : platform::Object {
    explicit InitSocialApiVO(platform::Ref<tarvex::Progress> handle = {}) : progress(std::move(handle)) {}

    const platform::Ref<tarvex::Progress> progress;
};

struct PostToWallVO final : platform::Object {
    PostToWallVO(std::string_view text, std::string_view image, std::string_view why)
        : message(text), imageURL(image), reason(why) {}

    const std::string message;
    const std::string imageURL;  // only a hosting page shows it
    const std::string reason;    // one of `PostReason`
};

/// The handle ends with a list of replies, one for each dialog that was shown: {"result": "success" or
/// "cancel", "recipients": ids}, on a device also with the ids as "to".
struct SendNotificationVO final : platform::Object {
    SendNotificationVO(std::string_view text, std::string_view why, FriendList friends = {},
                       platform::Ref<tarvex::Progress> handle = {})
        : message(text), reason(why), targets(std::move(friends)), progress(std::move(handle)) {}

    void addFriend(FriendData* one) { targets.emplace_back(one); }
    void addFriends(const FriendList& more) { targets.insert(targets.end(), more.begin(), more.end()); }
    SocialIds targetIds() const {
        SocialIds ids;
        for (const auto& one : targets) {
            if (one) ids.push_back(one->id());
        }
        return ids;
    }

    const std::string message;
    const std::string reason;  // one of `SendType`, or empty
    FriendList targets;
    const platform::Ref<tarvex::Progress> progress;
};

/// The body of "SEND_INVITE", and of the hosting page's calls.
struct PostVO final : platform::Object {
    std::string message;
    std::vector<std::string> messages;  // one for each target
    std::string image;
    SocialIds targets;
    platform::Value addition = platform::Value::object();
    bool isAnswered = false;  // the page has replied to all that was sent of it
};

/// The body of "GET_ONE_FRIEND_INFO". The handle ends when the friends' model has what was found, and fails
/// when the network does not answer.
struct AddFriendVO final : platform::Object {
    explicit AddFriendVO(SocialIds friends = {}, platform::Ref<tarvex::Progress> handle = {})
        : targets(std::move(friends)), progress(std::move(handle)) {}

    const SocialIds targets;
    const platform::Ref<tarvex::Progress> progress;
};

}  // namespace game
