/*
 * Fills a friend's frame with his picture and either a heart to tap or a mark. init() wires the
 * heart once; showFriend() paints the rest and runs again at each DATA_UPDATED, which is also how
 * the heart gives way to the mark once sendLife is no longer permitted.
 */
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
// Stands here because the header only declares FriendData, and friendData_ is best destroyed where
// that type is complete.
AvatarCmp::~AvatarCmp() = default;

void AvatarCmp::init() {
    auto& frame = *view<Composition2D>();
    frame.child<Composition2D>("btnHeart")
        .addComponent<TapComponent>(
            platform::Callback<>{this, [this, &frame] { giveLife(*friendData_, frame, "btnHeart"); }});
    showFriend();
    listen(GameNotifications::DATA_UPDATED, {this, &AvatarCmp::showFriend});
}

/// The network may tell only later what a friend looks like.
void AvatarCmp::showFriend() {
    auto& frame = *view<Composition2D>();
    showAvatar(frame, friendData_->avatarDef(), face_);
    // A tap on the frame is meant for the marker under it.
    frame.forEachExemplar(
        [](platform::DisplayObject& part) { part.setTouchable(part.name() == "btnHeart"); });
    const bool mayGetOne = friendData_->permissions().sendLife;
    frame.child("btnHeart").setVisible(mayGetOne);
    frame.child("mark").setVisible(!mayGetOne);
}

}  // namespace game
