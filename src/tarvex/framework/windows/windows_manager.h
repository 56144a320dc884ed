#pragma once

#include <deque>
#include <functional>
#include <optional>
#include <string_view>
#include <vector>

#include "platform/core/guard.h"
#include "platform/facade/facade.h"

namespace tarvex {

class LayersMediator;
class WindowBaseMediator;

struct WindowsCommands {
    static constexpr std::string_view OPEN = "openWindow";  // OpenWindowVO
    static constexpr std::string_view PAUSE_WINDOWS = "pauseWindows";
    static constexpr std::string_view RESUME_WINDOWS = "resumeWindows";
    static constexpr std::string_view WINDOW_READY = "windowReady";  // the window, as in the next four
    static constexpr std::string_view WINDOW_HIDED = "windowHided";
    static constexpr std::string_view WINDOW_SHOWED = "windowShowed";
    static constexpr std::string_view WINDOW_OPENED = "windowOpened";
    static constexpr std::string_view WINDOW_CLOSED = "windowClosed";
    static constexpr std::string_view WINDOW_REMOVED = "windowRemoved";  // the window's name
    static constexpr std::string_view MANAGER_CHANGED = "windowsManagerChanged";
    static constexpr std::string_view PRESS_BUTTON = "pressButton";  // and the names of window and button
    static constexpr std::string_view FILL_TEXTS = "fillTexts";
    static constexpr std::string_view CLOSE = "closeWindow";  // nobody hears it: windows close themselves
};

/// How much a window matters: the higher one covers the lower one. The power is also the layer of the screen.
struct WindowsPriority {
    static constexpr std::string_view PRIORITY_LOWER = "lower";
    static constexpr std::string_view PRIORITY_LOW = "low";
    static constexpr std::string_view PRIORITY_NORMAL = "normal";
    static constexpr std::string_view PRIORITY_HIGH = "high";
    static constexpr std::string_view PRIORITY_HIGHEST = "highest";
    static constexpr std::string_view PRIORITY_SUPER_HIGHEST =
        "super_highest";  // above dialogs and preloader

    static constexpr int LOWER = 5, LOW = 6, NORMAL = 7, HIGH = 8, HIGHEST = 9, SUPER_HIGHEST = 17;
    static int power(std::string_view priority);  // -1 for any other text
};

/// The body of "openWindow".
class OpenWindowVO final : public platform::Object {
public:
    explicit OpenWindowVO(platform::Ref<WindowBaseMediator> opened, bool hide = true, bool atOnce = false);
    ~OpenWindowVO() override;
    platform::Ref<WindowBaseMediator> window;
    bool hideLower;
    bool openImmediately;
};

/// Decides which window is in front. A window that comes meanwhile waits for its turn by priority, or
/// displaces the front one, which comes back when the higher one has closed.
class WindowsManager final : public platform::Mediator {
public:
    static constexpr std::string_view NAME = "WindowsManager";

    WindowsManager();
    ~WindowsManager() override;
    void onRegister() override;
    /// Every window ends with its manager.
    void dispose() override;

    /// In front, waiting or displaced.
    bool isWindowExists() const { return front_ || !waiting_.empty() || !hidden_.empty(); }
    bool isWindowVisible() const;
    /// At once, without its closing motion. A window that it had displaced comes back; those that wait do not
    /// come by themselves.
    template <class T>
    void removeWindow() {
        removeWindow(platform::classOf<T>(), T::NAME);
    }

    // For the window commands.
    void open(const platform::Ref<WindowBaseMediator>& window, bool hideLower, bool immediately);
    void pause() { active_ = false; }
    void resume();

private:
    using Window = platform::Ref<WindowBaseMediator>;

    /// A higher window on its way to the front.
    struct Displacement {
        Window next;
        Window hiding;            // the window whose hiding is awaited
        bool hidingDone = false;  // while the manager was paused
    };

    void removeWindow(const platform::Class& its, std::string_view name);
    void displace(const Window& next, bool hideLower, bool immediately);
    void finishDisplacement(const Window& displaced);
    void enqueue(const Window& window);
    void place(const Window& window);
    void bringNext();
    void bringBackDisplaced();
    void takeOut(const Window& window);
    void forget(const WindowBaseMediator& window);

    void onReady(const platform::Notification& notification);
    void onHidden(const platform::Notification& notification);
    void onClosed(const platform::Notification& notification);
    void onRemoved(const platform::Notification& notification);

    /// Steps that open or close screens run one after the other, also when one causes the next.
    void inTurn(std::function<void()> step);

    Window front_;
    std::vector<Window> waiting_;  // the last one opens next
    std::vector<Window> hidden_;   // the last one comes back first
    std::optional<Displacement> displacement_;
    bool active_ = true;
    platform::Switch busy_;
    platform::Switch removing_;
    std::deque<std::function<void()>> steps_;
};

}  // namespace tarvex
