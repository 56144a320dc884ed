/*
 * Carries what screens want from the social network: posts, requests to friends, lives and
 * invitations. sendToFriends runs a command that sends the network's request, collects the ids it
 * has reached, reports them to the caller and then either marks them as invited or sends them the
 * game's message. The other functions wrap that call, send a notification of their own, or serve
 * the network commands by counting requests, adding late friends and reporting invitations to the
 * server.
 */
#include "game/social/reach_friends.h"

#include "game/dataBase/analytics/track_event.h"
#include "game/dataBase/messages/messages.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/quests/quest.h"
#include "game/dataBase/texts/localized.h"
#include "game/dataBase/update_data_vo.h"
#include "game/dataBase/viralQuest/viral_quest.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/login_merge.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/requests/friends.h"
#include "game/proxies.h"
#include "game/screens.h"
#include "game/social/social_bodies.h"
#include "game/social/social_commands.h"
#include "game/social/social_module.h"
#include "platform/app/timers.h"
#include "tarvex/framework/common/app_proxy.h"

namespace game {

using platform::make;
using platform::Value;
using tarvex::Progress;

namespace {

platform::Facade& game() { return platform::Facade::instance(); }

// One errand from the request to the server's answer. The command holds the errand and the reached
// ids itself, so the screen that asked may be gone by then. The order is execute, readReplies,
// onReplied, then for anything but an invitation readAnswer and onAnswered.
class SendToFriendsCommand final : public platform::Command {
public:
    struct Errand final : platform::Object {
        std::string message;
        std::string sendType;
        FriendList friends;
        OnReached onReached;
    };

    void execute(const platform::Notification& notification) override {
        // Everything after this reads errand_ without a check, so the body has to be an Errand.
        errand_ = notification.body<Errand>();
        // Connected, but offline since the start: nobody would answer.
        if (!control().has(SocialCommands::SEND_NOTIFICATION)) return onReplied();
        send(SocialCommands::SEND_NOTIFICATION,
             make<SendNotificationVO>(
                 errand_->message, errand_->sendType, errand_->friends,
                 awaiting(&SendToFriendsCommand::readReplies, &SendToFriendsCommand::onReplied)));
    }

private:
    /// The handle of a question. `then` comes also without an answer.
    platform::Ref<Progress> awaiting(void (SendToFriendsCommand::*read)(const tarvex::Result&),
                                     void (SendToFriendsCommand::*then)()) {
        return Progress::get({this, then})->concat(Progress::get({this, read}));
    }

    void readReplies(const tarvex::Result& replies) {
        for (const Value& reply : replies.data().value().items()) {
            // A cancelled dialog adds nobody; the ids of all successful ones are gathered in one
            // list.
            if (reply["result"] != "success") continue;
            for (std::string& id : idsOf(reply["recipients"])) reached_.push_back(std::move(id));
        }
    }

    void onReplied() {
        // The caller hears of the result first, with an empty list if nobody was reached, and
        // before any message goes to the server.
        errand_->onReached(reached_);
        if (reached_.empty()) return complete();
        if (errand_->sendType == SendType::INVITE) {
            for (const std::string& id : reached_) {
                // The network may name someone whom the friends' model does not hold; he is passed
                // over.
                if (FriendData* one = model().get<FriendsProxy>()->getFriendByID(id)) one->invited = true;
            }
            return complete();
        }
        const auto list = make<SendMessageList>();
        for (const std::string& id : reached_) list->messages.push_back({errand_->sendType, id});
        list->progress = awaiting(&SendToFriendsCommand::readAnswer, &SendToFriendsCommand::onAnswered);
        // Set before the message goes out, so that a second life cannot be offered to the same
        // friends while the answer is on its way.
        allowLives(false);
        send(GameNotifications::SEND_MESSAGE, list);
    }

    void readAnswer(const tarvex::Result& answer) {
        // The ids that the server names are struck out, and only the others stay for onAnswered.
        // If 1, 2 and 3 were reached and the answer holds 1 and 3, just 2 can be sent a life
        // again.
        for (const auto& [id, entry] : answer.data().value()["friends"].fields()) std::erase(reached_, id);
    }

    /// Whoever is left has got the network's request, but no life from the server.
    void onAnswered() {
        allowLives(true);
        complete();
    }

