#pragma once

#include "game/dataBase/messages/messages.h"
#include "game/views/windows/game_window.h"

namespace game {

class ListView;

/// The letters from friends, each to take or to throw away. It closes when none is left.
class MessagesMediator final : public GameWindow {
public:
    static constexpr std::string_view NAME = "MessagesMediator";
    MessagesMediator();

    /// After a login: opens it when messages wait, once their senders have been looked up.
    static void openIfDue();

    /// Accepts them all.
    void sendAllMes();
    /// The gate is open: whatever help for it is left is thrown away.
    void clearAndClose();
    void buildList();

private:
    struct Letter {
        platform::Ref<MessageItem> message;
        std::string sender;  // his name, as far as the network has told it
        bool operator==(const Letter&) const = default;
    };

    void fill() override;
    void onDataTransfer();
    std::vector<Letter> readableLetters() const;
    void fillPanel(tarvex::Composition2D& panel, int index);
    void accept(const platform::Ref<MessageItem>& message);
    void remove(const platform::Ref<MessageItem>& message);

    std::vector<Letter> shown_;
    platform::Weak<ListView> list_;
    bool rebuildIsDue_ = false;
};

}  // namespace game
