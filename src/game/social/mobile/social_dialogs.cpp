/*
 * Shows the social network's dialogs for wall posts, requests to friends and invitations. Each
 * command checks its notification's body, asks `FBConnectManager` for a dialog and puts a blurred
 * picture behind it. The reply arrives in a later step in `onReply`, which hides the picture,
 * reports the outcome and calls `complete`. `FBSendNotificationCommand` loops between `askNext`
 * and `onReply`, and gathers the replies for the progress handle of its caller.
 */
#include "game/social/mobile/social_dialogs.h"

#include "game/callers.h"
#include "game/dataBase/analytics/track_event.h"
#include "game/dataBase/quests/quest.h"
#include "game/httpProtocol/connection.h"
#include "game/httpProtocol/requests/messages.h"
#include "game/services/fb_connect_manager.h"
#include "game/services/outside.h"
#include "game/social/page_picture.h"
#include "game/social/random_draw.h"
#include "game/social/reach_friends.h"
#include "game/social/social_commands.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/utils/log.h"
#include "tarvex/utils/words.h"

namespace game {

using platform::Notification;
using platform::SocialReply;
using platform::Value;
using tarvex::log;

void FBWallPostCommand::execute(const Notification& notification) {
    const auto& post = bodyOf<PostToWallVO>(
        notification, "Тело оповещения \"FBWallPostCommand\" должно быть экземпляром PostToWallVO.");
    if (!canReachFriends()) return complete();
    // Kept in the command because `onReply` needs it for the analytics, after `execute` has
    // returned.
    reason_ = post.reason;
    const Value params = Value::object({{"message", post.message},
                                        {"link", Outside::url(Outside::POST_PAGES, reason_ + ".html")},
                                        {"redirect_url", Outside::url(Outside::APPLICATION_PAGE)}});
    FBConnectManager::facebookShareDialog(params, {this, &FBWallPostCommand::onReply});
    showBlurredPicture();
}

void FBWallPostCommand::onReply(const SocialReply& reply) {
    send(ApiCommands::HIDE_PICTURE);
    // A cancelled post takes neither branch: no quest progress, no analytics and no error in the
    // log.
    if (reply) {
        log::infoch("info", "Successfully posted to feed: ", reply.data);
        sendAnalytics(TrackEvent::POST_TO_WALL, reason_);
        Quest::add(QuestTaskAlias::POST);
        send(SocialCommands::POST_TO_WALL_COMPLETE,
             Value::object({{"type", SocialCommands::WALL_POST_SUCCEEDED}}));
    } else if (reply.outcome == SocialReply::Outcome::failed) {
        log::errorch("errorch", "user post failed:", reply.error);
    }
    complete();
}

void FBSendNotificationCommand::execute(const Notification& notification) {
    // Held until the last dialog has answered: `askNext` needs the message, `onReply` the reason
    // and `finish` the progress.
    request_ = &bodyOf<SendNotificationVO>(
        notification, "Тело оповещения \"FBSendNotification\" должно быть экземпляром SendNotificationVO.");
    waiting_ = request_->targetIds();
    if (waiting_.empty()) {
        log::warningch(SOCIAL_CHANNEL, nothingToSend);
        // The caller's progress still has to be ended, here with an empty list of replies, or it
        // would go on waiting.
        return finish();
    }
    showBlurredPicture();
    askNext();
}

void FBSendNotificationCommand::askNext() {
    // There must be an id left; `execute` and `onReply` both check that before they call.
    const std::string id = waiting_.back();
    waiting_.pop_back();
    FBConnectManager::gameRequestFacebook(request_->message, {id},
                                          {this, &FBSendNotificationCommand::onReply});
}

void FBSendNotificationCommand::onReply(const SocialReply& reply) {
    // With the targets a, b and c, the dialogs ask c and then b. If b is cancelled, a is not
    // asked, `replies_` holds two entries and `reached_` at most c.
    const SocialIds recipients = reply ? idsOf(reply.data["to"]) : SocialIds();
    Value told = reply ? reply.data : Value::object();
    // A failure is told as "cancel" as well; the list knows no third result.
    told.set("result", reply ? "success" : "cancel");
    told.set("recipients", idList(recipients));
    replies_.push(told);
    if (!recipients.empty()) {
        log::infoch("infoch", "Invited these people :", tarvex::join(recipients, ","));
        // Each dialog was opened for a single friend, so the first recipient is enough.
        reached_.push_back(recipients.front());
    }
    if (reply && !waiting_.empty()) return askNext();
    // The reply that ended the series is counted too, even if it was cancelled or failed.
    countRequests(request_->reason, replies_.size());
    if (request_->reason == SendType::INVITE) reportInvited(reached_);
    send(ApiCommands::HIDE_PICTURE);
    finish();
}

void FBSendNotificationCommand::finish() {
    endHandle(request_->progress, replies_);
    complete();
}

void FBInviteFriendCommand::execute(const Notification& notification) {
    const auto& post = bodyOf<PostVO>(notification, "Передан не правильный параметр");
    if (post.message.empty()) {
        log::errorch(SOCIAL_CHANNEL, nothingToSend);
        return complete();
    }
    showBlurredPicture();
    const auto& app = *model().get<tarvex::AppProxy>();
    const FBConnectManager::Reply reply{this, &FBInviteFriendCommand::onReply};
    // Here the network's own dialog offers the friends to choose from. On the other platforms the
    // recipients have to be named, so they are drawn from the post's targets.
    if (app.isMob() || app.isFB()) {
        FBConnectManager::gameInviteFacebook(post.message, reply);
    } else {
        FBConnectManager::gameRequestFacebook(post.message, drawAtRandom(post.targets, mostInvitedAtOnce),
                                              reply);
    }
}

void FBInviteFriendCommand::onReply(const SocialReply& reply) {
    send(ApiCommands::HIDE_PICTURE);
    log::infoch(SOCIAL_CHANNEL, reply.data);
    const bool cancelled = reply.outcome == SocialReply::Outcome::cancelled;
    log::infoch(SOCIAL_CHANNEL, reply       ? "Invitation succeeded!!!"
                                : cancelled ? "Invitation canceled!!!"
                                            : "Invitation faild!!!");
    if (reply) reportInvited(idsOf(reply.data["to"]));
    // Goes out after a cancelled or failed invitation too, so its arrival alone does not mean that
    // somebody was invited.
    send(ApiCommands::INVITATION_COMPLETE, reply.data);
    complete();
}

}  // namespace game
