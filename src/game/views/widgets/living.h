#pragma once

#include "platform/core/callback.h"

namespace platform {
class DisplayObject;
}
namespace tarvex {
class ButtonComponent;
class Composition2D;
}  // namespace tarvex

namespace game {

/// Does for a layout, at every depth, what a window does for its own: texts shrink to fit, buttons sound,
/// `live` clips play, `ghost` clips let touches through. For screens, and for rows that code adds.
void bringToLife(tarvex::Composition2D& layout);

/// Shows or hides every "air_mask" in it: the helmets that birds wear on the moon.
void showAirMasks(tarvex::Composition2D& layout, bool shown);

/// Makes a button of a clip or a picture, with its three states and its sound.
tarvex::ButtonComponent& makeButton(platform::DisplayObject& view, const platform::Callback<>& action);

/// For a picture whose number has grown.
void leapForJoy(platform::DisplayObject& picture);

}  // namespace game
