/*
 * Shows the readable messages as rows to accept or remove, and follows the data while it is open.
 * MessagesProxy gives the messages and FriendsProxy the names; readableLetters joins them,
 * buildList keeps the result in shown_, and fillPanel draws each row from it by index. Accepting
 * and removing only send notifications: a row goes when DATA_TRANSFER leads to a rebuilt list.
 * Before a login's messages open the window, their senders are looked up, so that the rows can
 * show names and pictures.
 */
#include "game/views/windows/messages/messages_window.h"

#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/update_data_vo.h"
#include "game/dataBase/viralQuest/viral_quest.h"
#include "game/game_notifications.h"
#include "game/lookup.h"
#include "game/screens.h"
#include "game/social/social_bodies.h"
#include "game/social/social_commands.h"
#include "game/sounds/sounds.h"
#include "game/views/mediators.h"
#include "game/views/widgets/avatar.h"
#include "game/views/widgets/list_view.h"
#include "game/views/widgets/picture.h"
#include "tarvex/framework/render/views/text.h"

namespace game {

using platform::make;
using platform::Ref;
using tarvex::Composition2D;
using tarvex::Text2D;
using Type = SrvAcceptMessageType;

namespace {

constexpr double rowPitch = 146, iconSize = 46;
constexpr double gatheringMs = 120;

/// Asks the network who those are that write, and of whom it has told nothing yet.
void lookUpSenders(const platform::Callback<>& then) {
    const auto& friends = proxy<FriendsProxy>();
    SocialIds unknown;
    for (const auto& message : proxy<MessagesProxy>().generateReadableList()) {
        const FriendData* sender = friends.getFriendByID(message->userID);
        // A friend whose name has come but whose avatar has not still counts as unknown, and is
        // asked for again.
        const bool isKnown = sender && !sender->firstName().empty() && !sender->avatar().empty();
        // A sender of several letters is asked for once: letters from 7, 7 and 9, all unknown,
        // give the list 7, 9.
        if (!isKnown && !contains(unknown, message->userID)) unknown.push_back(message->userID);
    }
    // With nobody to ask about, the callback runs at once, before this function returns; otherwise
    // it travels with the request as its progress.
    if (unknown.empty()) return then();
    game::send(ApiCommands::GET_ONE_FRIEND_INFO, make<AddFriendVO>(unknown, tarvex::Progress::get(then)));
}

// Both callers run this before they read the readable list.
void throwAwayLettersOfStrangers() {
    const auto& friends = proxy<FriendsProxy>();
    const auto isStrangers = [&](const MessageItem& message) { return friends.isStranger(message.userID); };
    for (const auto& message : proxy<MessagesProxy>().generateItemsList(isStrangers))
        game::send(GameNotifications::REMOVE_MESSAGE, make<RemoveMessageVO>(message));
}

class MessagesButtonsCommand final : public WindowButtons<MessagesMediator> {
    void pressed(const std::string& button) override {
        if (button == "btnAccept") window().sendAllMes();
        if (button == "btnClose") closeWindow();
    }
};

class MessagesTextUpdateCommand final : public WindowTexts<MessagesMediator> {
    void write(MessagesMediator& window) override { window.buildList(); }
};

}  // namespace

MessagesMediator::MessagesMediator()
    : GameWindow(NAME, Priority::PRIORITY_NORMAL,
                 commands<MessagesButtonsCommand, MessagesTextUpdateCommand>()) {
    backdrop = Backdrop::whenOpen;
}

void MessagesMediator::openIfDue() {
    auto& messages = proxy<MessagesProxy>();
    // This may run long after openIfDue has returned, so the messages and the screen are looked at
    // only here and not when the request is sent.
    const auto open = [&messages] {
        throwAwayLettersOfStrangers();
        // The network may have been slow. Whoever has begun a level meanwhile finds the icon after it.
        if (!messages.generateReadableList().empty() && !screens::levelIsOnScreen())
            openWindow<MessagesMediator>();
    };
    lookUpSenders({&messages, open});
}

void MessagesMediator::fill() {
    list_ = &part("list").addComponent<ListView>(part("messagePanel"), rowPitch);
    // The listener is in place before the request goes out, so that a transfer the request causes
    // is not missed.
    addNotificationListener(GameNotifications::DATA_TRANSFER, {this, &MessagesMediator::onDataTransfer});
    lookUpSenders({});
}

/// "Take all" brings an answer for each letter: those that come close together make one new list.
void MessagesMediator::onDataTransfer() {
    // The first transfer sets the flag and starts the timer; those that follow within 120 ms end
    // here. Transfers at 0, 50 and 110 ms make one rebuild at 120 ms, and one at 130 ms starts a
    // new wait.
    if (std::exchange(rebuildIsDue_, true)) return;
    const auto rebuild = [this] {
        // The flag falls before the list is compared, so a transfer that comes during the rebuild
        // can start the next wait. The list is built again only if a letter or a sender's name
        // differs from what is shown.
        rebuildIsDue_ = false;
        if (readableLetters() != shown_) buildList();
    };
    platform::Timers::after(gatheringMs, {this, rebuild});
}

std::vector<MessagesMediator::Letter> MessagesMediator::readableLetters() const {
    std::vector<Letter> letters;
    for (const auto& message : model().get<MessagesProxy>()->generateReadableList()) {
        const FriendData* sender = model().get<FriendsProxy>()->getFriendByID(message->userID);
        letters.push_back({message, sender ? shortName(*sender) : localized("friend_unnamed")});
    }
    return letters;
}

void MessagesMediator::buildList() {
    if (isClosing()) return;
    throwAwayLettersOfStrangers();
    // shown_ has to be filled before show is called, because fillPanel finds its letter there by
    // the row's index.
    shown_ = readableLetters();
    list_->show(shown_.size(), {this, &MessagesMediator::fillPanel});
    // The texts command calls buildList too, so an empty list closes the window from a timer and
    // not in the middle of the caller's work.
    if (shown_.empty()) platform::Timers::after(0, {this, [this] { close(); }});
}

void MessagesMediator::fillPanel(Composition2D& panel, int index) {
    const Ref<MessageItem> message = shown_[static_cast<std::size_t>(index)].message;
    const std::string& senderName = shown_[static_cast<std::size_t>(index)].sender;
    const FriendData* sender = model().get<FriendsProxy>()->getFriendByID(message->userID);
    const PanelConfig& config = *model().get<MessagesProxy>()->getPanelConfig(panelTypeOf(message->type));
    // In a request for a life or a balloon the first name in the text is the player's own, in the
    // other letters the sender's; the second is the sender's in both. With Ann as sender the
    // arguments are player, Ann for a request and Ann, Ann otherwise.
    const bool asksThePlayer =
        message->type == Type::ACCEPT_LIFE_ASK || message->type == Type::ACCEPT_BALLOON_ASK;
    const std::string named = asksThePlayer ? shortName(*model().get<PlayerProxy>()) : senderName;
    const int coins = model().get<ViralQuestProxy>()->prizeInvited();

    showAvatar(panel.child<Composition2D>("messageAvatar"), sender ? sender->avatarDef() : nullptr);
    if (!config.icon.empty())
        loadPicture(panel.child<Composition2D>("messageImage"), config.icon, iconSize, iconSize);
    // Only a reward shows a count, such as x5 when prizeInvited gives 5; the other rows get an
    // empty text.
    panel.child<Text2D>("rewardCount")
        .setText(message->type == Type::ACCEPT_REWARD ? 'x' + std::to_string(coins) : "");
    panel.child<Text2D>("messageTitle").setText(localized(config.title));
    panel.child<Text2D>("messageText").setText(localized(config.text, {named, senderName}));
    panel.child<Text2D>("messageBtn.txt").setText(localized(config.buttonType));

    // The row may be gone before a new list is made; its message must not be kept alive by it.
    const auto on = [&](std::string_view button, auto deed) {
        const auto act = [this, deed, its = platform::Weak<MessageItem>(message.get())] {
            if (its) (this->*deed)(its.get());
        };
        onTap(panel.child(button), {this, act});
    };
    on("messageBtn", &MessagesMediator::accept);
    on("messageCancel", &MessagesMediator::remove);
}

void MessagesMediator::accept(const Ref<MessageItem>& message) {
    // The proxy must still hold this very object under its type and user. A row that has outlived
    // its message, or whose message was replaced by a newer one, sends nothing.
    if (model().get<MessagesProxy>()->getMessage(message->type, message->userID) != message.get()) return;
    if (message->type == Type::ACCEPT_REWARD) return remove(message);  // the login has paid it
    if (isOnlineOrTell()) send(GameNotifications::ACCEPT_MESSAGE, message);
}

// A reward is taken off by a DATA_TRANSFER made here, without a look at the connection. The other
// letters are removed through REMOVE_MESSAGE, and only when isOnlineOrTell agrees.
void MessagesMediator::remove(const Ref<MessageItem>& message) {
    if (message->type == Type::ACCEPT_REWARD) {
        send(GameNotifications::DATA_TRANSFER,
             make<UpdateDataVO>(messagesRemoved(message->type, idList({message->userID}))));
    } else if (isOnlineOrTell()) {
        send(GameNotifications::REMOVE_MESSAGE, make<RemoveMessageVO>(message));
    }
}

void MessagesMediator::sendAllMes() {
    playSound(Sounds::SOUND_INGAME_BOOSTERTAKE);
    // The loop walks over a copy, since accept sends notifications, and a list rebuilt in answer
    // would replace shown_ under the loop.
    for (const Letter& letter : std::vector(shown_)) accept(letter.message);
}

void MessagesMediator::clearAndClose() {
    // Only letters of help are thrown away; requests and rewards stay for the next time the window
    // opens.
    const auto isHelp = [](const MessageItem& message) { return message.type == Type::ACCEPT_HELP; };
    for (const auto& message : model().get<MessagesProxy>()->generateItemsList(isHelp))
        send(GameNotifications::REMOVE_MESSAGE, make<RemoveMessageVO>(message));
    close();
}

}  // namespace game
