#pragma once

#include <limits>

namespace platform {
class DisplayObject;
}

namespace tarvex {
class Composition2D;
class Result;
}  // namespace tarvex

namespace game {

/// Puts a picture that `Render::getView` has brought into the middle of a clip, in the place of whatever was
/// there, and shrinks it to the room that it has. False, and the clip stays as it is, when it is no picture.
bool showPicture(tarvex::Composition2D& place, const tarvex::Result& loaded,
                 double width = std::numeric_limits<double>::max(),
                 double height = std::numeric_limits<double>::max());

/// Drains what is not yet to be had to a pale sage. `setFilter(nullptr)` wakes it.
void fallAsleep(platform::DisplayObject& view);

}  // namespace game
