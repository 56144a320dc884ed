/*
 * Runs the game's social requests over one connector, which leads to the hosting page if there is
 * one and to the stub otherwise. A simple request stores its callback under a new id through
 * expect; when the answer arrives, onEvent updates the cache, calls that callback, dispatches the
 * event to listeners and logs it. Profile requests take another path: they wait in batches_, leave
 * at most one batch per frame, and are answered once the cache has their fields. init has to run
 * before the requests, because it creates both the connector and the batches.
 */
#include "game/orlun/integration/social_controller.h"

#include <algorithm>

#include "game/orlun/integration/log_overlay.h"
#include "game/social/social_commands.h"
#include "platform/app/native_stage.h"
#include "platform/services/hosting_page.h"
#include "platform/services/services.h"
#include "tarvex/utils/log.h"
#include "tarvex/utils/words.h"

namespace game {

using platform::make;
using platform::ThrowError;
using platform::Value;

namespace {

// Outcomes whose log line is fixed text. Replies whose line depends on their data are handled in
// lineOf before this table is searched.
constexpr std::pair<std::string_view, const char*> outcomeLines[] = {
    {SocialEvent::PAYMENT_CANCELED, "Payment canceled"},
    {SocialEvent::WALL_POST_SUCCEEDED, "Feed succeeded"},
    {SocialEvent::WALL_POST_CANCELED, "Feed canceled"},
    {SocialEvent::FB_STORY_POST_SUCCEEDED, "Stories post succeeded"},
    {SocialEvent::FB_STORY_POST_CANCELED, "Stories post canceled"},
    {SocialEvent::OK_STATUS_POST_SUCCEEDED, "Status setting succeeded"},
    {SocialEvent::OK_STATUS_POST_CANCELED, "Status setting canceled"},
    {SocialEvent::VK_ADD_BUTTON_SUCCEEDED, "Button added successfully"},
    {SocialEvent::VK_ADD_BUTTON_CANCELED, "Button didn't added"},
};

// Held weakly, so this reference does not keep the controller alive.
platform::Weak<SocialController>& theOne() {
    static platform::Weak<SocialController> controller;
    return controller;
}

// Null when the game runs without a hosting page; callers test for that.
platform::HostingPage* page() { return platform::Services::instance().page.get(); }

void leaveFullScreen() {
    if (page()) page()->leaveFullScreen();
}

Value orEmpty(const Value& additional) { return additional.isSet() ? additional : Value::object(); }

// Either a message or a url is enough; only a post with neither is refused.
void requireContent(const WallPostData& post) {
    if (post.message.empty() && post.url.empty()) throw ThrowError("Message and attachments are null");
}

/// A page hands over the player's keys among its start parameters, as "auth_key" or as "accessToken".
bool isSecret(const std::string& name) {
    // Compared in lower case and anywhere within the name: "accessToken" becomes "accesstoken" and
    // matches "token", while "viewer_id" matches none of the words. A harmless name that happens
    // to contain one of them is hidden as well.
    const std::string parameter = tarvex::lowerCase(name);
    return std::ranges::any_of(std::array{"key", "sig", "token", "secret", "sid"},
                               [&](const char* word) { return parameter.find(word) != parameter.npos; });
}

/// What the log says of a reply; nothing of one that simply brings its list.
std::optional<std::string> lineOf(const SocialEvent& event) {
    // Only invitations and notifications look at this; the other replies are told apart by their
    // type.
    const bool done = event.result == ConnectorConstants::SUCCESS;
    if (event.type == SocialReplies::FRIENDS && event.ids.empty()) return "No Friends";
    if (event.type == SocialReplies::APP_FRIENDS && event.ids.empty()) return "No App Friends";
    if (event.type == SocialReplies::INVITABLE_FRIENDS && event.ids.empty()) return "No invitable Friends";
    if (event.type == SocialReplies::INVITATION)
        return done ? "Friends invited: " + tarvex::join(event.ids, ",") : "Invitation canceled";
    if (event.type == SocialReplies::NOTIFICATION)
        return "Notification " + event.result + ". " +
               (done ? tarvex::join(event.ids, " ,") : "Reason: " + event.reason);
    if (event.type == SocialEvent::PAYMENT_SUCCESS)
        return "Payment succeeded: " + tarvex::toText(event.additional["orderId"]);
    if (event.type == SocialReplies::REQUEST_ERROR) return "Error in method " + event.methodName;
    for (const auto& [type, line] : outcomeLines) {
        if (event.type == type) return line;
    }
    return {};
}

}  // namespace

SocialController::SocialController(bool enableLogging) : enableLogging_(enableLogging) {
    // A second controller is refused while the first one exists. The reference is set here, so
    // instance() works before init, though basicData() still throws until then.
    if (theOne()) throw ThrowError("this is singleton");
    theOne() = this;
}

SocialController::~SocialController() = default;

SocialController& SocialController::instance() {
    if (!theOne()) throw ThrowError("SocialController wasn't init");
    return *theOne();
}

void SocialController::init(platform::NativeStage& stage, const std::vector<std::string>& origins) {
    // A repeated call changes nothing, so the frame handler is not added twice.
    if (connector_) return;
    if (page()) {
        // The origins are set before the connector is made, because its constructor already calls
        // the page.
        page()->allowOrigins(origins);
        connector_ = make<SNConnector>();
    } else {
        connector_ = make<StubConnector>();
    }
    connector_->onEvent = {this, &SocialController::onEvent};
    connector_->onProfiles = {this, &SocialController::onProfiles};
    // The batches hold references to the cache and to the connector's basicData, so they can only
    // be made once the connector exists.
    batches_.emplace(cache_, connector_->basicData);
    stage.frame.add({this, &SocialController::sendBatch});
    if (enableLogging_) {
        logfield_ = make<LogOverlay>(stage);
        // Comes last, since the greeting reads the network's name from the connector.
        greet();
    }
}

void SocialController::dispose() {
    if (logfield_) logfield_->dispose();
    Object::dispose();
}

// ---- People ----

void SocialController::requestProfiles(const SocialIds& ids, int mask, Reply callback, bool useCache,
                                       bool collect) {
    // When the cache has what is needed, the callback runs before this method returns. An empty
    // list of ids counts as such a case too.
    if (batches_->add({ids, mask, std::move(callback)}, useCache)) answerProfiles();
    if (collect) batches_->collect();
}

void SocialController::sendBatch() {
    // The id comes from the shared counter, but no callback is stored under it: profile answers
    // are matched by the fields that the cache has gained.
    if (const auto batch = batches_->nextBatch())
        connector_->getProfiles(++requestsCounter_, batch->uids, batch->mask);
}

void SocialController::onProfiles(const Value& profiles) {
    batches_->read(profiles);
    answerProfiles();
}

void SocialController::answerProfiles() {
    // takeComplete has already removed these requests, so a callback that asks for more profiles
    // does not get its old request answered again.
    for (const auto& request : batches_->takeComplete()) {
        const SocialEvent event{.type = SocialReplies::PROFILES,
                                .profiles = cache_.getProfiles(request.uids)};
        platform::guarded(event.type, [&] {
            request.callback(event);
            events_.dispatch(event.type, event);
        });
    }
}

void SocialController::requestFriendsList(Reply callback, bool useCache, const Value& additional) {
    const int id = expect(std::move(callback));
    // A cached list takes the same path as a reply from the page, so the callback runs before this
    // method returns, and listeners and the log hear of it too.
    if (useCache && cache_.friends)
        return onEvent({SocialReplies::FRIENDS, id, orEmpty(additional), *cache_.friends});
    connector_->getFriends(id, orEmpty(additional));
}

void SocialController::requestAppFriends(Reply callback, bool useCache, const Value& additional) {
    const int id = expect(std::move(callback));
    if (useCache && cache_.appFriends)
        return onEvent({SocialReplies::APP_FRIENDS, id, orEmpty(additional), *cache_.appFriends});
    connector_->getAppFriends(id, orEmpty(additional));
}

void SocialController::requestInvitableFriends(Reply callback, bool useCache, const Value& additional) {
    // The caller's id is reserved first and stays open while up to two inner requests run under
    // ids of their own; answerInvitable then closes it.
    const int id = expect(std::move(callback));
    const auto answer = [this, id, additional] { answerInvitable(id, additional); };
    // Whether the app friends are known is settled now, not when the friends arrive. With useCache
    // and only the friends cached, just the app friends are requested; without useCache both lists
    // are fetched, one after the other.
    const auto withAppFriends = [this, answer, known = useCache && cache_.appFriends] {
        if (known) return answer();
        requestAppFriends({this, answer}, false);
    };
    if (useCache && cache_.friends) return withAppFriends();
    requestFriendsList({this, withAppFriends}, false);
}

// Friends minus those who already play: friends 1, 2, 3 and app friends 2 leave 1, 3. It relies on
// onEvent storing a list in the cache before it calls the callback.
void SocialController::answerInvitable(int id, const Value& additional) {
    SocialIds ids = cache_.friends.value_or(SocialIds());
    for (const std::string& player : cache_.appFriends.value_or(SocialIds())) std::erase(ids, player);
    onEvent({SocialReplies::INVITABLE_FRIENDS, id, orEmpty(additional), ids});
}

void SocialController::requestUserGroups(Reply callback, const Value& additional) {
    connector_->getUserGroups(expect(std::move(callback)), orEmpty(additional));
}

void SocialController::requestLikeList(Reply callback, const Value& additional) {
    log("requestLikeList   " + tarvex::toText(additional));
    // Checked before expect, so a refused call leaves no callback waiting.
    if (!additional.isSet()) throw ThrowError("Additional are null");
    connector_->getLikeList(expect(std::move(callback)), additional);
}

// ---- Dialogs ----

void SocialController::inviteFriend(InviteFriendsData invitation, Reply callback, const Value& additional) {
    leaveFullScreen();
    SocialIds playing;
    // Players known to have the game are taken out of the targets and named in the console. With
    // targets 4, 5, 6 and app friend 5, the invitation goes to 4 and 6. If the app friends have
    // not been loaded, nothing is removed.
    for (const std::string& player : cache_.appFriends.value_or(SocialIds())) {
        if (std::erase(invitation.targets, player) > 0) playing.push_back(player);
    }
    if (!playing.empty())
        ExternalLogger::logToConsole("friends can not be invited: " + toJson(idList(playing)));
    connector_->inviteFriends(expect(std::move(callback)), std::move(invitation), orEmpty(additional));
}

void SocialController::sendNotification(const NotificationData& request, Reply callback,
                                        const Value& additional) {
    leaveFullScreen();
    connector_->sendNotification(expect(std::move(callback)), request, orEmpty(additional));
}

void SocialController::activityPost(const ActivityPostData& post, Reply callback, const Value& additional) {
    leaveFullScreen();
    // Throws before the callback is stored, so a post without content leaves nothing behind in
    // simpleRequests_.
    requireContent(post);
    connector_->activityPost(expect(std::move(callback)), post, orEmpty(additional));
}

void SocialController::wallPost(const WallPostData& post, Reply callback, const Value& additional) {
    ExternalLogger::logToConsole("wallPost is deprecated: use activityPost");
    activityPost(post, std::move(callback), additional);
}

void SocialController::showPayment(const PaymentParams& payment, Reply callback, const Value& additional) {
    leaveFullScreen();
    connector_->showPayment(expect(std::move(callback)), payment, orEmpty(additional));
}

void SocialController::FBStoriesPost(const FBStoriesData& story, Reply callback, const Value& additional) {
    // The network is checked first, so on another network this throws before the screen changes or
    // the permissions are asked for.
    requireNetwork(SocialNetworkTypes::FACEBOOK, "FBStoriesPost");
    // With this permission the story goes out without a dialog.
    if (!FBGetGrantedPermissions().hasPemission(FBPermissions::PUBLISH_ACTIONS)) leaveFullScreen();
    connector_->FBStoriesPost(expect(std::move(callback)), story, additional);
}

FBPermissions SocialController::FBGetGrantedPermissions() {
    requireNetwork(SocialNetworkTypes::FACEBOOK, "FBGetGrantedPermissions");
    return connector_->FBGetGrantedPermissions();
}

void SocialController::OKSetStatus(const WallPostData& status, Reply callback, const Value& additional) {
    leaveFullScreen();
    // Both checks come before expect, as in activityPost, but after full screen has been left.
    requireNetwork(SocialNetworkTypes::ODNOKLASSNIKI, "OKSetStatus");
    requireContent(status);
    connector_->OKSetStatus(expect(std::move(callback)), status, orEmpty(additional));
}

void SocialController::VKAddButton(Reply callback, const Value& additional) {
    leaveFullScreen();
    requireNetwork(SocialNetworkTypes::VKONTAKTE, "VKAddButton");
    connector_->VKAddButton(expect(std::move(callback)), orEmpty(additional));
}

// The exception names the operation and the current network, for example "VKAddButton is not
// supported by Facebook".
void SocialController::requireNetwork(int network, std::string_view operation) const {
    if (SNType() != network)
        throw ThrowError(std::string(operation) + " is not supported by " + std::string(SNFullName()));
}

// ---- Replies ----

int SocialController::expect(Reply callback) {
    // The counter is raised before use and is shared with sendBatch, so a profile batch does not
    // take the id of a waiting callback.
    simpleRequests_[++requestsCounter_] = std::move(callback);
    return requestsCounter_;
}

void SocialController::onEvent(const SocialEvent& event) {
    // The cache comes first, because callbacks read it: the chain for invitable friends expects
    // the new list to be there.
    remember(event);
    // The entry is taken out before its callback runs. A second reply with the same id finds none,
    // and the callback may start new requests. An event with no waiting callback still goes to the
    // listeners.
    if (const auto request = simpleRequests_.extract(event.requestId)) request.mapped()(event);
    events_.dispatch(event.type, event);
    logReply(event);
}

void SocialController::remember(const SocialEvent& event) {
    if (event.type == SocialReplies::FRIENDS) cache_.friends = event.ids;
    if (event.type == SocialReplies::GROUPS) cache_.groups = event.ids;
    if (event.type == SocialReplies::LIKE_LIST) cache_.likeList = event.ids;
    if (event.type == SocialReplies::APP_FRIENDS) {
        cache_.appFriends = event.ids;
        // The flag is put on the cached profiles themselves, so whoever reads these records later
        // sees it. It is only ever set here, not cleared for players who are missing from a newer
        // list.
        for (const auto& profile : cache_.getProfiles(event.ids)) profile->appUser = true;
    }
    if (event.type == SocialReplies::INVITATION) {
        for (const auto& profile : cache_.getProfiles(event.ids)) profile->invited = true;
    }
}

// ---- What the page has told ----

const BasicData& SocialController::basicData() const {
    // The accessors for network, locale and currency come through here, so before init they throw
    // instead of using a null connector.
    if (!connector_) throw ThrowError("SocialController wasn't init");
    return connector_->basicData;
}

std::string_view SocialController::SNFullName() const {
    // The code is the index: FACEBOOK is 4, which gives "Facebook" here and "FB" in SNName. Both
    // arrays must keep the order of the enum.
    return SocialNetworkTypes::names.at(static_cast<std::size_t>(SNType()));
}

std::string_view SocialController::SNName() const {
    return SocialNetworkTypes::shortNames.at(static_cast<std::size_t>(SNType()));
}

const std::string& SocialController::locale() const {
    log("LANGUAGE!!!   " + basicData().locale);
    return basicData().locale;
}

const Value& SocialController::currency() const {
    log("CURRENCY!!!   " + tarvex::toText(basicData().currency));
    return basicData().currency;
}

// ---- The log ----

void SocialController::log(const std::string& message) const {
    // With logging off, neither the channel nor the overlay gets anything, and init makes no
    // overlay.
    if (!enableLogging_) return;
    tarvex::log::infoch(SOCIAL_CHANNEL, message);
    if (logfield_) logfield_->append(message);
}

void SocialController::greet() const {
    for (const char* line : {"", "Use arrows to scroll text", "Use F1 to show/hide log", ""}) log(line);
    log("Social network: " + std::string(SNFullName()));
    // Without a page the value is empty and the loop below has nothing to print.
    const Value parameters = page() ? page()->startParameters() : Value();
    for (const auto& [name, value] : parameters.fields())
        log(name + ": " + (isSecret(name) ? "…" : tarvex::toText(value)));
}

void SocialController::logReply(const SocialEvent& event) const {
    const auto line = lineOf(event);
    if (line) log(*line);
    for (const std::string& message : event.messages) log("\t" + message);
    // An empty line closes the entry. Friends and app friends get it even when the list is not
    // empty and so has no line of its own; an empty invitable list gets its line but no closing
    // one.
    const bool ofFriends = event.type == SocialReplies::FRIENDS || event.type == SocialReplies::APP_FRIENDS;
    if (ofFriends || (line && event.type != SocialReplies::INVITABLE_FRIENDS)) log();
}

// Does nothing when logging is off, since there is no overlay then.
void SocialController::showLog() {
    if (logfield_) logfield_->setShown(true);
}

void SocialController::hideLog() {
    if (logfield_) logfield_->setShown(false);
}

}  // namespace game
