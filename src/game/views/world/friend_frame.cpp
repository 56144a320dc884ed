#include "game/views/world/friend_frame.h"

#include "game/game_notifications.h"
#include "game/httpProtocol/connection.h"
#include "game/screens.h"
#include "game/social/reach_friends.h"
#include "game/sounds/sounds.h"
#include "game/views/mediators.h"
#include "game/views/widgets/avatar.h"
#include "game/views/world/gestures.h"
#include "tarvex/framework/render/compositions/composition.h"

namespace game {

using tarvex::Composition2D;

AvatarCmp::AvatarCmp(FriendData& one) : friendData_(&one) {}
AvatarCmp::~AvatarCmp() = default;

void AvatarCmp::init() {
    auto& frame = *view<Composition2D>();
    showAvatar(frame, friendData_->avatarDef());
    // A tap on the frame is meant for the marker under it.
    frame.forEachExemplar(
        [](platform::DisplayObject& part) { part.setTouchable(part.name() == "btnHeart"); });
    frame.child<Composition2D>("btnHeart")
        .addComponent<TapComponent>(platform::Callback<>{this, &AvatarCmp::giveLife});
    showHeart();
    listen(GameNotifications::DATA_UPDATED, {this, &AvatarCmp::showHeart});
}

void AvatarCmp::showHeart() {
    const bool mayGetOne = friendData_->permissions().sendLife;
    view<Composition2D>()->child("btnHeart").setVisible(mayGetOne);
    view<Composition2D>()->child("mark").setVisible(!mayGetOne);
}

void AvatarCmp::giveLife() {
    if (!canReachFriends()) return screens::openNoInternet();
    if (std::exchange(sending_, true)) return;
    sendLife({friendData_}, {this, &AvatarCmp::onLifeSent});
}

void AvatarCmp::onLifeSent(const std::vector<std::string>& reached) {
    sending_ = false;
    if (reached.empty()) return;
    view<Composition2D>()->child<Composition2D>("farewell").playToEnd();
    playSound(Sounds::SOUND_INGAME_BOOSTERTAKE);
}

}  // namespace game
