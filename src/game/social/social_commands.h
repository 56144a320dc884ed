/*
 * Names the notifications by which the game and its social networks talk to each other.
 * SocialCommands holds the names that screens and shared code send or hear, ApiCommands those of
 * the hosting page's commands, a few of which a device serves as well. Many come in pairs, a
 * request and its "complete" or "loaded" reply. Sender and listener meet only through the text, so
 * both must use the same constant.
 */
#pragma once

#include <string_view>

namespace game {

/// The notifications that both ways to a social network serve: the device's own, and the hosting page's.
struct SocialCommands {
    static constexpr std::string_view INIT_SOCIAL_API = "InitSocialAPI";
    static constexpr std::string_view INIT_SOCIAL_MOB_API = "InitSocialMobApi";
    // ApiCommands has a constant of this name too, but with the text "PLAYER_INFO_LOADED". Whoever
    // listens to one does not hear the other; the same goes for the friends and the lists.
    static constexpr std::string_view PLAYER_INFO_LOADED = "playerInfoLoaded";
    static constexpr std::string_view FRIENDS_INFO_LOADED = "friendsInfoLoaded";

    // The body is a PostToWallVO, as sharePost makes it.
    static constexpr std::string_view POST_TO_WALL = "postToWall";
    static constexpr std::string_view POST_TO_WALL_COMPLETE = "postToWallComplete";
    /// The "type" in the body of "postToWallComplete" when the post was made.
    static constexpr std::string_view WALL_POST_SUCCEEDED = "WALL_POST_SUCCEEDED";
    static constexpr std::string_view SEND_POST_OPEN_GRAPH = "sendPostOpenGraph";
    // The body is a SendNotificationVO. sendToFriends first asks whether a command is registered
    // under this name, and without one reports that nobody was reached.
    static constexpr std::string_view SEND_NOTIFICATION = "sendSocialNotification";
    static constexpr std::string_view SEND_NOTIFICATION_COMPLETE = "sendNotificationComplete";

    // The body is a Progress handle or nothing. On a device the handle ends with whether the
    // player is in the group, and the complete notification carries the reply's data.
    static constexpr std::string_view PLAYER_GROUPS_INFO = "playerGroupsInfo";
    static constexpr std::string_view PLAYER_GROUPS_INFO_COMPLETE = "playerGroupsInfoComplete";
    static constexpr std::string_view PLAYER_ADDBUTTON_INFO = "playerAddButtonInfo";
    static constexpr std::string_view GET_LIKE_LIST = "getLikeList";
    static constexpr std::string_view GET_LIKE_LIST_COMPLETE = "getLikeListComplete";
    static constexpr std::string_view GET_REPOST_LIST = "getRepostList";
    static constexpr std::string_view GET_REPOST_LIST_COMPLETE = "getRepostListComplete";
};

/// The notifications of the hosting page's commands. Invitations, the look-up of a friend and the picture
/// behind a dialog are served on a device, too.
struct ApiCommands {
    static constexpr std::string_view INIT_API = "INIT_API";
    static constexpr std::string_view PLAYER_INFO_LOADED = "PLAYER_INFO_LOADED";
    static constexpr std::string_view GET_FRIENDS_INFO = "GET_FRIENDS_INFO";
    static constexpr std::string_view FRIENDS_INFO_LOADED = "FRIENDS_INFO_LOADED";
    // The body is an AddFriendVO or nothing. On a device the reply below carries no body: the
    // friends that were found are already in the model by then.
    static constexpr std::string_view GET_ONE_FRIEND_INFO = "GET_ONE_FRIEND_INFO";
    static constexpr std::string_view GET_ONE_FRIEND_INFO_COMPLETE = "GET_ONE_FRIEND_INFO_COMPLETE";

    static constexpr std::string_view GET_GROUPS_INFO = "GET_GROUPS_INFO";
    static constexpr std::string_view GET_GROUPS_INFO_COMPLETE = "GET_GROUPS_INFO_COMPLETE";
    static constexpr std::string_view GET_ADDBUTTON_INFO = "GET_ADDBUTTON_INFO";
    static constexpr std::string_view GET_LIKE_LIST = "GET_LIKE_LIST";
    static constexpr std::string_view GET_LIKE_LIST_COMPLETE = "GET_LIKE_LIST_COMPLETE";
    static constexpr std::string_view GET_REPOST_LIST = "GET_REPOST_LIST";
    static constexpr std::string_view GET_REPOST_LIST_COMPLETE = "GET_REPOST_LIST_COMPLETE";

    static constexpr std::string_view SEND_WALLPOST = "SEND_WALLPOST";
    // SocialModuleMediator passes this on to its waiting listeners without forgetting them, unlike
    // NOTIFICATION_COMPLETE, which calls each of them once.
    static constexpr std::string_view WALL_POST_COMPLETE = "WALL_POST_COMPLETE";
    static constexpr std::string_view SEND_FB_POST_OPEN_GRAPH = "SEND_FB_POST_OPEN_GRAPH";
    static constexpr std::string_view SEND_NOTIFICATIONS = "SEND_NOTIFICATIONS";
    static constexpr std::string_view NOTIFICATION_COMPLETE = "NOTIFICATION_COMPLETE";
    // The body is a PostVO with the message and the targets, who may be none.
    static constexpr std::string_view SEND_INVITE = "SEND_INVITE";
    static constexpr std::string_view INVITATION_COMPLETE = "INVITATION_COMPLETE";
    static constexpr std::string_view PAYMENT_COMPLETE = "PAYMENT_COMPLETE";

    // The body has to be a ShowPictureVO; hiding needs no body.
    static constexpr std::string_view SHOW_PICTURE = "SHOW_PICTURE";
    static constexpr std::string_view HIDE_PICTURE = "HIDE_PICTURE";
};

/// The log's channel for all of it.
constexpr std::string_view SOCIAL_CHANNEL = "Social";

}  // namespace game
