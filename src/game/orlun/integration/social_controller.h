#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "game/orlun/integration/connectors.h"
#include "game/orlun/integration/profile_batches.h"
#include "tarvex/utils/dispatcher.h"

namespace platform {
class NativeStage;
}

namespace game {

class LogOverlay;

/// The bridge to the social network of the page that hosts the game; there is at most one. Every reply goes
/// to the callback of its request, then to the listeners of its type. One from the cache comes inside the
/// call. There is no time limit: what the page does not answer stays pending.
class SocialController final : public platform::Object {
public:
    using Value = platform::Value;
    using Reply = platform::Callback<const SocialEvent&>;

    explicit SocialController(bool enableLogging = false);
    ~SocialController() override;
    static SocialController& instance();
    /// Connects to the page, or to a stub where there is none. Pages of the `origins` may call in.
    void init(platform::NativeStage& stage, const std::vector<std::string>& origins = {});
    void dispose() override;

    void addEventListener(std::string_view type, const Reply& listener) {
        events_.addListener(listener, type);
    }

    // People
    void requestProfiles(const SocialIds& ids, int mask, Reply callback = {}, bool useCache = true,
                         bool collect = false);
    /// As far as the page has told of them by now.
    SocialProfiles knownProfiles(const SocialIds& ids) { return cache_.getProfiles(ids); }
    void requestFriendsList(Reply callback = {}, bool useCache = true, const Value& additional = {});
    void requestAppFriends(Reply callback = {}, bool useCache = true, const Value& additional = {});
    /// The friends who do not play.
    void requestInvitableFriends(Reply callback = {}, bool useCache = true, const Value& additional = {});
    void requestUserGroups(Reply callback = {}, const Value& additional = {});
    void requestLikeList(Reply callback, const Value& additional);

    // Dialogs
    /// Leaves out those who are known to play already.
    void inviteFriend(InviteFriendsData invitation, Reply callback = {}, const Value& additional = {});
    void sendNotification(const NotificationData& request, Reply callback = {}, const Value& additional = {});
    void activityPost(const ActivityPostData& post, Reply callback = {}, const Value& additional = {});
    /// The former name of `activityPost`.
    void wallPost(const WallPostData& post, Reply callback = {}, const Value& additional = {});
    void showPayment(const PaymentParams& payment, Reply callback = {}, const Value& additional = {});

    // Each of these is an error on another network than its own.
    void FBStoriesPost(const FBStoriesData& story, Reply callback = {}, const Value& additional = {});
    FBPermissions FBGetGrantedPermissions();
    void OKSetStatus(const WallPostData& status, Reply callback = {}, const Value& additional = {});
    void VKAddButton(Reply callback = {}, const Value& additional = {});

    // What the page has told at the start
    int SNType() const { return basicData().SNType; }
    std::string_view SNFullName() const;
    std::string_view SNName() const;
    const std::string& locale() const;
    const Value& currency() const;
    const std::string& selfUid() const { return basicData().viewerID; }
    int friendCount() const { return basicData().FRIENDS_COUNT; }
    const ReferrerData& getReferrerData() const { return basicData().referrerData; }
    const AuthenticationData& getAuthData() const { return basicData().authData; }

    void log(const std::string& message = {}) const;
    void showLog();
    void hideLog();

private:
    const BasicData& basicData() const;
    void greet() const;
    /// Gives the request its number.
    int expect(Reply callback);
    void requireNetwork(int network, std::string_view operation) const;
    void answerInvitable(int id, const Value& additional);
    void sendBatch();
    void onProfiles(const Value& profiles);
    void answerProfiles();
    void onEvent(const SocialEvent& event);
    void remember(const SocialEvent& event);
    void logReply(const SocialEvent& event) const;

    const bool enableLogging_;
    platform::Ref<BaseConnector> connector_;
    platform::Ref<LogOverlay> logfield_;
    Cache cache_;
    std::optional<ProfileBatches> batches_;
    int requestsCounter_ = 0;
    std::map<int, Reply> simpleRequests_;
    tarvex::Dispatcher<const SocialEvent&> events_;
};

/// Which network the bridge speaks to.
struct SNIdentifier {
    static bool isVK() { return is(SocialNetworkTypes::VKONTAKTE); }
    static bool isMM() { return is(SocialNetworkTypes::MOY_MIR); }
    static bool isOK() { return is(SocialNetworkTypes::ODNOKLASSNIKI); }
    static bool isFB() { return is(SocialNetworkTypes::FACEBOOK); }
    static bool isNK() { return is(SocialNetworkTypes::NASHA_KLASA); }
    static bool isYM() { return is(SocialNetworkTypes::YAHOO_MOBAGE); }
    static bool isQZ() { return is(SocialNetworkTypes::QZONE); }

private:
    static bool is(int network) { return SocialController::instance().SNType() == network; }
};

}  // namespace game
