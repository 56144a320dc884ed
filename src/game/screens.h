#pragma once

// What the floors without a screen (httpProtocol/, dataBase/) may ask of the screens: to open a window, or to
// tell what is up. Each body lies in views/, beside the screen that it is about.

namespace game::screens {}  // namespace game::screens
