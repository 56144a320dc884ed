#include "game/views/windows/messages/messages_window.h"

#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/update_data_vo.h"
#include "game/dataBase/viralQuest/viral_quest.h"
#include "game/game_notifications.h"
#include "game/lookup.h"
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

/// The panels of requests go by what the player would do; all others by the type of their message.
std::string_view panelTypeOf(std::string_view type) {
    if (type == Type::ACCEPT_LIFE_ASK) return "send_life";
    if (type == Type::ACCEPT_BALLOON_ASK) return "send_balloon";
    return type == Type::ACCEPT_HELPING ? "send_help" : type;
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
    SocialIds strangers;
    for (const auto& message : messages.generateItemsList()) {
        const FriendData* sender = proxy<FriendsProxy>().getFriendByID(message->userID);
        const bool isKnown = sender && !sender->firstName().empty() && !sender->avatar().empty();
        if (!isKnown && !contains(strangers, message->userID)) strangers.push_back(message->userID);
    }
    const platform::Callback<> open{&messages, [] { openWindow<MessagesMediator>(); }};
    if (!strangers.empty()) {
        game::send(ApiCommands::GET_ONE_FRIEND_INFO,
                   make<AddFriendVO>(strangers, tarvex::Progress::get(open)));
    } else if (messages.messagesCount() > 0) {
        open();
    }
}

void MessagesMediator::fill() {
    list_ = &part("list").addComponent<ListView>(part("messagePanel"), rowPitch);
    addNotificationListener(GameNotifications::DATA_UPDATED, {this, &MessagesMediator::onDataUpdated});
}

/// "Take all" brings an answer for each letter: those that come close together make one new list.
void MessagesMediator::onDataUpdated() {
    if (std::exchange(rebuildIsDue_, true)) return;
    const auto rebuild = [this] {
        rebuildIsDue_ = false;
        if (readableMessages() != shown_) buildList();
    };
    platform::Timers::after(gatheringMs, {this, rebuild});
}

/// Who is no friend any more has nothing to say; but that is certain only when all friends are known.
MessageList MessagesMediator::readableMessages() {
    const auto& friends = *model().get<FriendsProxy>();
    const auto& messages = *model().get<MessagesProxy>();
    MessageList readable;
    for (const auto& message : messages.generateItemsList()) {
        if (!friends.getFriendByID(message->userID)) {
            if (!friends.listIsIncomplete)
                send(GameNotifications::REMOVE_MESSAGE, make<RemoveMessageVO>(message));
        } else if (messages.getPanelConfig(panelTypeOf(message->type))) {
            readable.push_back(message);
        }
    }
    return readable;
}

void MessagesMediator::buildList() {
    if (isClosing()) return;
    shown_ = readableMessages();
    list_->show(shown_.size(), {this, &MessagesMediator::fillPanel});
    if (shown_.empty()) platform::Timers::after(0, {this, [this] { close(); }});
}

void MessagesMediator::fillPanel(Composition2D& panel, int index) {
    const Ref<MessageItem> message = shown_[static_cast<std::size_t>(index)];
    const FriendData& sender = *model().get<FriendsProxy>()->getFriendByID(message->userID);
    const PanelConfig& config = *model().get<MessagesProxy>()->getPanelConfig(panelTypeOf(message->type));
    const bool asksThePlayer =
        message->type == Type::ACCEPT_LIFE_ASK || message->type == Type::ACCEPT_BALLOON_ASK;
    const std::string named = asksThePlayer ? shortName(*model().get<PlayerProxy>()) : shortName(sender);
    const int coins = model().get<ViralQuestProxy>()->prizeInvited();

    showAvatar(panel.child<Composition2D>("messageAvatar"), sender.avatarDef());
    if (!config.icon.empty())
        loadPicture(panel.child<Composition2D>("messageImage"), config.icon, iconSize, iconSize);
    panel.child<Text2D>("rewardCount")
        .setText(message->type == Type::ACCEPT_REWARD ? 'x' + std::to_string(coins) : "");
    panel.child<Text2D>("messageTitle").setText(localized(config.title));
    panel.child<Text2D>("messageText").setText(localized(config.text, {named, shortName(sender)}));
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
    if (model().get<MessagesProxy>()->getMessage(message->type, message->userID) != message.get()) return;
    if (message->type == Type::ACCEPT_REWARD) return remove(message);  // the login has paid it
    if (isOnlineOrTell()) send(GameNotifications::ACCEPT_MESSAGE, message);
}

void MessagesMediator::remove(const Ref<MessageItem>& message) {
    if (message->type == Type::ACCEPT_REWARD) {
        send(GameNotifications::DATA_TRANSFER,
             make<UpdateDataVO>(messagesRemoved(message->type, idList({message->userID}))));
        return onDataUpdated();
    }
    if (isOnlineOrTell()) send(GameNotifications::REMOVE_MESSAGE, make<RemoveMessageVO>(message));
}

void MessagesMediator::sendAllMes() {
    playSound(Sounds::SOUND_INGAME_BOOSTERTAKE);
    for (const auto& message : MessageList(shown_)) accept(message);
}

void MessagesMediator::clearAndClose() {
    const auto isHelp = [](const MessageItem& message) { return message.type == Type::ACCEPT_HELP; };
    for (const auto& message : model().get<MessagesProxy>()->generateItemsList(isHelp))
        send(GameNotifications::REMOVE_MESSAGE, make<RemoveMessageVO>(message));
    close();
}

}  // namespace game
