#pragma once

#include "platform/scene/bitmap.h"

namespace game {

/// In pixels. Every avatar is a disc of this width.
constexpr int AVATAR_SIZE = 100;

/// Gives an `avatarDef` to the player and to each friend who has none yet. It shows a stranger's picture
/// until their own has come, and for good when that never does. Views made of it change by themselves.
void makeAvatars();

/// Any picture, stretched to an avatar. What is transparent in it becomes paper.
platform::Bitmap cutAvatar(const platform::Bitmap& picture);

}  // namespace game
