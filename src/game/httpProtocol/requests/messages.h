#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "game/httpProtocol/request.h"

// Messages between friends. Only the server knows them: there are no local rules.

namespace game {

/// What waits for the player.
struct SrvAcceptMessageType {
    static constexpr std::string_view ACCEPT_LIFE = "accept_life";
    static constexpr std::string_view ACCEPT_LIFE_ASK = "accept_life_ask";
    static constexpr std::string_view ACCEPT_BALLOON = "accept_balloon";
    static constexpr std::string_view ACCEPT_BALLOON_ASK = "accept_balloon_ask";
    /// A friend has helped at the player's gate.
    static constexpr std::string_view ACCEPT_HELP = "accept_help";
    /// A friend asks for help at his own.
    static constexpr std::string_view ACCEPT_HELPING = "accept_helping";
    static constexpr std::string_view ACCEPT_HELP_MOON = "accept_help_moon";
    static constexpr std::string_view ACCEPT_HELPING_MOON = "accept_helping_moon";
    /// An invited friend has come. The server does not know this one.
    static constexpr std::string_view ACCEPT_REWARD = "accept_reward";
};

/// What the player sends.
struct SendType {
    static constexpr std::string_view SEND_LIFE = "send_life";
    static constexpr std::string_view SEND_LIFE_ASK = "send_life_ask";
    static constexpr std::string_view SEND_BALLOON = "send_balloon";
    static constexpr std::string_view SEND_BALLOON_ASK = "send_balloon_ask";
    static constexpr std::string_view SEND_HELP_ASK = "send_help_ask";
    static constexpr std::string_view SEND_HELP_ASK_MOON = "send_help_me_moon";
    /// Only a reason for the network's request, never a message.
    static constexpr std::string_view INVITE = "invite";
};

/// How the device remembers a message that it has taken: "accept_life/1002".
std::string takenMessage(std::string_view type, const platform::Value& sender);
/// The client state in which the messages of one type from these senders are gone.
platform::Value messagesRemoved(std::string_view type, const platform::Value& senders);

class MessageRequest : public KeyedRequest {
public:
    static constexpr const char* SEND_TYPE = "alias";
    static constexpr const char* RECIPIENTS = "friends";

    static platform::Value prepareRequestData(std::string_view type, const std::vector<std::string>& friends);

protected:
    explicit MessageRequest(std::string_view name) : KeyedRequest(name, {SEND_TYPE, RECIPIENTS}) {}
    std::string type() const { return requestData().text(SEND_TYPE); }
};

/// Takes what a message offers, or grants what it asks. What the server gives goes into the local state, too.
/// It names the device, so that no other of the player's gets the same gift.
struct RequestAcceptMessage final : MessageRequest {
    static constexpr std::string_view NAME = "acceptMessage";
    RequestAcceptMessage() : MessageRequest(NAME) {}
    platform::Value packing(const platform::Value& data) const override;
    platform::Value response(const platform::Value& answer) override;
};

struct RequestRemoveMessage final : MessageRequest {
    static constexpr std::string_view NAME = "removeMessage";
    RequestRemoveMessage() : MessageRequest(NAME) {}
    platform::Value response(const platform::Value& answer) override;
};

struct RequestSendMessage final : MessageRequest {
    static constexpr std::string_view NAME = "sendMessage";
    RequestSendMessage() : MessageRequest(NAME) {}
    platform::Value packing(const platform::Value& data) const override;
    platform::Value response(const platform::Value& answer) override;
};

}  // namespace game