    /// The server's answer says the same, a little later.
    void allowLives(bool allowed) const {
        // Other kinds of message leave the lives alone, and with nobody left there is nothing to
        // change.
        if (errand_->sendType != SendType::SEND_LIFE || reached_.empty()) return;
        Value friends;
        for (const std::string& id : reached_) friends.edit(id).set("availableSendLife", allowed);
        transferData(Value::object({{"friends", friends}}));
    }

    platform::Ref<Errand> errand_;
    SocialIds reached_;
};

std::string invitation() { return localized("ask_window_text_message_5"); }

/// For friends whom the last login has not named: the server tells nothing of them. In a level that login
/// still counts, as what he pays for there has to come at once.
void logInOnceMore() {
    constexpr double momentMs = 1000;
    if (screens::levelIsOnScreen()) {
        // Looks again every second until no level is on the screen.
        platform::Timers::after(momentMs, {&proxy<FriendsProxy>(), &logInOnceMore});
        return;
    }
    OfflineProxy::get().hasMergedLogin = false;
    send(GameNotifications::SEND_OFFLINE_PROGRESS);
}

}  // namespace

void sharePost(const std::string& message, std::string_view reason, std::string_view pagePicture) {
    const auto& app = proxy<tarvex::AppProxy>();
    const auto* page = game().view.get<SocialModuleMediator>();
    // The other networks link a post to nothing by themselves.
    const std::string words = app.isMob() || app.isFB() ? message : message + ' ' + app.applicationURL();
    // The mediator is not registered on a device, so the picture's address stays empty there.
    const std::string picture = page ? page->postGraphicLinksObj.text(pagePicture) : std::string();
    send(SocialCommands::POST_TO_WALL, make<PostToWallVO>(words, picture, reason));
}

void sendToFriends(const std::string& message, std::string_view sendType, FriendList friends,
                   OnReached onReached) {
    const auto errand = make<SendToFriendsCommand::Errand>();
    errand->message = message;
    errand->sendType = sendType;
    errand->friends = std::move(friends);
    errand->onReached = std::move(onReached);
    // The command is run by its class, with the errand as the body; no screen has to listen for
    // its end.
    game().control.run(platform::classOf<SendToFriendsCommand>(), {"sendToFriends", errand, {}});
}

void sendLife(FriendList friends, OnReached onReached) {
    sendToFriends(lifeGreeting(), SendType::SEND_LIFE, std::move(friends), std::move(onReached));
}

void inviteFriend(FriendData& one, OnReached onReached) {
    sendToFriends(invitation(), SendType::INVITE, {&one}, std::move(onReached));
}

void inviteByDialog(std::vector<std::string> ids) {
    const auto post = make<PostVO>();
    post->message = invitation();
    // The list may be empty, as it is by default; it goes out as it is.
    post->targets = std::move(ids);
    send(ApiCommands::SEND_INVITE, post);
}

std::string lifeGreeting() { return localized("message_text_4", {proxy<PlayerProxy>().firstName()}); }

// The analytics get one event for the round, whatever the number of dialogs, while the quests
// advance by that number: three dialogs of SEND_LIFE add 3 to its task. Types other than these two
// touch no quest.
void countRequests(const std::string& sendType, std::size_t dialogs) {
    sendAnalytics(TrackEvent::SOCIAL_NOTIFICATION, sendType);
    if (sendType == SendType::SEND_LIFE) Quest::add(QuestTaskAlias::SEND_LIFE, static_cast<int>(dialogs));
    if (sendType == SendType::SEND_LIFE_ASK) Quest::add(QuestTaskAlias::ASK_LIFE, static_cast<int>(dialogs));
}

void addLateFriends(const std::vector<FriendInfoVO>& friends) {
    // The models get the friends right away; the login that tells the server waits until the
    // player is logged in and out of a level.
    transferData(friendsBlock(friends));
    whenLoggedIn({&proxy<FriendsProxy>(), &logInOnceMore});
}

void reportInvited(const std::vector<std::string>& ids) {
    // An empty list does not raise the flag, nor does it lower one raised before. The request is
    // made in both cases.
    proxy<ViralQuestProxy>().invitationSent |= !ids.empty();
    const std::string& player = proxy<PlayerProxy>().id();
    sendRequest<RequestInvite>({.data = RequestInvite::prepareRequestData(player, ids), .server = true});
}

}  // namespace game
