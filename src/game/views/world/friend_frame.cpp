#include "game/views/world/friend_frame.h"

#include "game/dataBase/friends/friends.h"
#include "game/game_notifications.h"
#include "game/views/mediators.h"
#include "game/views/widgets/avatar.h"
#include "game/views/widgets/life_heart.h"
#include "game/views/world/gestures.h"
#include "tarvex/framework/render/compositions/composition.h"

namespace game {

using tarvex::Composition2D;

AvatarCmp::AvatarCmp(FriendData& one, platform::Point face) : friendData_(&one), face_(face) {}
AvatarCmp::~AvatarCmp() = default;

void AvatarCmp::init() {
    auto& frame = *view<Composition2D>();
    showAvatar(frame, friendData_->avatarDef(), face_);
    // A tap on the frame is meant for the marker under it.
    frame.forEachExemplar(
        [](platform::DisplayObject& part) { part.setTouchable(part.name() == "btnHeart"); });
    frame.child<Composition2D>("btnHeart")
        .addComponent<TapComponent>(
            platform::Callback<>{this, [this, &frame] { giveLife(*friendData_, frame, "btnHeart"); }});
    showHeart();
    listen(GameNotifications::DATA_UPDATED, {this, &AvatarCmp::showHeart});
}

void AvatarCmp::showHeart() {
    const bool mayGetOne = friendData_->permissions().sendLife;
    view<Composition2D>()->child("btnHeart").setVisible(mayGetOne);
    view<Composition2D>()->child("mark").setVisible(!mayGetOne);
}

}  // namespace game
