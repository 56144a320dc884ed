#pragma once

#include "platform/scene/bitmap.h"

namespace game {

/// In pixels. Every avatar is a disc of this width.
constexpr int AVATAR_SIZE = 100;

/// Gives an `avatarDef` to the player and to each friend who has none yet, and a new one to whom the network
/// has told of another picture since. It shows a stranger until their own picture has come, and for good when
/// that never does; views made of it change by themselves.
void makeAvatars();

/// Any picture, stretched to an avatar. What is transparent in it becomes paper.
platform::Bitmap cutAvatar(const platform::Bitmap& picture);

}  // namespace game
