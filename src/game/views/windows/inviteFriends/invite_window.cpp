/*
 * Offers up to five randomly drawn friends who are not in the game, each with an invite button,
 * and one button that invites by dialog. Friends and the send button show only when Facebook is
 * connected. Where networkChooses() is true, the dialog gets no list of its own; elsewhere it gets
 * the id of every such friend.
 */
#include "game/views/windows/inviteFriends/invite_window.h"

#include "game/dataBase/viralQuest/viral_quest.h"
#include "game/httpProtocol/connection.h"
#include "game/screens.h"
#include "game/services/fb_connect_manager.h"
#include "game/social/random_draw.h"
#include "game/social/reach_friends.h"
#include "game/views/widgets/avatar.h"
#include "game/views/widgets/connect_prompt.h"
#include "tarvex/framework/common/app_proxy.h"

namespace game {

using tarvex::Composition2D;

namespace {

constexpr std::size_t slotsCount = 5;

class InviteFriendButtonCommand final : public WindowButtons<InviteFriendMediator> {
    void pressed(const std::string& button) override {
        if (button == "btnSend") window().sendInviteForAll();
        if (button == "btnClose") closeWindow();
    }
};

}  // namespace

InviteFriendMediator::InviteFriendMediator()
    : GameWindow(NAME, Priority::PRIORITY_HIGH, commands<InviteFriendButtonCommand>()) {
    backdrop = Backdrop::whenOpen;
    hideLower = true;
}

void InviteFriendMediator::fill() {
    const bool connected = FBConnectManager::isFBConnected();
    part("connect").addComponent<ConnectFB>(*this);
    setText("prize.txtCoins", '+' + std::to_string(model().get<ViralQuestProxy>()->prizeInvited()));
    for (const char* name : {"tree", "btnSend"}) setVisible(name, connected);

    const FriendList offered =
        drawAtRandom(model().get<FriendsProxy>()->generateFriendsListOutApp(), slotsCount);
    for (std::size_t i = 0; i < slotsCount; ++i) {
        Composition2D& slot = part("oneFriend" + std::to_string(i));
        slot.setVisible(connected);
        // With fewer than five friends the remaining slots get null: three friends fill slots 0 to
        // 2.
        fillSlot(slot, i < offered.size() ? offered[i].get() : nullptr);
    }
}

void InviteFriendMediator::fillSlot(Composition2D& slot, FriendData* one) {
    auto& button = slot.child("btnInvite");
    if (one) {
        showAvatar(slot.child<Composition2D>("avatarIcon"), one->avatarDef());
        // Invites this one friend directly and leaves the window open, unlike the dialog for all.
        onTap(button, {one, [one] { inviteFriend(*one); }});
    } else {
        // An empty slot keeps its button only where the network's dialog can still offer somebody;
        // it then opens that dialog.
        button.setVisible(networkChooses());
        onTap(button, {this, &InviteFriendMediator::sendInviteForAll});
    }
}

/// These two tell nothing of friends who do not play; their own dialog lists them.
bool InviteFriendMediator::networkChooses() const {
    const auto& app = *model().get<tarvex::AppProxy>();
    return app.isMob() || app.isFB();
}

void InviteFriendMediator::sendInviteForAll() {
    if (!canReachFriends()) return screens::openNoInternet();
    std::vector<std::string> ids;
    if (!networkChooses()) {
        for (const auto& one : model().get<FriendsProxy>()->generateFriendsListOutApp())
            ids.push_back(one->id());
        // An empty list is passed on only where the network chooses; here it means there is nobody
        // to invite.
        if (ids.empty()) return close();
    }
    // The ids are copied into the callback, which runs after closing and so does not lean on the
    // window.
    closeThen({this, [ids] { inviteByDialog(ids); }});
}

}  // namespace game
