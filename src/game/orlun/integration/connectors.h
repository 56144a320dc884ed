/*
 * Defines how the game and a social network's page talk: the names that both sides use, a base
 * class that knows the protocol, and two classes that supply the other end. The base class builds
 * the requests and reads the answers; a subclass decides in call where a request goes. SNConnector
 * passes it to the page and feeds the page's callbacks to onCallback. The owner sets onEvent and
 * onProfiles after construction, because answers come out through these two.
 */
#pragma once

#include <string_view>

#include "game/orlun/integration/basic_data.h"
#include "game/orlun/integration/social_events.h"

namespace game {

/// The functions of the page's connector object, and the game's callbacks by which it answers.
struct ConnectorConstants {
    // The page must offer functions under exactly these paths, since the text is passed to it as
    // it stands.
    static constexpr std::string_view GET_BASIC_DATA = "Ozu.connector.getBasicData";
    static constexpr std::string_view SHOW_PAYMENT = "Ozu.connector.showPayment";
    static constexpr std::string_view REQUEST_APP_FRIENDS = "Ozu.connector.requestAppFriends";
    static constexpr std::string_view REQUEST_FRIENDS = "Ozu.connector.requestFriends";
    static constexpr std::string_view REQUEST_PROFILES = "Ozu.connector.requestProfiles";
    static constexpr std::string_view REQUEST_USER_GROUPS = "Ozu.connector.requestUserGroups";
    static constexpr std::string_view INVITE_FRIENDS = "Ozu.connector.inviteFriends";
    static constexpr std::string_view ACTIVITY_POST = "Ozu.connector.activityPost";
    static constexpr std::string_view GET_LIKE_LIST = "Ozu.connector.getLikeList";
    static constexpr std::string_view SEND_NOTIFICATION = "Ozu.connector.sendNotification";
    static constexpr std::string_view FB_STORIES_POST = "Ozu.connector.storiesPost";
    static constexpr std::string_view OK_STATUS_POST = "Ozu.connector.statusPost";
    static constexpr std::string_view VK_ADD_BUTTON = "Ozu.connector.addButton";
    static constexpr std::string_view FB_PERMISSIONS = "Ozu.connector.getPermissions";

    // SNConnector registers its handlers under these names. The first argument is read as the
    // request id, except with onRequestError, where it is the method's name.
    static constexpr std::string_view REQUEST_ERROR = "onRequestError";
    static constexpr std::string_view APP_FRIENDS_RESPONSE = "onGotAppFriends";
    static constexpr std::string_view FRIENDS_RESPONSE = "onGotFriends";
    static constexpr std::string_view PROFILE_RESPONSE = "onGotProfiles";
    static constexpr std::string_view GROUPS_RESPONSE = "onGotUserGroups";
    static constexpr std::string_view GET_LIKE_LIST_RESPONSE = "onGetLikeListResponse";
    static constexpr std::string_view FRIENDS_INVITED = "onFriendsInvited";
    static constexpr std::string_view NOTIFICATION_RESPONSE = "onNotificationDone";
    static constexpr std::string_view ACTIVITY_POSTED = "onActivityPosted";
    static constexpr std::string_view POSTED_TO_WALL = "onPostedToWall";
    static constexpr std::string_view PAYMENT_RESPONSE = "onPaymentResponse";
    static constexpr std::string_view FB_STORIES_RESPONSE = "onFBStoriesResponse";
    static constexpr std::string_view OK_STATUS_RESPONSE = "onOKStatusResponse";
    static constexpr std::string_view VK_ADD_BUTTON_RESPONSE = "onVKAddButtonResponse";

    // Matched exactly. For a callback in the outcome table, any other result is reported as a
    // request error.
    static constexpr std::string_view SUCCESS = "success";
    static constexpr std::string_view CANCEL = "cancel";
};

/// Speaks the page's language: puts requests into its calls, and turns its callbacks into events. Who is at
/// the other end is up to the subclass.
class BaseConnector : public platform::Object {
public:
    using Value = platform::Value;

    // The caller chooses the id. It comes back in the event and pairs an answer with its request.
    void getFriends(int id, const Value& additional);
    void getAppFriends(int id, const Value& additional);
    // The answer reaches onProfiles without the id, so the receiver has to go by the uids in the
    // profiles.
    void getProfiles(int id, const SocialIds& ids, int mask);
    void getUserGroups(int id, const Value& additional);
    void getLikeList(int id, const Value& additional);
    // This and sendNotification are virtual and take their data by value, which lets a subclass
    // change its own copy before sending.
    virtual void inviteFriends(int id, InviteFriendsData invitation, const Value& additional);
    virtual void sendNotification(int id, NotificationData request, const Value& additional);
    void activityPost(int id, const ActivityPostData& post, const Value& additional);
    void showPayment(int id, const PaymentParams& payment, const Value& additional);
    void FBStoriesPost(int id, const FBStoriesData& story, const Value& additional);
    void OKSetStatus(int id, const WallPostData& status, const Value& additional);
    void VKAddButton(int id, const Value& additional);
    FBPermissions FBGetGrantedPermissions();

    // ProfileBatches keeps a reference to this record, so the connector must live at least as long
    // as the batches do.
    BasicData basicData;
    // Carries lists, outcomes and errors alike; the event's type tells them apart.
    platform::Callback<const SocialEvent&> onEvent;
    /// A list of the page's profile objects.
    platform::Callback<const Value&> onProfiles;

protected:
    // The returned value matters for getBasicData and getPermissions. The other requests drop it
    // and are answered by a callback.
    virtual Value call(std::string_view function, const Value::List& arguments) = 0;
    /// One of the callbacks, with the list of its arguments.
    void onCallback(std::string_view name, const Value& arguments);
    // Built from the same tables that onCallback searches, so a new row there is registered as
    // well.
    static std::vector<std::string_view> callbackNames();

private:
    void onRequestError(const Value& method, const Value& error);
};

/// With the hosting page at the other end. Cuts messages and recipients to the network's limits.
class SNConnector final : public BaseConnector {
public:
    // Uses the page service at once, so that service must exist before the connector is made.
    SNConnector();
    void inviteFriends(int id, InviteFriendsData invitation, const Value& additional) override;
    void sendNotification(int id, NotificationData request, const Value& additional) override;

private:
    Value call(std::string_view function, const Value::List& arguments) override;
    void readBasicData(const Value& data);
};

/// For a developer's machine without a page: ten made-up friends, and a yes to everything after 800 ms.
class StubConnector final : public BaseConnector {
public:
    StubConnector();

private:
    Value call(std::string_view function, const Value::List& arguments) override;
    Value profilesOf(const Value& uids) const;

    Value friends_ = Value::list();
    Value appFriends_ = Value::list();
    Value profiles_ = Value::list();
    Value groups_;
    Value likes_;
};

}  // namespace game
