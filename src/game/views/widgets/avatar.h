#pragma once

#include <string>

#include "platform/core/geometry.h"

namespace tarvex {
class Composition2D;
class ViewDefinition;
}  // namespace tarvex

namespace game {

class IUser;

/// Puts somebody's `avatarDef` into an `avatar` of the layouts, or any clip of one frame with a round "face".
/// Without one, that face stays: a stranger. The picture gets this size, or that of the face where it is 0.
void showAvatar(tarvex::Composition2D& frame, tarvex::ViewDefinition* avatar, platform::Point size = {});

/// His first name, cut to what a row can hold and without the letters that the font lacks; "A friend" when
/// that leaves nothing.
std::string shortName(const IUser& user);

}  // namespace game
