/*
 * Opens the page's dialogs and carries their results back to the game. Requests and wall posts
 * take two commands: the outer one builds a PostVO and waits, the inner one passes it to the
 * bridge and sends the completion. Both hold the same PostVO, and its isAnswered, set just before
 * the completion is sent, tells the outer command that the reply is its own. Invitations and
 * payments are handled by one command each. The blurred picture shown before a dialog has to be
 * hidden on each way out.
 */
#include "game/callers.h"
#include "game/dataBase/analytics/track_event.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/quests/quest.h"
#include "game/httpProtocol/requests/messages.h"
#include "game/social/page_picture.h"
#include "game/social/random_draw.h"
#include "game/social/reach_friends.h"
#include "game/social/web/page_command.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/utils/log.h"

// The page's dialogs: requests to friends, invitations, posts and payments. One that the page refuses ends
// like one that the player has closed.

namespace game {

using platform::Body;
using platform::make;
using platform::Notification;
using platform::Ref;
using platform::Value;
using tarvex::AppProxy;
using tarvex::log;
using Page = ConnectorConstants;

namespace {

/// Only one network tells whom an invitation has reached; on the others it counts for all who do not play.
void reportInvitation(const platform::Model& model, SocialIds recipients) {
    if (!model.get<AppProxy>()->isFB()) {
        // What the caller passed is dropped here, so an empty list from the page does not mean
        // that nobody is reported.
        recipients.clear();
        for (const auto& one : model.get<FriendsProxy>()->generateFriendsListOutApp())
            recipients.push_back(one->id());
    }
    log::warning("invited   ", idList(recipients));
    reportInvited(recipients);
}

// ---- Requests ----

class SendNotificationCommand final : public PageCommand {
    void execute(const Notification& notification) override {
        request_ = &bodyOf<SendNotificationVO>(
            notification,
            "Тело оповещения \"sendSocialNotification\" должно быть экземпляром SendNotificationVO.");
        post_ = make<PostVO>();
        post_->targets = request_->targetIds();
        // One copy of the text for each target, as the inner command takes targets and messages in
        // pairs: three targets give three equal messages.
        post_->messages.assign(post_->targets.size(), request_->message);
        log::warning("SendNotificationCommand   ", idList(post_->targets));
        // Nobody to ask: the handle still ends, with an empty list. This comes before the picture
        // is shown, so there is none to hide.
        if (post_->targets.empty()) return finish(Value::list());

        // Listening starts before the request is sent, so that an early completion is not lost.
        waitForReplies();
        showBlurredPicture();
        send(ApiCommands::SEND_NOTIFICATIONS, post_);
    }

    void waitForReplies() {
        module().addResponceListener({this, &SendNotificationCommand::listener},
                                     ApiCommands::NOTIFICATION_COMPLETE);
    }

    // The completion name is shared by all requests, so one that arrives while this post is still
    // unanswered belongs to another command, and the wait begins again.
    void listener(const Body& body) {
        if (!post_->isAnswered) return waitForReplies();  // these are another's
        const Value& replies = body.value();
        bool hasGone = false;
        SocialIds reached;
        for (const Value& reply : replies.items()) {
            // Only successes are gathered. From a success that reached "a" and a cancelled one,
            // hasGone is true and reached is {"a"}. The flag is separate because a success may
            // name no recipients, and it must still count as an invitation.
            if (reply["result"] != Page::SUCCESS) continue;
            hasGone = true;
            for (std::string& id : idsOf(reply["recipients"])) reached.push_back(std::move(id));
        }
        countRequests(request_->reason, replies.size());
        if (request_->reason == SendType::INVITE && hasGone) reportInvitation(model(), reached);
        send(ApiCommands::HIDE_PICTURE);
        finish(replies);
    }

    // Shared by the empty case and the answered one, so that whoever holds the handle gets a list
    // either way.
    void finish(const Value& replies) {
        endHandle(request_->progress, replies);
        complete();
    }

    Ref<SendNotificationVO> request_;
    Ref<PostVO> post_;
};

/// One dialog for each friend, from the last to the first, until one does not succeed.
class NotificationsCommand final : public PageCommand {
    void execute(const Notification& notification) override {
        post_ = &bodyOf<PostVO>(notification);
        // Copies, because sendNext() uses them up while the post itself is shared with its sender.
        targets_ = post_->targets;
        messages_ = post_->messages;
        if (messages_.empty() || targets_.empty()) {
            log::errorch(SOCIAL_CHANNEL, nothingToSend);
            // Goes through finish() so that a sender waiting for the completion is released here
            // too.
            return finish();
        }
        // Set once for the whole run: a refusal at any dialog ends it with the replies gathered so
        // far.
        whenRefused(Page::SEND_NOTIFICATION, {this, &NotificationsCommand::finish});
        sendNext();
    }

