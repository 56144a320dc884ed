/*
 * Keeps the messages that wait for the player, and the panels that show them. The settings file
 * and the updates both enter through updateData: panels are replaced by type, new messages go
 * through add, and removals follow. The list holds one message for a type and sender, with equal
 * types side by side. Readers get copies of it, filtered on request by whether the sender and a
 * panel allow showing.
 */
#include "game/dataBase/messages/messages.h"

#include <algorithm>

#include "game/dataBase/data_file.h"
#include "game/dataBase/friends/friends.h"
#include "game/lookup.h"

namespace game {

using platform::Value;

namespace {

struct UpdateMessagesDataCommand final : UpdateCommand<MessagesProxy> {};

std::string senderOf(const Value& entry) {
    std::string id;
    readKey(entry, "friendID", id);
    return id;
}

}  // namespace

/// Those of requests go by what the player would do.
std::string_view panelTypeOf(std::string_view messageType) {
    using Type = SrvAcceptMessageType;
    if (messageType == Type::ACCEPT_LIFE_ASK) return "send_life";
    if (messageType == Type::ACCEPT_BALLOON_ASK) return "send_balloon";
    // A type without a special case comes back as the caller's own view, so the result lives no
    // longer than that text.
    return messageType == Type::ACCEPT_HELPING ? "send_help" : messageType;
}

void MessagesProxy::onRegister() {
    onTransfer<UpdateMessagesDataCommand>();
    const auto readFile = [this](const tarvex::Result& file) {
        // Wrapped under "messages", the file looks like an update, so updateData finds its panels
        // at "messages"/"messages".
        updateData(Value::object({{"messages", dataOfFile(file)}}));
    };
    requestDataFile("messages", {this, readFile});
}

void MessagesProxy::updateData(const Value& data) {
    const auto takePanel = [this](const Value& panel) {
        panels_[panel.text("type")] = {panel.text("buttonType"), panel.text("title"), panel.text("text"),
                                       panel.text("icon")};
    };
    const Value& panels = data["messages"]["messages"];  // a list, or an object by any keys
    for (const Value& panel : panels.items()) takePanel(panel);
    for (const auto& field : panels.fields()) takePanel(field.second);
    const Value& block = data["messagesData"];
    for (const Value& entry : block["list"].items()) add(entry.text("type"), senderOf(entry));
    // Comes after the adding, so an entry in both lists ends up removed. For an unknown one
    // getMessage gives null, which matches no stored item.
    for (const Value& entry : block["remove"].items()) {
        const MessageItem* gone = getMessage(entry.text("type"), senderOf(entry));
        std::erase_if(messages_, [&](const auto& message) { return message.get() == gone; });
    }
}

void MessagesProxy::add(const std::string& type, const std::string& sender) {
    if (type.empty() || sender.empty() || getMessage(type, sender)) return;
    const auto lastOfType = std::find_if(messages_.rbegin(), messages_.rend(),
                                         [&](const auto& message) { return message->type == type; });
    // Turned forward, the reverse iterator points just behind its element: in [a, a, b] a new "a"
    // goes to index 2. A type not yet there goes to the end.
    messages_.insert(lastOfType == messages_.rend() ? messages_.end() : lastOfType.base(),
                     platform::make<MessageItem>(type, sender));
}

MessageList MessagesProxy::generateItemsList(const std::function<bool(const MessageItem&)>& filter) const {
    MessageList list = messages_;
    if (filter) std::erase_if(list, [&](const auto& message) { return !filter(*message); });
    return list;
}

MessageList MessagesProxy::generateReadableList() const {
    const auto& friends = *model().get<FriendsProxy>();
    return generateItemsList([&](const MessageItem& message) {
        // Until panels have been read this list stays empty, though messagesCount already counts
        // the messages.
        return !friends.isStranger(message.userID) && getPanelConfig(panelTypeOf(message.type));
    });
}

MessageItem* MessagesProxy::getMessage(std::string_view type, std::string_view friendID) const {
    const auto found = std::ranges::find_if(
        messages_, [&](const auto& message) { return message->type == type && message->userID == friendID; });
    return found == messages_.end() ? nullptr : found->get();
}

const PanelConfig* MessagesProxy::getPanelConfig(std::string_view panelType) const {
    return findIn(panels_, panelType);
}

}  // namespace game
