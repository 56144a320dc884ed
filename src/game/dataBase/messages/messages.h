#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "game/dataBase/data_proxy.h"
#include "game/httpProtocol/requests/messages.h"

namespace game {

/// A message that waits for the player. It is also the body of "acceptMessage".
struct MessageItem final : platform::Object {
    MessageItem(std::string kind, std::string sender) : type(std::move(kind)), userID(std::move(sender)) {}

    const std::string type;  // one of `SrvAcceptMessageType`
    const std::string userID;
    /// The server has been asked to accept or remove it, and has not answered yet.
    bool isUnderWay = false;
};

using MessageList = std::vector<platform::Ref<MessageItem>>;

/// The body of "removeMessage". The handle ends when the message has gone.
struct RemoveMessageVO final : platform::Object {
    explicit RemoveMessageVO(platform::Ref<MessageItem> item, platform::Ref<tarvex::Progress> handle = {})
        : message(std::move(item)), progress(std::move(handle)) {}

    const platform::Ref<MessageItem> message;
    const platform::Ref<tarvex::Progress> progress;
};

struct SendMessageVO {
    std::string messageType;  // one of `SendType`
    std::string userID;
};

/// The body of "sendMessage": messages of one type. The handle ends with the friends whom the server has
/// taken them for.
struct SendMessageList final : platform::Object {
    std::vector<SendMessageVO> messages;
    platform::Ref<tarvex::Progress> progress;
};

/// How one kind of message is shown. Title, text and button are keys of the texts.
struct PanelConfig {
    std::string buttonType;
    std::string title;
    std::string text;
    std::string icon;  // a link; may be empty
};

/// The kind of panel that shows messages of this type.
std::string_view panelTypeOf(std::string_view messageType);

/// The player's post: at most one message of each type from each sender.
class MessagesProxy final : public DataProxy {
public:
    void onRegister() override;
    /// Reads "messagesData": its "list" is added, then its "remove" is dropped. And "messages", an object
    /// like the settings' file, which replaces the panels that it names.
    void updateData(const platform::Value& data);

    /// Messages of one type stand together.
    MessageList generateItemsList(const std::function<bool(const MessageItem&)>& filter = {}) const;
    MessageItem* getMessage(std::string_view type, std::string_view friendID) const;
    int messagesCount() const { return static_cast<int>(messages_.size()); }
    /// Those that can be shown: there is a panel for them, and their sender may be a friend.
    MessageList generateReadableList() const;
    /// Null for a kind of panel that the settings do not have.
    const PanelConfig* getPanelConfig(std::string_view panelType) const;

private:
    void add(const std::string& type, const std::string& sender);

    MessageList messages_;
    std::map<std::string, PanelConfig, std::less<>> panels_;
};

}  // namespace game