    // Needs both lists to be non-empty, which execute() and onReply() check before each call. With
    // targets a, b, c the first dialog is for c, with the last message.
    void sendNext() {
        const NotificationData request{{targets_.back()}, messages_.back()};
        targets_.pop_back();
        messages_.pop_back();
        bridge().sendNotification(request, {this, &NotificationsCommand::onReply});
    }

    void onReply(const SocialEvent& reply) {
        logReply("onNotification " + std::to_string(targets_.size()) + " ", reply);
        // Stored before the result is looked at, so the reply that stops the run is reported too.
        // If c succeeds and b is cancelled, the completion carries two replies and a is not asked.
        replies_.push(reply.data());
        if (reply.result == Page::CANCEL) log::infoch(SOCIAL_CHANNEL, "Notification canceled!!!");
        if (reply.result != Page::SUCCESS || targets_.empty() || messages_.empty()) return finish();
        log::infoch(SOCIAL_CHANNEL, "Notification succeeded!!!");
        sendNext();
    }

    void finish() {
        // Has to be set before the send: the waiting command looks at this flag when it hears the
        // completion, and would take the replies for another's.
        post_->isAnswered = true;
        send(ApiCommands::NOTIFICATION_COMPLETE, replies_);
        complete();
    }

    Ref<PostVO> post_;
    SocialIds targets_;
    std::vector<std::string> messages_;
    Value replies_ = Value::list();
};

// Sends one invitation to many friends at once, in contrast to the requests above. A refusal goes
// straight to finish(), which hides the picture without reporting anybody.
class InviteCommand final : public PageCommand {
    void execute(const Notification& notification) override {
        const auto& post = bodyOf<PostVO>(notification);
        if (post.message.empty()) {
            log::errorch(SOCIAL_CHANNEL, nothingToSend);
            // Leaves before the picture is shown, so finish() is not needed.
            return complete();
        }
        showBlurredPicture();
        whenRefused(Page::INVITE_FRIENDS, {this, &InviteCommand::finish});
        // On this network the targets are cut to a random draw; the others get the whole list.
        const bool limited = model().get<AppProxy>()->isFB();
        bridge().inviteFriend(
            {post.message, limited ? drawAtRandom(post.targets, mostInvitedAtOnce) : post.targets},
            {this, &InviteCommand::onReply});
    }

    void onReply(const SocialEvent& reply) {
        logReply("onInvite ", reply);
        if (reply.result == Page::SUCCESS) {
            log::infoch(SOCIAL_CHANNEL, "Invitation succeeded!!!");
            reportInvitation(model(), reply.ids);
        }
        if (reply.result == Page::CANCEL) log::infoch(SOCIAL_CHANNEL, "Invitation canceled!!!");
        // Sent for a success and a cancellation alike, with the page's own data, so listeners must
        // look at the result.
        send(ApiCommands::INVITATION_COMPLETE, reply.data());
        finish();
    }

    void finish() {
        send(ApiCommands::HIDE_PICTURE);
        complete();
    }
};

// ---- Posts ----

class PostToWallCommand final : public PageCommand {
    void execute(const Notification& notification) override {
        const auto& wish = bodyOf<PostToWallVO>(
            notification, "Тело оповещения \"postToWall\" должно быть экземпляром PostToWallVO.");
        // Kept in a field because the listener needs it for the analytics after execute() has
        // returned.
        reason_ = wish.reason;
        post_ = make<PostVO>();
        post_->message = wish.message;
        post_->image = wish.imageURL;
        if (const auto& app = *model().get<AppProxy>(); app.isFB()) {
            // The addition is filled for this network alone. A reason "level" makes the second
            // link end in "fbPost/level.html"; no slash is put before "fbPost", so storageURL()
            // has to end with one.
            post_->addition = Value::object({{"appLink", app.applicationURL()},
                                             {"htmlLink", app.storageURL() + "fbPost/" + reason_ + ".html"},
                                             {"playerId", model().get<PlayerProxy>()->id()}});
        }
        // Must precede the send: an empty message makes WallPostCommand answer at once, and that
        // answer would be missed.
        module().addResponceListener({this, &PostToWallCommand::listener}, ApiCommands::WALL_POST_COMPLETE);
        showBlurredPicture();
        send(ApiCommands::SEND_WALLPOST, post_);
    }

