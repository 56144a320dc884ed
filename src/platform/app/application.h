#pragma once

#include <memory>
#include <optional>
#include <string>

#include "platform/app/native_stage.h"
#include "platform/scene/bitmap.h"

namespace platform {

/// The running game: its window, its steps, and its end. There is one at a time.
class Application {
public:
    enum class Window {
        shown,
        hidden,  // drawn in memory: pictures and tests that look
        none     // nothing is drawn; the steps are the same
    };

    /// Throws when there is no way to show a window.
    explicit Application(Window window);
    ~Application();
    Application(const Application&) = delete;
    Application& operator=(const Application&) = delete;

    NativeStage& stage() const { return *stage_; }

    /// Steps and pictures at their own pace, until the game ends.
    void run();
    /// One sixtieth of a second of the game, at once: answers, timers, tickers, tweens, animations.
    void step();
    /// Shows what has changed, if anything has.
    bool draw();
    /// Of the window, in the desktop's lists.
    void setIcon(Bitmap picture);
    /// What the window shows. Empty without one.
    Bitmap picture() const;

    /// The game ends after the present step, without another save.
    static void exit();
    static bool ending();
    /// From now on a signal ends the game like a closed window would, and a second one at once.
    static void hearSignals();

private:
    struct Screen;

    void handleInput();
    void onWindowEvent(int event);
    void fitWindow();
    void setBackground(bool background);
    void waitInBackground();

    std::unique_ptr<Screen> screen_;
    Ref<NativeStage> stage_;
    bool background_ = false;
};

}  // namespace platform
