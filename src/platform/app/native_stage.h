#pragma once

#include <string>
#include <utility>

#include "platform/core/callback.h"
#include "platform/core/guard.h"
#include "platform/scene/bitmap.h"

namespace platform {

struct KeyPress {
    int keyCode =
        0;  // 8 Backspace, 9 Tab, 13 Enter, 16 Shift, 17 Control, 20 Caps Lock, 27 Escape, 33…40, 46
    char32_t character = 0;  // as typed; 0 for keys that give none
};

/// The window as the game sees it. It is there without a window too.
class NativeStage final : public Object {
public:
    /// The upright rectangle in the window that the game draws in, in pixels.
    int fullScreenWidth() const { return width_; }
    int fullScreenHeight() const { return height_; }

    /// Whether there is a GPU to draw with.
    bool gpu() const { return gpu_; }

    /// A picture over everything, for as long as nothing else can be drawn; an empty one takes it away.
    void setCover(Bitmap picture) {
        cover_ = std::move(picture);
        coverChanged_ = true;
    }

    /// Held by whoever shows something else in the pointer's place.
    Switch pointerHidden;

    /// A picture stretched over the whole window, of which only the bars round the game's rectangle are seen.
    /// With an empty one they are black.
    void setBackdrop(Bitmap picture) {
        backdrop_ = std::move(picture);
        coverChanged_ = true;
    }
    const Bitmap& backdrop() const { return backdrop_; }

    /// Once each step, before tweens and animations.
    ListenerList<> frame;
    ListenerList<> resized;
    /// The game comes to the front again, or leaves it. The player's state is saved before the last listener
    /// of `deactivated` returns; closing the window tells it too.
    ListenerList<> activated;
    ListenerList<> deactivated;
    /// The last step has been taken, however the game has ended.
    ListenerList<> ended;
    ListenerList<const KeyPress&> keyDown;
    /// Notches of the mouse wheel, away from the player above 0.
    ListenerList<double> wheel;
    /// An error has ended some operation: its message, and the calls in which it was raised. The game goes
    /// on.
    ListenerList<const std::string&, const std::string&> uncaughtError;

private:
    friend class Application;
    int width_ = 650;
    int height_ = 1156;
    bool gpu_ = false;
    Bitmap cover_;
    Bitmap backdrop_;
    bool coverChanged_ = false;
};

}  // namespace platform