    void listener(const Body& event) {
        if (!post_->isAnswered) return;  // this is another's
        // The listener stays through other commands' completions and is taken off when its own has
        // come, so one post is counted once.
        module().removeResponceListener({this, &PostToWallCommand::listener},
                                        ApiCommands::WALL_POST_COMPLETE);
        sendAnalytics(TrackEvent::POST_TO_WALL, reason_);
        // The quest advances on a success alone, while the analytics above and the completion
        // below go out for a cancelled post as well.
        if (event.value().text("type") == SocialEvent::WALL_POST_SUCCEEDED) Quest::add(QuestTaskAlias::POST);
        send(ApiCommands::HIDE_PICTURE);
        send(SocialCommands::POST_TO_WALL_COMPLETE, event);
        complete();
    }

    std::string reason_;
    Ref<PostVO> post_;
};

class WallPostCommand final : public PageCommand {
    void execute(const Notification& notification) override {
        post_ = &bodyOf<PostVO>(notification);
        if (post_->message.empty()) {
            log::errorch(SOCIAL_CHANNEL, nothingToSend);
            return cancel();
        }
        whenRefused(Page::ACTIVITY_POST, {this, &WallPostCommand::cancel});
        bridge().wallPost({post_->message, post_->image}, {this, &WallPostCommand::onReply}, post_->addition);
    }

    // An empty message and a refusal are made into a cancelled reply and take the usual way
    // through onReply(), so the sender is told and released in each case.
    void cancel() { onReply({SocialEvent::WALL_POST_CANCELED}); }

    void onReply(const SocialEvent& reply) {
        logReply("onPost ", reply);
        // As with the requests, the mark comes before the completion, which the sender would
        // otherwise ignore.
        post_->isAnswered = true;
        send(ApiCommands::WALL_POST_COMPLETE, reply.data());
        complete();
    }

    Ref<PostVO> post_;
};

// ---- Payments ----

class PaymantCommand final : public PageCommand {
    void execute(const Notification& notification) override {
        payment_ = &bodyOf<PaymentParams>(notification);
        // No time limit, since the player may take long over a payment.
        whenRefused(Page::SHOW_PAYMENT, {this, &PaymantCommand::onRefused});
        bridge().showPayment(*payment_, {this, &PaymantCommand::onReply});
    }

    /// The game goes on. But a page may still come to a success, and then the player has paid.
    void onRefused() {
        // Tells of the cancellation once, however often the refusal comes, and does not complete
        // the command, which goes on listening. Refused and then paid, the callback runs twice:
        // first with the cancellation, then with the success. Whoever handles payments must accept
        // that order.
        if (!std::exchange(isRefused_, true)) tell({SocialEvent::PAYMENT_CANCELED});
    }

    void onReply(const SocialEvent& reply) {
        tell(reply);
        complete();
    }

    void tell(const SocialEvent& reply) {
        logReply("callBackOrderBox ", reply);
        log::infoch(SOCIAL_CHANNEL, reply.type == SocialEvent::PAYMENT_SUCCESS ? "Payment succeeded!!!"
                                                                               : "Payment canceled!!!");
        send(ApiCommands::PAYMENT_COMPLETE, reply.data());
        payment_->callback(reply.data());
    }

    Ref<PaymentParams> payment_;
    bool isRefused_ = false;
};

}  // namespace

// Outer and inner commands must both be registered, as the outer ones reach the inner ones by
// name. The picture commands belong here because the dialogs send HIDE_PICTURE.
void registerPageDialogs(platform::Control& control) {
    control.reg<SendNotificationCommand>(SocialCommands::SEND_NOTIFICATION);
    control.reg<NotificationsCommand>(ApiCommands::SEND_NOTIFICATIONS);
    control.reg<NotificationCompleteCommand>(ApiCommands::NOTIFICATION_COMPLETE);
    control.reg<InviteCommand>(ApiCommands::SEND_INVITE);
    control.reg<PostToWallCommand>(SocialCommands::POST_TO_WALL);
    control.reg<WallPostCommand>(ApiCommands::SEND_WALLPOST);
    control.reg<PaymantCommand>(PaymentParams::SEND_PAYMENT);
    control.reg<ShowPictureCommand>(ApiCommands::SHOW_PICTURE);
    control.reg<HidePictureCommand>(ApiCommands::HIDE_PICTURE);
}

}  // namespace game
