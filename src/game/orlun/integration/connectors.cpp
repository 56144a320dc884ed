/*
 * Turns the game's social requests into calls on the hosting page's connector object, and the
 * page's callbacks into events. A request packs its id and data into an argument list and hands it
 * to the virtual call; a callback goes through onCallback, which reads the arguments according to
 * the callback's name and raises onEvent or onProfiles. Two tables describe the regular callbacks,
 * and callbackNames draws on them for what has to be registered. SNConnector registers those
 * callbacks, then reads the page's basic data, whose limits it later applies to invitations and
 * notifications before the base class sends them.
 */
#include "game/orlun/integration/connectors.h"

#include "game/social/social_module.h"
#include "platform/services/hosting_page.h"
#include "platform/services/services.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Value;
using Names = ConnectorConstants;

namespace {

/// Callbacks of (id, ids, additional).
constexpr std::pair<std::string_view, std::string_view> listReplies[] = {
    {Names::APP_FRIENDS_RESPONSE, SocialReplies::APP_FRIENDS},
    {Names::FRIENDS_RESPONSE, SocialReplies::FRIENDS},
    {Names::GROUPS_RESPONSE, SocialReplies::GROUPS},
    {Names::GET_LIKE_LIST_RESPONSE, SocialReplies::LIKE_LIST},
};

/// Callbacks of (id, result, additional).
struct Outcome {
    // The function is the request that the callback answers. It is reported as the failed method
    // when the result is neither success nor cancel.
    std::string_view function, callback, succeeded, canceled;
};
// A wall post has two rows because either of two callbacks may answer it; both lead to the same
// pair of events.
constexpr Outcome outcomes[] = {
    {Names::ACTIVITY_POST, Names::ACTIVITY_POSTED, SocialEvent::WALL_POST_SUCCEEDED,
     SocialEvent::WALL_POST_CANCELED},
    {Names::ACTIVITY_POST, Names::POSTED_TO_WALL, SocialEvent::WALL_POST_SUCCEEDED,
     SocialEvent::WALL_POST_CANCELED},
    {Names::SHOW_PAYMENT, Names::PAYMENT_RESPONSE, SocialEvent::PAYMENT_SUCCESS,
     SocialEvent::PAYMENT_CANCELED},
    {Names::FB_STORIES_POST, Names::FB_STORIES_RESPONSE, SocialEvent::FB_STORY_POST_SUCCEEDED,
     SocialEvent::FB_STORY_POST_CANCELED},
    {Names::OK_STATUS_POST, Names::OK_STATUS_RESPONSE, SocialEvent::OK_STATUS_POST_SUCCEEDED,
     SocialEvent::OK_STATUS_POST_CANCELED},
    {Names::VK_ADD_BUTTON, Names::VK_ADD_BUTTON_RESPONSE, SocialEvent::VK_ADD_BUTTON_SUCCEEDED,
     SocialEvent::VK_ADD_BUTTON_CANCELED},
};

Value recordOf(const WallPostData& post) {
    return Value::object({{"message", post.message}, {"url", post.url}});
}

/// Pages are used to one empty text in place of no recipient.
Value targetList(const SocialIds& targets) { return targets.empty() ? Value::list({""}) : idList(targets); }

/// How many bytes of the text make at most so many 16-bit units, which is what a page counts.
std::size_t bytesOfUnits(std::string_view text, int units) {
    // Take a Latin letter, a Cyrillic letter and an emoji, of 1, 2 and 4 bytes, with 3 units
    // allowed. The units left go 2, 1, -1, and the result is 3 bytes: the emoji needs two units
    // and is left out whole.
    for (std::size_t i = 0; i < text.size(); ++i) {
        const auto byte = static_cast<unsigned char>(text[i]);
        // UTF-8 continuation bytes belong to a character that is already counted. Skipping them
        // also means that a cut falls only before a lead byte, never inside a character.
        if ((byte & 0xc0) == 0x80) continue;
        // A lead byte from 0xf0 up opens a four-byte character, which UTF-16 writes as a surrogate
        // pair.
        units -= byte >= 0xf0 ? 2 : 1;
        if (units < 0) return i;
    }
    return text.size();
}

/// One that this game does not know has no name, and counts as none.
int networkOf(const Value& basicData) {
    // The range check keeps SNType a valid index into names and shortNames, which the controller
    // reads with at().
    const int type = basicData.integer("snType");
    if (type >= 0 && type < std::ssize(SocialNetworkTypes::names)) return type;
    tarvex::log::warning("The page names an unknown network: ", type);
    return SocialNetworkTypes::GAG;
}

// The limit decides whether to cut, and kept decides how much then stays, so the two may differ. A
// limit of 0 or less cuts nothing.
void cutMessage(std::string& message, int limit, int kept, const char* note) {
    if (limit <= 0 || bytesOfUnits(message, limit) == message.size()) return;
    message.resize(bytesOfUnits(message, kept));
    ExternalLogger::logToConsole(note);
}

// The first recipients stay, in their order; the rest are dropped.
void cutTargets(SocialIds& targets, int limit, const char* note) {
    if (limit <= 0 || std::ssize(targets) <= limit) return;
    targets.resize(static_cast<std::size_t>(limit));
    ExternalLogger::logToConsole(note);
}

}  // namespace

