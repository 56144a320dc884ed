#pragma once

#include <string>

namespace tarvex {
class Composition2D;
class ViewDefinition;
}  // namespace tarvex

namespace game {

class IUser;

/// Puts somebody's `avatarDef` into an `avatar` of the layouts, or any clip of one frame with a round "face".
/// Without one, that face stays: a stranger.
void showAvatar(tarvex::Composition2D& frame, tarvex::ViewDefinition* avatar);

/// His first name, cut to what a row can hold and without the letters that the font lacks; "A friend" when
/// that leaves nothing.
std::string shortName(const IUser& user);

}  // namespace game
