#pragma once

#include "game/dataBase/messages/messages.h"

namespace game {

/// Takes one message to the server, unless it is on its way there already.
class MessageCommand : public platform::Command {
public:
    void dispose() override;

protected:
    /// False, and the command has ended, when another has it.
    bool take(MessageItem& message);
    platform::Value requestData() const;

    platform::Ref<MessageItem> message_;
};

/// On "acceptMessage", with a `MessageItem`.
class AcceptMessageCommand final : public MessageCommand {
public:
    void execute(const platform::Notification& notification) override;

private:
    void accept();
    void onAnswer(const platform::Value& state);
    void replyToSender();
};

/// On "removeMessage", with a `RemoveMessageVO`.
class RemoveMessageCommand final : public MessageCommand {
public:
    void execute(const platform::Notification& notification) override;
};

/// On "sendMessage", with a `SendMessageList`. The friends have been asked already, so it waits for a late
/// login.
class SendMessageCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
    bool survivesReload() const override { return true; }

private:
    void tellServer();

    platform::Ref<SendMessageList> list_;
};

}  // namespace game
