#pragma once

// What the floors without a screen (httpProtocol/, dataBase/) may ask of the screens: to open a window, or to
// tell what is up. Each body lies in views/, beside the screen that it is about.

namespace game::screens {

/// A level begins: the map, the planet or the moon goes, with the interface over it.
void closeMetaScreens();
bool levelIsOnScreen();

}  // namespace game::screens