// ---- Requests ----

void BaseConnector::getFriends(int id, const Value& additional) {
    call(Names::REQUEST_FRIENDS, {id, additional});
}

void BaseConnector::getAppFriends(int id, const Value& additional) {
    call(Names::REQUEST_APP_FRIENDS, {id, additional});
}

// The mask becomes a list of field names. The request has no additional data of its own, so an
// empty object fills that place in the arguments.
void BaseConnector::getProfiles(int id, const SocialIds& ids, int mask) {
    call(Names::REQUEST_PROFILES,
         {id, Value::object({{"fields", SocialProfile::fieldNames(mask)}, {"uids", idList(ids)}}),
          Value::object()});
}

void BaseConnector::getUserGroups(int id, const Value& additional) {
    call(Names::REQUEST_USER_GROUPS, {id, additional});
}

void BaseConnector::getLikeList(int id, const Value& additional) {
    tarvex::log::warning("getLikeList ", id, " ", additional);
    call(Names::GET_LIKE_LIST, {id, additional});
}

void BaseConnector::inviteFriends(int id, InviteFriendsData invitation, const Value& additional) {
    call(Names::INVITE_FRIENDS,
         {id, Value::object({{"message", invitation.message}, {"targets", targetList(invitation.targets)}}),
          additional});
}

void BaseConnector::sendNotification(int id, NotificationData request, const Value& additional) {
    const Value record = Value::object(
        {{"targets", targetList(request.targets)}, {"message", request.message}, {"hash", request.hash}});
    call(Names::SEND_NOTIFICATION, {id, record, additional});
}

void BaseConnector::activityPost(int id, const ActivityPostData& post, const Value& additional) {
    call(Names::ACTIVITY_POST, {id, recordOf(post), additional});
}

void BaseConnector::showPayment(int id, const PaymentParams& payment, const Value& additional) {
    const Value record = Value::object({{"code", payment.code},
                                        {"name", payment.name},
                                        {"imageURL", payment.imageURL},
                                        {"price", payment.price},
                                        {"count", payment.count}});
    call(Names::SHOW_PAYMENT, {id, record, additional});
}

void BaseConnector::FBStoriesPost(int id, const FBStoriesData& story, const Value& additional) {
    const Value record = Value::object(
        {{"properties", story.properties}, {"action", story.actionType}, {"object", story.objectType}});
    call(Names::FB_STORIES_POST, {id, record, additional});
}

void BaseConnector::OKSetStatus(int id, const WallPostData& status, const Value& additional) {
    call(Names::OK_STATUS_POST, {id, recordOf(status), additional});
}

void BaseConnector::VKAddButton(int id, const Value& additional) {
    call(Names::VK_ADD_BUTTON, {id, additional});
}

// Uses the value that call returns at once, so it needs neither a request id nor a callback.
FBPermissions BaseConnector::FBGetGrantedPermissions() {
    return FBPermissions(call(Names::FB_PERMISSIONS, {}));
}

// ---- Replies ----

std::vector<std::string_view> BaseConnector::callbackNames() {
    // These four have argument lists of their own and are handled by name in onCallback. A
    // callback handled there but absent here and from the tables is not registered by SNConnector.
    std::vector names{Names::REQUEST_ERROR, Names::PROFILE_RESPONSE, Names::FRIENDS_INVITED,
                      Names::NOTIFICATION_RESPONSE};
    for (const auto& [callback, type] : listReplies) names.push_back(callback);
    for (const Outcome& outcome : outcomes) names.push_back(outcome.callback);
    return names;
}

