/*
 * Keeps the callbacks of those who wait for a reply of the hosting page and calls them when the
 * notification of that name comes. Replies reach them in two ways: response calls the waiting
 * listeners once and drops them, while passOn leaves them registered. NotificationCompleteCommand
 * feeds its notification into the first way.
 */
#include "game/social/social_module.h"

#include "game/social/social_commands.h"

namespace game {

using platform::Notification;

void SocialModuleMediator::onRegister() {
    for (const auto name : {ApiCommands::PLAYER_INFO_LOADED, ApiCommands::FRIENDS_INFO_LOADED})
        addNotificationListener(name, {this, &SocialModuleMediator::respond});
    // These replies go through passOn, so a listener stays until it is removed by
    // removeResponceListener.
    for (const auto name : {ApiCommands::WALL_POST_COMPLETE, ApiCommands::GET_GROUPS_INFO_COMPLETE,
                            ApiCommands::GET_LIKE_LIST_COMPLETE, ApiCommands::GET_REPOST_LIST_COMPLETE})
        addNotificationListener(name, {this, &SocialModuleMediator::passOn});
}

void SocialModuleMediator::dispose() {
    waiting_.clear();
    // The listeners are gone by now, so a late reply from the closing bridge calls none of them.
    // The member is emptied before the bridge is disposed of, so nobody can reach it through the
    // mediator meanwhile.
    if (const auto ending = std::exchange(bridge, {})) ending->dispose();
    Mediator::dispose();
}

void SocialModuleMediator::addResponceListener(const Listener& listener, std::string_view notificationName) {
    waiting_.addListener(listener, notificationName);
}

void SocialModuleMediator::removeResponceListener(const Listener& listener,
                                                  std::string_view notificationName) {
    waiting_.removeListener(listener, notificationName);
}

void SocialModuleMediator::response(std::string_view notificationName, const platform::Body& body) {
    // Forgotten first: whoever begins to wait during these calls waits for the next reply.
    const auto listeners = waiting_.getListeners(notificationName);
    waiting_.removeKey(notificationName);
    for (const Listener& listener : listeners) listener(body);
}

void SocialModuleMediator::respond(const Notification& notification) {
    response(notification.name(), notification.body());
}

void SocialModuleMediator::passOn(const Notification& notification) {
    waiting_.dispatch(notification.name(), notification.body());
}

void NotificationCompleteCommand::execute(const Notification& notification) {
    // Without the mediator nobody can be waiting, and the command just completes.
    if (auto* module = view().get<SocialModuleMediator>())
        module->response(notification.name(), notification.body());
    complete();
}

}  // namespace game
