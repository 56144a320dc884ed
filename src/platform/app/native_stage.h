#pragma once

#include <functional>
#include <string>

#include "platform/core/callback.h"
#include "platform/core/geometry.h"

namespace platform {

struct KeyPress {
    int keyCode = 0;  // 16 Shift, 20 Caps Lock, 13 Enter, 8 Backspace, 27 Escape, 33…40 the arrows' block;
                      // else the letter
    char32_t character = 0;  // as typed, with upper and lower case; 0 when the key gives none
};

/// A finger, or the mouse. Positions are pixels of the viewport.
struct Pointer {
    enum class Phase { hover, began, moved, ended, cancelled, left };
    int id = 0;  // 0 is the mouse
    Phase phase = Phase::hover;
    Point position;
};

/// The window as the game sees it. It is there without a window too.
class NativeStage final : public Object {
public:
    /// The upright rectangle in the window that the game draws in, in pixels.
    int fullScreenWidth() const { return width_; }
    int fullScreenHeight() const { return height_; }

    // Once each step, in this order.
    ListenerList<> frame;          // the game's tickers
    ListenerList<double> animate;  // seconds: tweens and the animation clock

    ListenerList<> activated;
    /// The player's state is saved before the last listener returns. Also the way out of the game.
    ListenerList<> deactivated;
    ListenerList<> resized;
    ListenerList<> contextLost;
    ListenerList<> contextCreated;  // again, after a loss
    ListenerList<const KeyPress&> keyDown;
    ListenerList<const Pointer&> pointer;
    ListenerList<double> wheel;
    /// An error that reached the main loop. The game goes on.
    ListenerList<const std::string&> uncaughtError;

    /// Draws when something has changed, and answers whether it did.
    std::function<bool()> draw;

private:
    friend class Application;
    int width_ = 650;
    int height_ = 1156;
};

}  // namespace platform