void BaseConnector::onCallback(std::string_view name, const Value& arguments) {
    // With onRequestError the first argument is the method's name, so the number read here goes
    // unused.
    const int id = arguments.at(0).asInt();
    const Value& answer = arguments.at(1);
    if (name == Names::REQUEST_ERROR) return onRequestError(arguments.at(0), answer);
    if (name == Names::PROFILE_RESPONSE) return onProfiles(answer);
    // The arguments are id, result, recipients, additional.
    if (name == Names::FRIENDS_INVITED)
        return onEvent(
            {SocialReplies::INVITATION, id, arguments.at(3), idsOf(arguments.at(2)), answer.asText()});
    // A reason comes after the result here, which moves the recipients to place 3 and additional
    // to place 4.
    if (name == Names::NOTIFICATION_RESPONSE) {
        return onEvent({SocialReplies::NOTIFICATION, id, arguments.at(4), idsOf(arguments.at(3)),
                        answer.asText(), arguments.at(2).asText()});
    }
    if (name == Names::GET_LIKE_LIST_RESPONSE) tarvex::log::warning("onLikeListResponse ", arguments);
    // No name in this table is also a callback of an outcome, so after a match the second loop
    // finds nothing.
    for (const auto& [callback, type] : listReplies) {
        if (name == callback) onEvent({type, id, arguments.at(2), idsOf(answer)});
    }
    for (const Outcome& outcome : outcomes) {
        if (name != outcome.callback) continue;
        if (answer.asText() == Names::SUCCESS) return onEvent({outcome.succeeded, id, arguments.at(2)});
        if (answer.asText() == Names::CANCEL) return onEvent({outcome.canceled, id, arguments.at(2)});
        // No outcome that the game knows, but the dialog is over.
        return onRequestError(outcome.function, Value::object({{"result", answer}}));
    }
}

// Serves the page's own error callback and also an unknown dialog result; in the second case the
// error is a record with the single field "result".
void BaseConnector::onRequestError(const Value& method, const Value& error) {
    SocialEvent event{.type = SocialReplies::REQUEST_ERROR, .methodName = method.asText()};
    // Each field gives one line, so an error with two fields gives two messages.
    for (const auto& [key, value] : error.fields())
        event.messages.push_back(key + ": " + tarvex::toText(value));
    onEvent(event);
}

// ---- The hosting page ----

SNConnector::SNConnector() {
    // The handlers are in place before the page is asked for anything. Each one captures its name
    // as a view, which stays valid because the names are string literals.
    for (const std::string_view name : callbackNames()) {
        platform::Services::instance().page->addCallback(
            name, {this, [this, name](const Value& arguments) { onCallback(name, arguments); }});
    }
    // The class is final, so a virtual call from its constructor reaches its own override.
    readBasicData(call(Names::GET_BASIC_DATA, {}));
    // Without a registered mediator the links are kept in basicData alone.
    if (auto* module = platform::Facade::instance().view.get<SocialModuleMediator>())
        module->postGraphicLinksObj = basicData.postGraphicLinks;
}

Value SNConnector::call(std::string_view function, const Value::List& arguments) {
    return platform::Services::instance().page->call(function, arguments);
}

void SNConnector::readBasicData(const Value& data) {
    const Value& referrer = data["referrerData"];
    // The whole record is replaced, so none of the defaults in BasicData survives once the page
    // has been read.
    basicData = {
        .INVITE_MESSAGE_LENGTH = data.integer("inviteMessageLength"),
        .INVITE_TARGETS_COUNT = data.integer("inviteTargetsCount"),
        .NOTIFICATION_MESSAGE_LENGTH = data.integer("notificationMessageLength"),
        .NOTIFICATION_TARGETS_COUNT = data.integer("notificationTargetsCount"),
        .POST_MESSAGE_LENGTH = data.integer("postMessageLength"),
        .FRIENDS_COUNT = data.integer("friendsCount"),
        .PROFILE_REQUESTS_DELAY = data.integer("profileRequestsDelay"),
        .PROFILE_REQUESTS_COUNT = data.integer("profileRequestsCount"),
        .postGraphicLinks = data["wallPostGraphicsLinks"],
        .SNType = networkOf(data),
        .authData = {data["authData"].text("key"), data["authData"].text("sig")},
        .viewerID = data["viewerId"].isSet() ? tarvex::toText(data["viewerId"]) : "",
        .locale = data.text("locale"),
        .currency = data["currency"],
        .referrerData = {referrer.text("referrer"), referrer.integer("source"), referrer["customData"]},
    };
}

// The invitation is taken by value, so the cuts change this copy and not the caller's. The call at
// the end has to name BaseConnector, or this method would call itself without end.
void SNConnector::inviteFriends(int id, InviteFriendsData invitation, const Value& additional) {
    const int limit = basicData.INVITE_MESSAGE_LENGTH;
    cutMessage(invitation.message, limit, limit, "Invite friends message sliced to fit max length");
    cutTargets(invitation.targets, basicData.INVITE_TARGETS_COUNT,
               "Invite friends count reduced to fit max count");
    BaseConnector::inviteFriends(id, std::move(invitation), additional);
}

void SNConnector::sendNotification(int id, NotificationData request, const Value& additional) {
    const int limit = basicData.NOTIFICATION_MESSAGE_LENGTH;
    // The kept length is one less than the limit: with a limit of 100, a message of 100 units goes
    // out whole, while one of 101 is cut to 99.
    cutMessage(request.message, limit, limit - 1, "Notification message sliced to fit max length");
    cutTargets(request.targets, basicData.NOTIFICATION_TARGETS_COUNT,
               "Notified friends count reduced to fit max count");
    BaseConnector::sendNotification(id, std::move(request), additional);
}

}  // namespace game
