/*
 * Takes friends' messages to the server: accepting one, removing one, or sending a whole list.
 * Accepting and removing share the mark isUnderWay on the message itself: take() sets it before
 * anything is asked and dispose() clears it, so two commands never work on one message at a time.
 * Accepting waits for the login, asks the server, replies to the sender and then passes the new
 * state on. Sending keeps its list until the login is there, puts all recipients into one request
 * and ends without waiting for the answer.
 */
#include "game/controller/friends/message_commands.h"

#include "game/callers.h"
#include "game/dataBase/ask.h"
#include "game/dataBase/texts/localized.h"
#include "game/dataBase/update_data_vo.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/login_merge.h"
#include "game/social/reach_friends.h"
#include "game/social/social_bodies.h"
#include "game/social/social_commands.h"

namespace game {

using platform::Notification;
using platform::ThrowError;
using platform::Value;

// On false the command has already completed, so the caller must return at once. message_ is set
// only on success; requestData() therefore needs a take() that returned true.
bool MessageCommand::take(MessageItem& message) {
    if (message.isUnderWay) {
        complete();
        return false;
    }
    message.isUnderWay = true;
    message_ = &message;
    return true;
}

Value MessageCommand::requestData() const {
    return MessageRequest::prepareRequestData(message_->type, {message_->userID});
}

void MessageCommand::dispose() {
    // A command that was refused has no message_, so it leaves the mark of the command that does
    // own the message alone.
    if (message_) message_->isUnderWay = false;
    Command::dispose();
}

void AcceptMessageCommand::execute(const Notification& notification) {
    auto& message = bodyOf<MessageItem>(notification,
                                        "Телом оповещения \"AcceptMessageCommand\" должен быть MessageItem");
    if (take(message)) whenLoggedIn({this, &AcceptMessageCommand::accept});
}

void AcceptMessageCommand::accept() {
    // The server adds a gift to what it was last told. While others are under way it is ahead of the device.
    const auto isOther = [this](const MessageItem& one) { return one.isUnderWay && &one != message_.get(); };
    // take() has already marked this message, so the filter must leave it out; otherwise the list
    // would never be empty and the progress would never be sent from here.
    if (model().get<MessagesProxy>()->generateItemsList(isOther).empty())
        send(GameNotifications::SEND_OFFLINE_PROGRESS);
    sendRequest<RequestAcceptMessage>({.data = requestData(),
                                       .server = true,
                                       .onAnswer = {this, &AcceptMessageCommand::onAnswer},
                                       .onFailure = {this, &AcceptMessageCommand::complete}});
}

void AcceptMessageCommand::onAnswer(const Value& state) {
    // The reply needs the sender's ID and the type from message_, so it is made before the command
    // ends.
    replyToSender();
    complete();  // a message that the server has not accepted is free again for whoever reads the answer
    transferData(state, RequestAcceptMessage::NAME);
}

// Nothing is sent when the sender is not found among the friends, or when the type is none of the
// three below. The reply goes to the sender alone, as a list of one.
void AcceptMessageCommand::replyToSender() {
    FriendData* sender = model().get<FriendsProxy>()->getFriendByID(message_->userID);
    if (!sender) return;
    const auto reply = [&](const std::string& words, std::string_view reason) {
        send(SocialCommands::SEND_NOTIFICATION,
             platform::make<SendNotificationVO>(words, reason, FriendList{sender}));
    };
    using Type = SrvAcceptMessageType;
    const std::string& type = message_->type;
    if (type == Type::ACCEPT_LIFE_ASK) reply(lifeGreeting(), SendType::SEND_LIFE);
    if (type == Type::ACCEPT_HELPING) reply(localized("message_text_2"), SendType::SEND_HELP_ASK);
    if (type == Type::ACCEPT_HELPING_MOON) reply(localized("message_text_7"), SendType::SEND_HELP_ASK_MOON);
}

void RemoveMessageCommand::execute(const Notification& notification) {
    const auto* removal = notification.body<RemoveMessageVO>();
    if (!removal || !removal->message)
        throw ThrowError("Телом оповещения \"removeMessage\" должен быть RemoveMessageVO.");
    if (!take(*removal->message)) return;
    // Answer and failure end the command alike, so the mark is taken off in both cases and a
    // failed removal can be tried again.
    ask<RequestRemoveMessage>({.data = requestData(),
                               .server = true,
                               .progress = removal->progress,
                               .onAnswer = {this, &RemoveMessageCommand::complete},
                               .onFailure = {this, &RemoveMessageCommand::complete}});
}

void SendMessageCommand::execute(const Notification& notification) {
    list_ = &bodyOf<SendMessageList>(notification,
                                     "Телом оповещения \"sendMessage\" должен быть список SendMessageVO.");
    // Besides sparing a request, this guarantees tellServer() at least one message, without which
    // back() would be undefined.
    if (list_->messages.empty()) return complete();
    whenLoggedIn({this, &SendMessageCommand::tellServer});
}

void SendMessageCommand::tellServer() {
    std::vector<std::string> recipients;
    for (const SendMessageVO& message : list_->messages) recipients.push_back(message.userID);
    // Help is sent only to a gate that the server knows of.
    send(GameNotifications::SEND_OFFLINE_PROGRESS);
    // One request carries one type, that of the last message, for all recipients. Three messages
    // thus become one request with three IDs, and the types of the first two are not read, so a
    // list should hold messages of one type.
    const Value data = MessageRequest::prepareRequestData(list_->messages.back().messageType, recipients);
    // The handle of the list travels with the request, so the command can end at once; whoever
    // waits is served by the handle, not by this command.
    ask<RequestSendMessage>({.data = data, .server = true, .progress = list_->progress});
    complete();
}

}  // namespace game
